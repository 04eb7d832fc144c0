#include "sound/Players.h"

#include "files/Files.h"
#include "sound/Output.h"

namespace Vantrel::Sound {

constexpr int64_t Patience = 100'000'000;  // how late a scheduled clip may be, nanoseconds

// Ends what sounds on the channel; both times are in nanoseconds.
static void End(Channel channel, int64_t at = AtOnce, int64_t length = 0) {
    if (IsOpen()) GetMixer().End(channel, GetMixer().FramesAt(at), GetMixer().FramesAt(length));
}

int HardwareRate() { return GetMixer().Rate() == 48000 ? 44100 : 48000; }

ClipPlayer::ClipPlayer(int sources) {
    for (int i = 0; i < sources; ++i) sources_.push_back(NewChannel());
}
ClipPlayer::~ClipPlayer() {
    for (int i = 0; i < SourceCount(); ++i) Stop(i);
}
void ClipPlayer::Play(const Clip& clip, int source, float volume, bool loop) {
    Stop(source);
    GetMixer().Play(sources_.at(source), {.samples = clip, .volume = volume, .loopFrom = loop ? 0.0 : -1.0});
}
void ClipPlayer::Stop(int source) { End(sources_.at(source)); }

ScheduledPlayer::ScheduledPlayer(int rate, float volume)
    : rate_(rate), volume_(volume), channel_(NewChannel()) {}

bool ScheduledPlayer::Load(float id, const std::string& path) {
    if (!Files::Exists(path)) return false;
    auto clip = std::make_shared<Samples>(rate_, Files::Read(path));
    if (clip->Ready() == 0) return false;
    sounds_[id] = {clip, {}};
    return true;
}

void ScheduledPlayer::Stop() {
    started_ = false;
    End(channel_);
    loops_.clear();
    for (auto& [id, sound] : sounds_) sound.moments.clear();
}

void ScheduledPlayer::Add(float id, int64_t at, int64_t spacing) {
    auto found = sounds_.find(id);
    if (!started_ || found == sounds_.end() || at < Now() - Patience) return;
    auto& [clip, moments] = found->second;
    moments.erase(moments.begin(), moments.lower_bound(Now() - Patience - spacing));
    auto next = moments.lower_bound(at);
    if (next != moments.end() && *next - at < spacing) return;
    if (next != moments.begin() && at - *std::prev(next) < spacing) return;
    moments.insert(next, at);
    GetMixer().Play(channel_, {.samples = clip, .at = GetMixer().FramesAt(at), .volume = volume_});
}

void ScheduledPlayer::LoopStart(float loopId, float id, int64_t at) {
    auto found = sounds_.find(id);
    if (!started_ || found == sounds_.end()) return;
    LoopEnd(loopId, at);
    Mixer& mixer = GetMixer();
    Channel channel = loops_[loopId] = NewChannel();
    mixer.Play(channel, {.samples = found->second.clip, .at = mixer.FramesAt(at), .volume = volume_, .loopFrom = 0,
        .group = channel_});
}

void ScheduledPlayer::LoopEnd(float loopId, int64_t at) {
    auto found = loops_.find(loopId);
    if (found != loops_.end()) End(found->second, at);
}

MusicPlayer::MusicPlayer(const std::string& path, Options options)
    : track_(OpenTrack(path)), options_(options), channel_(NewChannel()) {
    if (!(options.speed > 0 && options.speed < 1000) || !std::isfinite(options.position)) {
        throw Error("Cannot play music: speed=" + std::to_string(options.speed) +
            " position=" + std::to_string(options.position));
    }
}

void MusicPlayer::Start() {
    Mixer& mixer = GetMixer();
    auto inFrames = [&](float seconds) { return static_cast<double>(seconds) * mixer.Rate(); };
    mixer.Play(channel_, {.samples = track_->GetSamples(), .at = mixer.FramesAt(options_.at),
        .position = inFrames(options_.position), .speed = options_.speed, .volume = options_.volume,
        .loopFrom = options_.loop ? inFrames(options_.loopPosition) : -1, .keepsTime = options_.precise});
}
void MusicPlayer::Stop() { End(channel_); }
void MusicPlayer::SetVolume(float volume) { GetMixer().SetVolume(channel_, volume); }
void MusicPlayer::Fade(int64_t nanoseconds) { End(channel_, AtOnce, nanoseconds); }

}  // namespace Vantrel::Sound
