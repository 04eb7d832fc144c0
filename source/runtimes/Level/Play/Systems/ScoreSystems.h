// What affects the score besides judged inputs: changes of life at given times, and the early end of a play that can no
// longer reach the player's goal.
#pragma once
#include "Level/Play/LevelPlayContext.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Level::Play {

class LifeSystem : public System {
public:
    LifeSystem(const Runtime& runtime, LevelPlayContext& context) : runtime_(runtime), context_(context) {}
    void Prepare() override;
    void Start() override { next_ = 0; }
    void Record() override { marked_ = next_; }
    void Replay() override { next_ = marked_; }
    void Skip(float from, float to) override;
    void Update() override {
        if (!runtime_.IsPaused()) Run();
    }

private:
    void Run();

    const Runtime& runtime_;
    LevelPlayContext& context_;
    std::vector<LevelContext::LifeChange> changes_;
    size_t next_ = 0, marked_ = 0;
};

class AutoExitSystem : public System {
public:
    AutoExitSystem(Runtime& runtime, const IStatRuntime& stats, Core::AutoExit autoExit)
        : runtime_(runtime), stats_(stats), autoExit_(autoExit) {}

    bool didAutoExit = false;

    void Start() override { didAutoExit = false, isEnabled_ = true; }
    // After seeking, a miss no longer ends the play.
    void Skip(float, float) override { didAutoExit = false, isEnabled_ = false; }
    void Record() override { wasEnabled_ = isEnabled_; }
    void Replay() override { isEnabled_ = wasEnabled_; }
    void Update() override;

private:
    Runtime& runtime_;
    const IStatRuntime& stats_;
    Core::AutoExit autoExit_;
    bool isEnabled_ = false, wasEnabled_ = false;
};

}  // namespace Vantrel::Runtimes::Level::Play
