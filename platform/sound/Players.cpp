#include "sound/Players.h"

#include "files/Files.h"
#include "sound/Output.h"

namespace Vantrel::Sound {

constexpr int64_t Patience = 100'000'000;  // how late a scheduled clip may be, nanoseconds

// Ends what is playing on the channel. Both times are in nanoseconds.
static void End(Channel channel, int64_t at = AtOnce, int64_t length = 0) {
    if (IsOpen()) GetMixer().End(channel, GetMixer().ToFrames(at), GetMixer().ToFrames(length));
}

Clip LoadClip(const std::string& path, int rate) { return std::make_shared<Samples>(rate, Files::Read(path)); }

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

void ScheduledPlayer::Stop() {
    started_ = false;
    End(channel_);
    loops_.clear();
    moments_.clear();
}

void ScheduledPlayer::Add(float id, int64_t at, int64_t spacing) {
    auto found = clips_.find(id);
    if (!started_ || found == clips_.end() || at < Now() - Patience) return;
    auto& moments = moments_[id];
    auto next = moments.lower_bound(at);
    if (next != moments.end() && *next - at < spacing) return;
    if (next != moments.begin() && at - *std::prev(next) < spacing) return;
    moments.insert(next, at);
    GetMixer().Play(channel_, {.samples = found->second, .at = GetMixer().ToFrames(at), .volume = volume_});
}

void ScheduledPlayer::LoopStart(float loopId, float id, int64_t at) {
    auto found = clips_.find(id);
    if (!started_ || found == clips_.end()) return;
    LoopEnd(loopId, at);
    Mixer& mixer = GetMixer();
    Channel channel = NewChannel();
    loops_[loopId] = {channel};
    mixer.Play(channel, {.samples = found->second, .at = mixer.ToFrames(at), .volume = volume_, .loopFrom = 0,
        .group = channel_});
}

void ScheduledPlayer::LoopEnd(float loopId, int64_t at) {
    auto found = loops_.find(loopId);
    if (found == loops_.end()) return;
    auto& [channel, end] = found->second;
    end = std::min(end, at);
    End(channel, at);
}

int64_t ScheduledPlayer::CountKept() {
    constexpr int64_t LongestSpacing = 10'000'000'000;
    int64_t now = Now();
    std::erase_if(loops_, [&](const auto& loop) { return loop.second.end < now - Patience; });
    auto count = std::ssize(loops_);
    for (auto& [id, moments] : moments_) {
        moments.erase(moments.begin(), moments.lower_bound(now - LongestSpacing));
        count += std::ssize(moments);
    }
    std::erase_if(moments_, [](const auto& clip) { return clip.second.empty(); });
    return count;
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
    mixer.Play(channel_, {.samples = track_->GetSamples(), .at = mixer.ToFrames(options_.at),
        .position = inFrames(options_.position), .speed = options_.speed, .volume = options_.volume,
        .loopFrom = options_.loop ? inFrames(options_.loopPosition) : -1, .keepsTime = options_.precise});
}
void MusicPlayer::Stop() { End(channel_); }
void MusicPlayer::SetVolume(float volume) { GetMixer().SetVolume(channel_, volume); }
void MusicPlayer::Fade(int64_t nanoseconds) { End(channel_, AtOnce, nanoseconds); }

}  // namespace Vantrel::Sound
