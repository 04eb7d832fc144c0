// The tempo of a level and the speed of its scaled time, both of which change at given beats.
#pragma once
#include <span>
#include <utility>
#include <vector>

namespace Vantrel::Runtimes {

struct BPMChange {
    float startingBeat = 0, bpm = 0;
    double startingTime = 0;
    bool operator==(const BPMChange&) const = default;
};

struct TimeScaleChange {
    double startingTime = 0;
    float timeScale = 1;
    double startingScaledTime = 0;
    bool operator==(const TimeScaleChange&) const = default;
};

namespace BPMUtils {
// The tempo in force at a beat; no tempo at all (0) before the first change.
BPMChange GetBPMChange(std::span<const BPMChange> changes, float beat);
// The time of a beat in seconds; infinite or NaN where there is no tempo.
double GetTime(std::span<const BPMChange> changes, float beat);
// From pairs of beat and tempo in any order; the last one of several at the same beat counts.
std::vector<BPMChange> CreateBPMChanges(const std::vector<std::pair<float, float>>& tempos);
}  // namespace BPMUtils

namespace TimeScaleUtils {
// The time scale in force at a time. Before the first change, scaled time equals time.
TimeScaleChange GetTimeScaleChange(std::span<const TimeScaleChange> changes, float time);
float GetScaledTime(std::span<const TimeScaleChange> changes, float time);
// From pairs of beat and scale in any order; the last one of several at the same beat counts.
std::vector<TimeScaleChange> CreateTimeScaleChanges(
    const std::vector<std::pair<float, float>>& scales, std::span<const BPMChange> tempos);
}  // namespace TimeScaleUtils

}  // namespace Vantrel::Runtimes
