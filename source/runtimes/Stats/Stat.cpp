#include "Stats/Stat.h"

#include <algorithm>
#include <cmath>

#include "base/Numbers.h"

namespace Vantrel::Runtimes::Stats {

namespace Configs {

double Score::GetMultiplier(int consecutiveCount) const {
    int counted = std::min(consecutiveCount, consecutiveCap);
    if (consecutiveMultiplier == 0 || consecutiveStep == 0 || counted == 0) return 1;
    // In 64 bits: if a script chooses -1 as the step and the least integer as the cap, 32 would overflow.
    return consecutiveMultiplier * static_cast<double>(static_cast<long long>(counted) / consecutiveStep) + 1;
}

int Life::GetIncrement(int consecutiveCount) const {
    if (consecutiveIncrement == 0 || consecutiveCount == 0 || consecutiveStep == 0) return 0;
    bool isReached = consecutiveCount / consecutiveStep != (consecutiveCount - 1) / consecutiveStep;
    return isReached ? consecutiveIncrement : 0;
}

}  // namespace Configs

static Configs::Judgment ReadJudgment(std::span<const float> score, std::span<const float> life, int index) {
    int triple = 3 * index + 3, pair = 2 * index;
    return {
        {score[index], score[triple], ToInt(score[triple + 1]), ToInt(score[triple + 2])},
        {ToInt(life[pair]), ToInt(life[pair + 1])},
    };
}

Config::Config(std::span<const float> levelScore, std::span<const float> levelLife, std::span<const float> entityScore,
    std::span<const float> entityLife, std::span<const float> archetypeScore, std::span<const float> archetypeLife)
    : initialLife(ToInt(levelLife[6])), maxLife(ToInt(levelLife[7])), perfect(ReadJudgment(levelScore, levelLife, 0)),
      great(ReadJudgment(levelScore, levelLife, 1)), good(ReadJudgment(levelScore, levelLife, 2)),
      entityScore(entityScore), entityLife(entityLife), archetypeScore(archetypeScore), archetypeLife(archetypeLife) {}

long long Config::GetLifeIncrement(int entity, int archetype, LifeIncrement which) const {
    return 0LL + ToInt(entityLife[LifeIncrementCount * entity + which])
        + ToInt(archetypeLife[LifeIncrementCount * archetype + which]);
}

void Count::Update(float judgment) {
    consecutivePerfect = judgment == Perfect ? consecutivePerfect + 1 : 0;
    consecutiveGreat = judgment == Perfect || judgment == Great ? consecutiveGreat + 1 : 0;
    consecutiveGood = judgment == Perfect || judgment == Great || judgment == Good ? consecutiveGood + 1 : 0;
    ++(judgment == Perfect ? perfect : judgment == Great ? great : judgment == Good ? good : miss);
}

void ArcadeScore::Update(const Config& config, const Count& count, int entity, int archetype, float now, float judgment) {
    double multiplier = judgment == Perfect ? config.perfect.score.multiplier
        : judgment == Great                 ? config.great.score.multiplier
        : judgment == Good                  ? config.good.score.multiplier
                                            : 0;
    if (multiplier == 0) return;
    double factor = config.perfect.score.GetMultiplier(count.consecutivePerfect)
            * config.great.score.GetMultiplier(count.consecutiveGreat)
            * config.good.score.GetMultiplier(count.consecutiveGood)
        + config.entityScore[entity] + config.archetypeScore[archetype] - 1;
    double delta = multiplier * factor;
    if (delta == 0) return;
    value += delta;
    time = now;
}

void AccuracyScore::Update(float now, float accuracy) {
    value += std::abs(accuracy);
    time = now;
}

void Life::Update(const Config& config, const Count& count, int entity, int archetype, float now, float judgment) {
    long long increment = 0;
    if (judgment == Perfect) {
        increment = config.perfect.life.GetIncrement(count.consecutivePerfect)
            + config.GetLifeIncrement(entity, archetype, PerfectIncrement);
    } else if (judgment == Great) {
        increment = config.great.life.GetIncrement(count.consecutiveGreat)
            + config.GetLifeIncrement(entity, archetype, GreatIncrement);
    } else if (judgment == Good) {
        increment = config.good.life.GetIncrement(count.consecutiveGood)
            + config.GetLifeIncrement(entity, archetype, GoodIncrement);
    } else {
        increment = config.GetLifeIncrement(entity, archetype, MissIncrement);
    }
    AddLife(config, now, increment);
}

void Life::AddLife(const Config& config, float now, long long increment) {
    if (value < 1 || increment == 0) return;
    long long changed = std::min<long long>(config.maxLife, value + increment);
    if (changed == value) return;
    value = static_cast<int>(std::max(changed, 0LL));
    time = now;
}

void Combo::Update(float now, float judgment) {
    if (judgment == Perfect || judgment == Great) {
        maxValue = std::max(maxValue, ++value);
    } else {
        if (value == 0) return;
        value = 0;
    }
    time = now;
}

void Error::Update(float now, float judgment, float accuracy) {
    if (judgment != Perfect && judgment != Great && judgment != Good) return;
    time = now;
    value = accuracy;
}

void Stat::Initialize(const Config& config) {
    *this = {};
    life.value = config.initialLife;
}

Stat Stat::CreateMax(const Config& config, std::span<const Judged> inputs) {
    Stat stat;
    stat.Initialize(config);
    for (const Judged& input : inputs) stat.Update(config, input.entity, input.archetype, input.time, Perfect, 0);
    return stat;
}

// The count comes first: score and life use the counters with this judgment included.
void Stat::Update(const Config& config, int entity, int archetype, float time, float judgment, float accuracy) {
    count.Update(judgment);
    input = {time, judgment, accuracy};
    arcadeScore.Update(config, count, entity, archetype, time, judgment);
    accuracyScore.Update(time, accuracy);
    life.Update(config, count, entity, archetype, time, judgment);
    combo.Update(time, judgment);
    error.Update(time, judgment, accuracy);
}

// The same numbers in another order add up to a slightly different sum. Without the tiny extra, a perfect play could get
// 999,999 points.
static int ToResult(double normalized) { return ToInt(normalized * 1000000 + std::copysign(1e-5, normalized)); }

double Stat::NormalizedAccuracyScore() const { return count.Total() == 0 ? 0 : 1 - accuracyScore.value / count.Total(); }

int Stat::ResultAccuracyScore() const { return ToResult(NormalizedAccuracyScore()); }

double Stat::GetNormalizedArcadeScore(double max) const { return max == 0 ? 0 : arcadeScore.value / max; }

int Stat::GetResultArcadeScore(double max) const { return ToResult(GetNormalizedArcadeScore(max)); }

Core::Grade Stat::Grade() const {
    if (count.great + count.good + count.miss == 0) return Core::Grade::AllPerfect;
    if (count.good + count.miss == 0) return Core::Grade::FullCombo;
    return life.IsAlive() ? Core::Grade::Pass : Core::Grade::Fail;
}

}  // namespace Vantrel::Runtimes::Stats
