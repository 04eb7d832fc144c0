// The score at every moment of a watched level. It is computed once for the whole level from the recorded inputs, so a jump
// only has to look it up.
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
    Stats::Count count;   // of the judged inputs; taken from the replay if there is one
    int totalCount = 0;   // of all inputs in the level
    std::vector<InputResult> results;  // of each judged input

    const Stats::Stat& Now() const { return snapshots_[currentSnapshot_].stat; }

    // The progress of the replay, counted in inputs: 0 at the first and 1 at the last of `totalCount`. FindTime returns the
    // time for a progress, or nothing if there are too few inputs.
    float GetProgress(int totalCount) const;
    std::optional<float> FindTime(int totalCount, float progress) const;

    void Prepare() override;
    void Skip(float from, float to) override;
    void Update() override;

private:
    struct Snapshot {
        float time;
        Stats::Stat stat;  // right after one change at that time
    };
    struct Input {
        int entity;  // index among the entities that the engine knows
        float time, judgment, accuracy;
    };
    std::vector<Input> FindPerfectInputs();
    std::vector<Input> FindRecordedInputs() const;
    void BuildSnapshots(const std::vector<Input>& inputs);
    void ReadResult(const Core::GameplayResult& result);
    void Judge(const Input& input, float time);

    const Runtime& runtime_;
    LevelWatchContext& context_;
    Shared<Core::ReplayData> replay_;
    std::vector<Snapshot> snapshots_;
    size_t currentSnapshot_ = 0;
    std::vector<float> inputTimes_;  // only for a replay; the first stands for the time before all inputs
    int currentInput_ = -1;          // the latest one that has been reached
};

}  // namespace Vantrel::Runtimes::Level::Watch
