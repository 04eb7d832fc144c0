// The scoring state of a run: what the player sees and a server receives. Play updates it live, replay watching rebuilds
// it from recorded inputs, so every rule depends on its arguments alone. All parts are plain values.
#pragma once
#include <limits>

#include "Core/GameplayResult.h"
#include "Stats/Config.h"

namespace Vantrel::Runtimes::Stats {

// A judgment is a script's number: 1 Perfect, 2 Great, 3 Good, and anything else a Miss.
constexpr float Perfect = 1, Great = 2, Good = 3;

// The time of a part that has not changed yet. Widgets compare times to animate changes.
constexpr float Never = -std::numeric_limits<float>::infinity();

struct Count {
    int perfect = 0, great = 0, good = 0, miss = 0;
    int consecutivePerfect = 0, consecutiveGreat = 0, consecutiveGood = 0;  // runs at that level or better

    int Total() const { return perfect + great + good + miss; }
    void Update(float judgment);
    friend bool operator==(const Count&, const Count&) = default;
};

struct Input {
    float time = Never, judgment = 0, accuracy = 0;  // accuracy: the signed timing error in seconds
    friend bool operator==(const Input&, const Input&) = default;
};

struct ArcadeScore {
    float time = Never;
    double value = 0;

    void Update(const Config& config, const Count& count, int entity, int archetype, float now, float judgment);
    friend bool operator==(const ArcadeScore&, const ArcadeScore&) = default;
};

// The sum of absolute timing errors, Misses included.
struct AccuracyScore {
    float time = Never;
    double value = 0;

    void Update(float now, float accuracy);
    friend bool operator==(const AccuracyScore&, const AccuracyScore&) = default;
};

// Life that has reached 0 never comes back.
struct Life {
    float time = Never;
    int value = 0;

    bool IsAlive() const { return value > 0; }
    void Update(const Config& config, const Count& count, int entity, int archetype, float now, float judgment);
    void AddLife(const Config& config, float now, long long increment);
    friend bool operator==(const Life&, const Life&) = default;
};

struct Combo {
    float time = Never;
    int value = 0, maxValue = 0;

    void Update(float now, float judgment);
    friend bool operator==(const Combo&, const Combo&) = default;
};

// The timing error of the last input that was no Miss.
struct Error {
    float time = Never, value = 0;

    void Update(float now, float judgment, float accuracy);
    friend bool operator==(const Error&, const Error&) = default;
};

// A judged input, by the indices of its entity and of its archetype.
struct Judged {
    int entity, archetype;
    float time = 0;
};

struct Stat {
    Count count;
    Input input;
    ArcadeScore arcadeScore;
    AccuracyScore accuracyScore;
    Life life;
    Combo combo;
    Error error;

    void Initialize(const Config& config);
    // The state after a level in which every input is perfect.
    static Stat CreateMax(const Config& config, std::span<const Judged> inputs);
    void Update(const Config& config, int entity, int archetype, float time, float judgment, float accuracy);
    void AddLife(const Config& config, float time, long long value) { life.AddLife(config, time, value); }

    double NormalizedAccuracyScore() const;
    int ResultAccuracyScore() const;
    // `max` is the arcade score of a run in which every input is perfect.
    double GetNormalizedArcadeScore(double max) const;
    int GetResultArcadeScore(double max) const;
    // An all-perfect or full-combo run never fails, whatever its life.
    Core::Grade Grade() const;

    friend bool operator==(const Stat&, const Stat&) = default;
};

}  // namespace Vantrel::Runtimes::Stats
