#include "sound/Media.h"

#include <charconv>

#include "base/Frame.h"
#include "base/Limits.h"
#include "base/Log.h"
#include "files/DiskError.h"
#include "process/Memory.h"

namespace Vantrel::Sound {

namespace {

std::vector<std::string> JoinArguments(std::initializer_list<std::vector<std::string>> parts) {
    std::vector<std::string> arguments;
    for (auto& part : parts) arguments.insert(arguments.end(), part.begin(), part.end());
    return arguments;
}

// The formats that the music player accepts, and those that a conversion accepts. None of them opens a second file.
constexpr const char* Playable = "aac,aiff,caf,flac,matroska,mov,mp3,ogg,w64,wav";
constexpr const char* Convertible = "aac,aiff,caf,flac,matroska,mov,mp3,ogg,w64,wav,ac3,amr,ape,asf,au,eac3,tta,wv";

// "file:" keeps a path from being taken for an address or an option. The limit on each piece of memory is for files that claim
// one sample a second: a few kilobytes would become an hour of sound at once.
std::vector<std::string> InputArguments(const std::string& path, const char* formats = Playable) {
    return {"-max_alloc", "134217728", "-protocol_whitelist", "file", "-format_whitelist", formats, "-i", "file:" + path};
}

std::vector<std::string> OutputArguments(ToPcm format) {
    return {"-f", "s16le", "-acodec", "pcm_s16le", "-ac", "2", "-ar", std::to_string(format.rate)};
}
std::vector<std::string> OutputArguments(ToMp3 format) {
    return {"-codec:a", "libmp3lame", "-b:a", std::to_string(format.kilobits) + "k", "-t",
        std::to_string(Limits::MusicSeconds.most)};
}

// The number that the text begins with, else 0.
double ParseNumber(std::string_view text) {
    double number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

// Returns the rest of a line that begins with the key, else nothing.
std::string_view TextAfter(std::string_view line, std::string_view key) {
    return line.starts_with(key) ? line.substr(key.size()) : std::string_view();
}

// Kills the program once it takes too much memory. The system could limit it too, but would also count 8 MB for each
// thread, and ffmpeg may start a thousand of them for a hundred sounds.
std::shared_ptr<Process> Start(const std::vector<std::string>& arguments, Process::Errors errors = Process::Errors::Drop) {
    auto program = std::make_shared<Process>(arguments, errors);
    Spawn(Frame::Until([watched = std::weak_ptr(program)] {
        auto running = watched.lock();
        if (!running || running->ExitCode()) return true;
        if (!Limits::DecoderBytes.Allows(TakenMemory(std::to_string(running->Id())))) running->Kill();
        return false;
    }));
    return program;
}

// ffprobe comes with ffmpeg, so if it is missing, the error names ffmpeg, which is what the user must install. Warnings are
// read too: they tell whether the duration is only estimated.
std::shared_ptr<Process> StartProbe(const std::string& path) {
    try {
        return Start(JoinArguments({{"ffprobe", "-v", "warning", "-select_streams", "a:0", "-show_entries",
            "stream=codec_type:format=duration", "-of", "default=noprint_wrappers=1"}, InputArguments(path)}),
            Process::Errors::MixIn);
    } catch (const MissingProgram&) {
        throw MissingProgram("ffmpeg");
    }
}

// Waits for the program to end. Returns everything that it has written, or null if it failed.
Task<std::optional<std::string>> WaitFor(std::shared_ptr<Process> program, CancellationToken token) {
    std::string text;
    auto hasEnded = [&program, &text] {
        text += program->ReadArrived();
        return program->ExitCode().has_value();
    };
    co_await Frame::Until(hasEnded, token);
    text += program->ReadArrived();
    co_return program->ExitCode() == 0 ? std::optional(text) : std::nullopt;
}

// Where the last packet ends, in seconds. Reads the whole file, but decodes nothing.
Task<double> FindEnd(std::string path, CancellationToken token) {
    auto reader = Start(JoinArguments({{"ffmpeg", "-v", "quiet", "-nostdin"}, InputArguments(path),
        {"-map", "0:a:0", "-c", "copy", "-f", "null", "-progress", "pipe:1", "-"}}));
    std::string text = (co_await WaitFor(reader, token)).value_or("");
    size_t last = text.rfind("out_time_us=");
    co_return last == text.npos ? 0 : ParseNumber(std::string_view(text).substr(last + 12)) / 1e6;
}

}  // namespace

Task<float> Probe(std::string path, CancellationToken token) {
    auto text = co_await WaitFor(StartProbe(path), token);
    if (!text || !text->contains("codec_type=audio")) co_return -1;
    size_t place = text->find("duration=");
    double duration = place == text->npos ? 0 : ParseNumber(std::string_view(*text).substr(place + 9));
    // Many files state no length: raw AAC, some MP3, and whatever was written into a pipe.
    if (duration <= 0 || text->contains("Estimating duration")) duration = co_await FindEnd(path, token);
    co_return static_cast<float>(duration);
}

// Mixes as ffmpeg does by itself, except that music with one channel keeps its loudness: ffmpeg would take 3 dB off.
constexpr const char* ToStereo = "aformat=channel_layouts=mono|stereo,pan=stereo|FL<FL+FC|FR<FR+FC";

std::shared_ptr<Process> Decode(const std::string& path, int rate) {
    return Start(JoinArguments({{"ffmpeg", "-v", "quiet", "-nostdin"}, InputArguments(path),
        {"-vn", "-af", ToStereo}, OutputArguments(ToPcm{rate}), {"pipe:1"}}));
}

static std::vector<std::string> GetCommand(const std::vector<Conversion>& files, std::variant<ToPcm, ToMp3> format) {
    std::vector<std::string> inputs, outputs;
    for (size_t i = 0; i < files.size(); ++i) {
        std::vector<std::string> mapping;  // a single file needs no -map
        if (files.size() > 1) mapping = {"-map", std::to_string(i) + ":a:0"};
        inputs = JoinArguments({inputs, InputArguments(files[i].from, Convertible)});
        outputs = JoinArguments({outputs, mapping, {"-vn"},
            std::visit([](auto chosen) { return OutputArguments(chosen); }, format), {"file:" + files[i].to}});
    }
    // By default, each filter starts as many threads as there are processors, which takes longer than a short sound does.
    return JoinArguments({{"ffmpeg", "-nostdin", "-hide_banner", "-nostats", "-progress", "pipe:1", "-stats_period", "0.1"},
        {"-filter_threads", "1", "-y"}, inputs, outputs});
}

Transcoding::Transcoding(const std::vector<Conversion>& files, std::variant<ToPcm, ToMp3> format)
    : process_(Start(GetCommand(files, format), Process::Errors::MixIn)) {}

bool Transcoding::IsCompleted() {
    if (completed_) return true;
    auto exitCode = process_->ExitCode();
    ReadReports();
    if (!exitCode) return false;
    completed_ = true;
    if (!diskMessage_.empty()) throw Files::DiskError("Cannot convert a sound: " + diskMessage_);
    success_ = exitCode == 0;
    if (!success_ && *exitCode > 0) Log(LogLevel::Warning, "Cannot convert a sound: " + lastMessage_);
    return true;
}

// Needed because ffmpeg may report success when the disk is full, and leave half a sound.
static bool TellsOfFullDisk(std::string_view line) {
    auto isReason = [line](int code) { return line.ends_with(": " + std::generic_category().message(code)); };
    return line.contains("Error ") && std::ranges::any_of(std::initializer_list{ENOSPC, EDQUOT, EFBIG, EROFS}, isReason);
}

float Transcoding::Progress() {
    if (IsCompleted() && success_) return 1;
    return duration_ > 0 ? static_cast<float>(std::clamp(doneSeconds_ / duration_, 0.0, 0.99)) : 0;
}

// The program first describes the files, durations included, and then reports how far it has come.
void Transcoding::ReadReports() {
    line_ += process_->ReadArrived();
    for (size_t end; (end = line_.find('\n')) != line_.npos; line_.erase(0, end + 1)) {
        std::string_view line = std::string_view(line_).substr(0, end);
        if (auto time = TextAfter(line, "  Duration: "); time.size() > 8) {
            duration_ = std::max(duration_,
                ParseNumber(time) * 3600 + ParseNumber(time.substr(3)) * 60 + ParseNumber(time.substr(6)));
        } else if (auto done = TextAfter(line, "out_time_us="); !done.empty()) {
            doneSeconds_ = ParseNumber(done) / 1e6;
        } else if (!line.contains('=')) {
            lastMessage_ = line;
            if (TellsOfFullDisk(line)) diskMessage_ = line;
        }
    }
}

}  // namespace Vantrel::Sound
