// The sounds of a level that are known before it begins: its music, and the effects that scripts have scheduled.
#pragma once
#include "Systems/AudioSystem.h"

namespace Vantrel::Runtimes::Level {

// The scheduled effects, sorted once. The AudioSystem gets each one shortly before it is due. Seeking only changes `next`.
class ScheduledSounds {
public:
    void TakeFrom(Commands::CommandQueues& commands);
    // Hands over all sounds up to a level time. If `player` is null, they are skipped.
    void HandOver(float until, AudioSystem* player);
    void GoTo(float time);  // continues with the first sounds at or after this time

    struct Places {
        size_t play = 0, loopStart = 0, loopEnd = 0;
    };
    Places next;

private:
    std::vector<Commands::PlayScheduledCommand> plays_;
    std::vector<Commands::PlayLoopedScheduledCommand> loopStarts_;
    std::vector<Commands::StopLoopedScheduledCommand> loopEnds_;
};

class LevelMusic {
public:
    // At level time 0, the file plays from `offset` on, in seconds. If that is negative, the file starts that much later.
    LevelMusic(std::string path, float volume, float speed, float offset)
        : path_(std::move(path)), volume_(volume), speed_(speed), offset_(offset) {}

    // Plays in step with the level, which reaches `levelTime` at `appTime`.
    void Start(const AudioSystem& audio, double appTime, float levelTime);
    void Stop() { player_ = nullptr; }

private:
    std::string path_;
    float volume_, speed_, offset_;
    std::unique_ptr<Audio::BgmPlayer> player_;  // null also when the file cannot be played: then there is no music
};

// How sounds behave after seeking and after pauses.
struct SeekRules {
    bool startsAtTarget = false;  // whether effects right after the target are heard
    float silence = 0;            // how long the music waits after each pause, in seconds
};

// Plays music and effects in step with the level, through the AudioSystem, which must be added right before this one.
class LevelSoundSystem : public System {
public:
    LevelSoundSystem(const Runtime& runtime, Commands::CommandQueues& commands, AudioSystem& audio, LevelMusic music,
        SeekRules rules = {})
        : runtime_(runtime), commands_(commands), audio_(audio), music_(std::move(music)), rules_(rules) {}

    void Prepare() override { sounds_.TakeFrom(commands_); }
    void Start() override;
    void Pause() override { music_.Stop(); }
    void Resume() override {
        music_.Start(audio_, runtime_.ResumeTime() + rules_.silence, runtime_.Time() + rules_.silence);
    }
    void Skip(float from, float to) override;
    void Record() override { marked_ = sounds_.next; }
    void Replay() override { sounds_.next = marked_; }
    void Update() override;
    void Stop() override { music_.Stop(); }

private:
    float FindHandOverTime() const;

    const Runtime& runtime_;
    Commands::CommandQueues& commands_;
    AudioSystem& audio_;
    LevelMusic music_;
    SeekRules rules_;
    ScheduledSounds sounds_;
    ScheduledSounds::Places marked_;
};

}  // namespace Vantrel::Runtimes::Level
