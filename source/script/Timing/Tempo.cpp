#include "Timing/Tempo.h"

#include <algorithm>

#include "base/Numbers.h"

namespace Vantrel::Runtimes {

// The last change at or before a place, or a default one. NaN lies before every change.
template <class Change, class Place>
static Change FindChange(std::span<const Change> changes, Place place, Place Change::*start) {
    auto next = std::ranges::partition_point(changes, [&](const Change& change) { return change.*start <= place; });
    return next == changes.begin() ? Change() : next[-1];
}

static std::vector<std::pair<float, float>> SortByBeat(std::vector<std::pair<float, float>> changes) {
    std::ranges::stable_sort(changes, FloatOrder(), &std::pair<float, float>::first);
    std::vector<std::pair<float, float>> sorted;
    for (const auto& change : changes) {
        if (!sorted.empty() && sorted.back().first == change.first) sorted.back() = change;
        else sorted.push_back(change);
    }
    return sorted;
}

BPMChange BPMUtils::GetBPMChange(std::span<const BPMChange> changes, float beat) {
    return FindChange(changes, beat, &BPMChange::startingBeat);
}

double BPMUtils::GetTime(std::span<const BPMChange> changes, float beat) {
    BPMChange change = GetBPMChange(changes, beat);
    return double{beat - change.startingBeat} * 60.0 / double{change.bpm} + change.startingTime;
}

std::vector<BPMChange> BPMUtils::CreateBPMChanges(const std::vector<std::pair<float, float>>& tempos) {
    std::vector<BPMChange> changes;
    for (auto [beat, bpm] : SortByBeat(tempos)) {
        double time = 0;
        if (!changes.empty()) {
            const BPMChange& last = changes.back();
            time = last.startingTime + 60.0 / double{last.bpm} * double{beat - last.startingBeat};
        }
        changes.push_back({beat, bpm, time});
    }
    return changes;
}

TimeScaleChange TimeScaleUtils::GetTimeScaleChange(std::span<const TimeScaleChange> changes, float time) {
    return FindChange(changes, double{time}, &TimeScaleChange::startingTime);
}

float TimeScaleUtils::GetScaledTime(std::span<const TimeScaleChange> changes, float time) {
    TimeScaleChange change = GetTimeScaleChange(changes, time);
    return static_cast<float>((time - change.startingTime) * double{change.timeScale} + change.startingScaledTime);
}

std::vector<TimeScaleChange> TimeScaleUtils::CreateTimeScaleChanges(
    const std::vector<std::pair<float, float>>& scales, std::span<const BPMChange> tempos) {
    std::vector<TimeScaleChange> changes;
    TimeScaleChange last;
    for (auto [beat, scale] : SortByBeat(scales)) {
        double time = BPMUtils::GetTime(tempos, beat);
        last = {time, scale, last.startingScaledTime + double{last.timeScale} * (time - last.startingTime)};
        changes.push_back(last);
    }
    return changes;
}

}  // namespace Vantrel::Runtimes
