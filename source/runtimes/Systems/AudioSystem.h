// Plays the sounds that scripts request during a run: at once, in loops, or at exact level times that do not depend on the
// frame rate.
#pragma once
#include "Audio/NativeAudioSystem.h"
#include "Audio/Players.h"
#include "Commands/Commands.h"
#include "Commands/IdMap.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

class AudioSystem : public System {
public:
    // Scheduled sounds are heard earlier by the offset, in seconds. Without a native player, immediate ones are dropped.
    AudioSystem(const Runtime& runtime, Commands::CommandQueues& commands, std::unique_ptr<Audio::SfxPlayer> player,
        std::unique_ptr<Audio::NativeSfxPlayer> nativePlayer, float offset)
        : runtime_(runtime), commands_(commands), player_(std::move(player)), nativePlayer_(std::move(nativePlayer)),
          offset_(offset) {}

    float Offset() const { return offset_; }
    // Convert a time of the app or of the level to the audio clock, with the offset applied.
    int64_t GetNativeTime(double time) const { return syncPoint_.GetNativeTime(time - offset_); }
    int64_t GetLevelNativeTime(float time) const { return GetNativeTime(runtime_.StartTime() + time); }

    void Play(const Commands::PlayScheduledCommand& command);
    void Play(const Commands::PlayLoopedScheduledCommand& command);
    void Play(const Commands::StopLoopedScheduledCommand& command);

    void Start() override;
    void Pause() override;
    void Resume() override;  // loops that the pause has stopped stay silent
    void Skip(float from, float to) override;
    void Record() override { markedTimes_ = lastTimes_; }
    void Replay() override { lastTimes_ = markedTimes_; }
    void Update() override;
    void Stop() override;
    void Dispose() override;

private:
    void Play(const Commands::PlayLoopedCommand& command);
    void Play(const Commands::StopLoopedCommand& command);
    void CountSound();
    template <class Command> void Drain(bool shouldPlay);
    void Run(bool shouldPlay);
    void StartPlayer();

    const Runtime& runtime_;
    Commands::CommandQueues& commands_;
    std::unique_ptr<Audio::SfxPlayer> player_;
    std::unique_ptr<Audio::NativeSfxPlayer> nativePlayer_;
    float offset_;
    Audio::SyncPoint syncPoint_;
    int64_t soundCount_ = 0;  // waiting or playing, and those requested in this frame
    IdMap<float> lastTimes_, markedTimes_;  // by clip: the level time when it was last played at once
};

}  // namespace Vantrel::Runtimes
