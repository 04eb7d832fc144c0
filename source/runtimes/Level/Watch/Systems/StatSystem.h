// The score at every moment of a level that is watched. The whole course is worked out once from the recorded inputs, so that a
// jump is but a look at another place.
#pragma once
#include "Level/Watch/LevelWatchContext.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Level::Watch {

class StatSystem : public System {
public:
    StatSystem(const Runtime& runtime, LevelWatchContext& context, Shared<Core::ReplayData> replay)
        : runtime_(runtime), context_(context), replay_(std::move(replay)) {}

    Stats::Config config;
    Stats::Stat maxStat;  // when every input is perfect
    Stats::Count count;   // of the judged inputs; a replay brings its own
    int totalCount = 0;   // of all that the level has
    std::vector<InputResult> results;  // of each judged input

    const Stats::Stat& Now() const { return snapshots_[place_].stat; }

    // How far the replay is, counted in its inputs: 0 at the first and 1 at the last of so many. Nothing while there are none.
    float GetProgress(int totalCount) const;
    std::optional<float> FindTime(int totalCount, float progress) const;

    void Prepare() override;
    void Skip(float from, float to) override;
    void Update() override;

private:
    struct Snapshot {
        float time;
        Stats::Stat stat;  // right after all that has happened at that time
    };
    struct Input {
        int entity;  // among those that the engine knows
        float time, judgment, accuracy;
    };
    std::vector<Input> FindPerfectInputs();
    std::vector<Input> FindRecordedInputs() const;
    void Build(const std::vector<Input>& inputs);
    void ReadResult(const Core::GameplayResult& result);
    void Judge(const Input& input, float time);

    const Runtime& runtime_;
    LevelWatchContext& context_;
    Shared<Core::ReplayData> replay_;
    std::vector<Snapshot> snapshots_;
    size_t place_ = 0;
    std::vector<float> inputTimes_;  // of a replay; the first stands for the time before all
    int input_ = -1;                 // the last of them that has come
};

}  // namespace Vantrel::Runtimes::Level::Watch
