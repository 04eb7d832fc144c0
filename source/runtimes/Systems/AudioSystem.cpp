#include "Systems/AudioSystem.h"

#include "Audio/MenuMusic.h"
#include "Commands/Allowance.h"
#include "base/Limits.h"
#include "sound/Output.h"

namespace Vantrel::Runtimes {

using namespace Commands;

void AudioSystem::Play(const PlayScheduledCommand& command) {
    CountSound();
    player_->Add(command.id, GetLevelNativeTime(command.time), command.distance);
}
void AudioSystem::Play(const PlayLoopedCommand& command) {
    CountSound();
    if (nativePlayer_) nativePlayer_->PlayLooped(command.loopId, command.id);
}
void AudioSystem::Play(const PlayLoopedScheduledCommand& command) {
    CountSound();
    player_->LoopStart(command.loopId, command.id, GetLevelNativeTime(command.startTime));
}
void AudioSystem::Play(const StopLoopedCommand& command) {
    CountSound();
    if (nativePlayer_) nativePlayer_->StopLooped(command.loopId);
}
void AudioSystem::Play(const StopLoopedScheduledCommand& command) {
    CountSound();
    player_->LoopEnd(command.loopId, GetLevelNativeTime(command.endTime));
}

// Limits all sounds that wait or play, not only new ones: each costs memory and work in every frame.
void AudioSystem::CountSound() {
    if (!Limits::Sounds.Allows(++soundCount_)) throw Overuse(Limits::Sounds.Refusal(soundCount_));
}

void AudioSystem::StartPlayer() {
    syncPoint_ = Audio::AudioUtils::GetSyncPoint();
    player_->Start();
}

void AudioSystem::Start() {
    Audio::MenuMusic::Disable();
    Sound::ForgetStalls();
    Run(false);
    lastTimes_.clear();
    StartPlayer();
}

void AudioSystem::Pause() {
    player_->Stop();
    if (nativePlayer_) nativePlayer_->Clear();
}

void AudioSystem::Resume() { StartPlayer(); }

void AudioSystem::Skip(float, float) {
    lastTimes_.clear();
    Run(false);
}

void AudioSystem::Update() {
    if (runtime_.IsPaused()) return;
    soundCount_ = Sound::GetMixer().CountPending() + player_->CountKept()
        + (nativePlayer_ ? nativePlayer_->CountLoopIds() : 0);
    Run(true);
}

void AudioSystem::Stop() {
    Audio::MenuMusic::Enable();
    Pause();
}

void AudioSystem::Dispose() {
    player_ = nullptr;
    nativePlayer_ = nullptr;
}

template <class Command> void AudioSystem::Drain(bool shouldPlay) {
    auto& queue = commands_.Of<Command>();
    if (shouldPlay) std::ranges::for_each(queue, [this](const Command& command) { Play(command); });
    queue.clear();
}

void AudioSystem::Run(bool shouldPlay) {
    float now = runtime_.Time();
    std::vector<float> atOnce;
    for (const auto& [id, distance] : commands_.Of<PlayCommand>()) {
        auto last = lastTimes_.find(id);
        if (last != lastTimes_.end() && now - last->second < distance) continue;
        atOnce.push_back(id);
        lastTimes_[id] = now;
    }
    if (shouldPlay && nativePlayer_) nativePlayer_->Play(atOnce);
    commands_.Of<PlayCommand>().clear();
    Drain<PlayScheduledCommand>(shouldPlay);
    Drain<PlayLoopedCommand>(shouldPlay);
    Drain<PlayLoopedScheduledCommand>(shouldPlay);
    Drain<StopLoopedCommand>(shouldPlay);
    Drain<StopLoopedScheduledCommand>(shouldPlay);
}

}  // namespace Vantrel::Runtimes
