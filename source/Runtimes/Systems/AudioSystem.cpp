/*
 * Passes a run's queued sound commands to two players: one plays at once, the other gets sounds
 * with native times. Update empties the queues while the run is not paused; Start and Skip empty
 * them silently, so that nothing old sounds later.
 */
#include "Runtimes/Systems/AudioSystem.h"

#include "Preview/PreviewSystem.h"

namespace Vantrel::Runtimes {

using namespace Commands;

void AudioSystem::Play(const PlayScheduledCommand& command) {
    player_->Add(command.id, GetLevelNativeTime(command.time), command.distance);
}
void AudioSystem::Play(const PlayLoopedScheduledCommand& command) {
    player_->LoopStart(command.loopId, command.id, GetLevelNativeTime(command.startTime));
}
void AudioSystem::Play(const StopLoopedScheduledCommand& command) {
    player_->LoopEnd(command.loopId, GetLevelNativeTime(command.endTime));
}

void AudioSystem::Begin() {
    syncPoint_ = Audio::AudioUtils::GetSyncPoint();
    player_->Start();
}

void AudioSystem::Start() {
    Preview::PreviewSystem::Disable();
    Run(false);
    // Run notes a time even for what it drops, so the times are cleared after it.
    lastTimes_.clear();
    Begin();
}

void AudioSystem::Pause() {
    player_->Stop();
    nativePlayer_->Clear();
}

void AudioSystem::Resume() { Begin(); }

void AudioSystem::Skip(float, float) {
    lastTimes_.clear();
    Run(false);
}

void AudioSystem::Update() {
    if (!runtime_.IsPaused()) Run(true);
}

void AudioSystem::Stop() {
    Preview::PreviewSystem::Enable();
    Pause();
}

void AudioSystem::Dispose() {
    player_ = nullptr;
    nativePlayer_ = nullptr;
}

void AudioSystem::Run(bool shouldPlay) {
    auto drain = [&]<class Command>(std::type_identity<Command>, auto&& play) {
        auto& queue = commands_.Of<Command>();
        if (shouldPlay) std::ranges::for_each(queue, play);
        queue.clear();
    };
    float now = runtime_.Time();
    for (const auto& [id, distance] : commands_.Of<PlayCommand>()) {
        auto last = lastTimes_.find(id);
        // A repeat that comes too early leaves the noted time alone: with a distance of 0.1 and a
        // sound at 2.0, one at 2.05 is dropped and one at 2.15 plays.
        if (last != lastTimes_.end() && now - last->second < distance) continue;
        if (shouldPlay) nativePlayer_->Play(id);
        lastTimes_[id] = now;
    }
    commands_.Of<PlayCommand>().clear();
    auto play = [&](const auto& command) { Play(command); };
    // The queues are emptied kind by kind, not in the order of the calls. Starts of loops go
    // before their stops, so a loop begun and ended in one frame does end.
    drain(std::type_identity<PlayScheduledCommand>(), play);
    drain(std::type_identity<PlayLoopedCommand>(), [&](auto& command) { nativePlayer_->PlayLooped(command.loopId, command.id); });
    drain(std::type_identity<PlayLoopedScheduledCommand>(), play);
    drain(std::type_identity<StopLoopedCommand>(), [&](auto& command) { nativePlayer_->StopLooped(command.loopId); });
    drain(std::type_identity<StopLoopedScheduledCommand>(), play);
}

}  // namespace Vantrel::Runtimes
