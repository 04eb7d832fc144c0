#include "Level/LevelSounds.h"

namespace Vantrel::Runtimes::Level {

using namespace Commands;

template <class Command> static std::vector<Command> TakeSorted(CommandQueues& commands, float Command::*time) {
    auto taken = std::exchange(commands.Of<Command>(), {});
    std::ranges::stable_sort(taken, FloatOrder(), time);
    return taken;
}

void ScheduledSounds::TakeFrom(CommandQueues& commands) {
    plays_ = TakeSorted(commands, &PlayScheduledCommand::time);
    loopStarts_ = TakeSorted(commands, &PlayLoopedScheduledCommand::startTime);
    loopEnds_ = TakeSorted(commands, &StopLoopedScheduledCommand::endTime);
}

void ScheduledSounds::HandOver(float until, AudioSystem* player) {
    auto handOver = [&]<class Command>(const std::vector<Command>& sounds, float Command::*time, size_t& index) {
        // A sound whose time is NaN is due at once.
        for (; index < sounds.size() && !(sounds[index].*time > until); ++index) {
            if (player) player->Play(sounds[index]);
        }
    };
    handOver(plays_, &PlayScheduledCommand::time, next.play);
    handOver(loopStarts_, &PlayLoopedScheduledCommand::startTime, next.loopStart);
    handOver(loopEnds_, &StopLoopedScheduledCommand::endTime, next.loopEnd);
}

void ScheduledSounds::GoTo(float time) {
    auto find = [&]<class Command>(const std::vector<Command>& sounds, float Command::*dueTime) {
        return static_cast<size_t>(std::ranges::lower_bound(sounds, time, FloatOrder(), dueTime) - sounds.begin());
    };
    next = {find(plays_, &PlayScheduledCommand::time), find(loopStarts_, &PlayLoopedScheduledCommand::startTime),
        find(loopEnds_, &StopLoopedScheduledCommand::endTime)};
}

void LevelMusic::Start(const AudioSystem& audio, double appTime, float levelTime) {
    player_ = nullptr;
    if (path_.empty() || !(speed_ > 0)) return;  // no music, or a speed at which it would never play
    float position = offset_ + std::max(levelTime, 0.0f) * speed_;
    float delay = std::max(-levelTime, 0.0f) + std::max(-position / speed_, 0.0f);
    player_ = Audio::BgmPlayer::Create(path_, {.at = audio.GetNativeTime(appTime + delay),
        .position = std::max(position, 0.0f), .speed = speed_, .volume = volume_, .precise = true});
    if (player_) player_->Start();
}

void LevelSoundSystem::Start() {
    sounds_.next = {};
    music_.Start(audio_, runtime_.StartTime(), 0);
}

float LevelSoundSystem::FindHandOverTime() const { return runtime_.Time() + 0.5f + std::max(audio_.Offset(), 0.0f); }

void LevelSoundSystem::Skip(float, float to) {
    sounds_.GoTo(to);
    if (!rules_.startsAtTarget) sounds_.HandOver(FindHandOverTime(), nullptr);
}

void LevelSoundSystem::Update() {
    if (!runtime_.IsPaused()) sounds_.HandOver(FindHandOverTime(), &audio_);
}

}  // namespace Vantrel::Runtimes::Level
