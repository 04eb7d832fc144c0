// The sound of a level that is known before it begins: its music, and the effects that its scripts have placed in it.
#pragma once
#include "Systems/AudioSystem.h"

namespace Vantrel::Runtimes::Level {

// Sorted once. They are handed to the player shortly before they are due; those who seek only move on in the lists.
class ScheduledSounds {
public:
    void Take(Commands::CommandQueues& commands);
    // All up to a level time; without a player they are passed over.
    void HandOver(float until, AudioSystem* player);
    void GoTo(float time);  // the first that are not earlier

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
    // At level time 0 the file is heard from `offset` on, in seconds; with a negative one it begins so much later.
    LevelMusic(std::string path, float volume, float speed, float offset)
        : path_(std::move(path)), volume_(volume), speed_(speed), offset_(offset) {}

    // Goes by a level time and the time of the app at which it is reached.
    void Start(const AudioSystem& audio, double at, float levelTime);
    void Stop() { player_ = nullptr; }

private:
    std::string path_;
    float volume_, speed_, offset_;
    std::unique_ptr<Audio::BgmPlayer> player_;  // null also when the file cannot be played: then there is no music
};

// What becomes of the sounds when a run goes on somewhere else.
struct SeekRules {
    bool startsAtTarget = false;  // whether those right behind the target are heard, too
    float silence = 0;            // how long the music waits after each pause, in seconds
};

// Plays both in step with the level, through the system that comes right before it.
class LevelSoundSystem : public System {
public:
    LevelSoundSystem(const Runtime& runtime, Commands::CommandQueues& commands, AudioSystem& audio, LevelMusic music,
        SeekRules rules = {})
        : runtime_(runtime), commands_(commands), audio_(audio), music_(std::move(music)), rules_(rules) {}

    void Prepare() override { sounds_.Take(commands_); }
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
    float FindLimit() const;

    const Runtime& runtime_;
    Commands::CommandQueues& commands_;
    AudioSystem& audio_;
    LevelMusic music_;
    SeekRules rules_;
    ScheduledSounds sounds_;
    ScheduledSounds::Places marked_;
};

}  // namespace Vantrel::Runtimes::Level
