// Plays the sounds that scripts ask for while they run: at once, in loops, and at given level times, which are kept whatever
// the frame rate is.
#pragma once
#include "Audio/NativeAudioSystem.h"
#include "Audio/Players.h"
#include "Commands/Commands.h"
#include "Commands/IdMap.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

class AudioSystem : public System {
public:
    // All that has a time is heard earlier by the offset, in seconds. Without a native player nothing is heard that has none.
    AudioSystem(const Runtime& runtime, Commands::CommandQueues& commands, std::unique_ptr<Audio::SfxPlayer> player,
        std::unique_ptr<Audio::NativeSfxPlayer> nativePlayer, float offset)
        : runtime_(runtime), commands_(commands), player_(std::move(player)), nativePlayer_(std::move(nativePlayer)),
          offset_(offset) {}

    float Offset() const { return offset_; }
    // On the audio clock, for what is to be heard at a time of the app or of the level.
    int64_t GetNativeTime(double time) const { return syncPoint_.GetNativeTime(time - offset_); }
    int64_t GetLevelNativeTime(float time) const { return GetNativeTime(runtime_.StartTime() + time); }

    void Play(const Commands::PlayScheduledCommand& command);
    void Play(const Commands::PlayLoopedScheduledCommand& command);
    void Play(const Commands::StopLoopedScheduledCommand& command);

    void Start() override;
    void Pause() override;
    void Resume() override;  // loops stay silent
    void Skip(float from, float to) override;
    void Record() override { markedTimes_ = lastTimes_; }
    void Replay() override { lastTimes_ = markedTimes_; }
    void Update() override;
    void Stop() override;
    void Dispose() override;

private:
    void Play(const Commands::PlayLoopedCommand& command);
    void Play(const Commands::StopLoopedCommand& command);
    void Count();
    template <class Command> void Drain(bool shouldPlay);
    void Run(bool shouldPlay);
    void Begin();

    const Runtime& runtime_;
    Commands::CommandQueues& commands_;
    std::unique_ptr<Audio::SfxPlayer> player_;
    std::unique_ptr<Audio::NativeSfxPlayer> nativePlayer_;
    float offset_;
    Audio::SyncPoint syncPoint_;
    int64_t sounds_ = 0;  // that wait or go on, and what this frame asks for
    IdMap<float> lastTimes_, markedTimes_;  // when each clip was last played at once
};

}  // namespace Vantrel::Runtimes
