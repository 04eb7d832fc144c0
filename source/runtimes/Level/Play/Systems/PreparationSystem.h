// Prepares a level for a play: runs the scripts that prepare it, asks them in which order its entities spawn, and computes
// the best possible score.
#pragma once
#include "Level/Play/LevelPlayContext.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Level::Play {

class PreparationSystem : public System {
public:
    explicit PreparationSystem(LevelPlayContext& context);

    Stats::Stat maxStat;  // when every input is perfect

    void Prepare() override;

private:
    void FindSpawnOrder(std::span<const Script::Entity> entities);
    void FindMaxStat();
    LevelPlayContext& context_;
    float spawnOrderDuration_ = 0, statDuration_ = 0;
};

}  // namespace Vantrel::Runtimes::Level::Play
