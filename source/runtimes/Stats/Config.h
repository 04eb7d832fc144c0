// The scoring rules of one level: what a judged input is worth. An engine's scripts write them into memory blocks; the
// scalar rules are read once, the per-entity and per-archetype terms are views, so later writes count at the next judgment.
#pragma once
#include <span>

namespace Vantrel::Runtimes::Stats {

namespace Configs {

// The score of one judgment level. A run of judgments at that level or better raises it step by step, up to a cap.
struct Score {
    double multiplier = 0;
    double consecutiveMultiplier = 0;
    int consecutiveStep = 0, consecutiveCap = 0;

    double GetMultiplier(int consecutiveCount) const;
};

// The life that a run of judgments earns each time it reaches a multiple of the step.
struct Life {
    int consecutiveIncrement = 0, consecutiveStep = 0;

    int GetIncrement(int consecutiveCount) const;
};

struct Judgment {
    Score score;
    Life life;
};

}  // namespace Configs

// The index of each judgment's life increment among the four of an entity or archetype.
enum LifeIncrement { PerfectIncrement, GreatIncrement, GoodIncrement, MissIncrement, LifeIncrementCount };

struct Config {
    int initialLife = 0, maxLife = 0;
    Configs::Judgment perfect, great, good;
    std::span<const float> entityScore, entityLife, archetypeScore, archetypeLife;

    Config() = default;
    Config(std::span<const float> levelScore, std::span<const float> levelLife, std::span<const float> entityScore,
        std::span<const float> entityLife, std::span<const float> archetypeScore, std::span<const float> archetypeLife);

    // The life that an entity's judgment gives through its own and its archetype's increments.
    long long GetLifeIncrement(int entity, int archetype, LifeIncrement which) const;
};

}  // namespace Vantrel::Runtimes::Stats
