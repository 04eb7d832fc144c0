// How long the machine has been suspended since it was started, in seconds. The clocks that measure durations stand
// still meanwhile.
#pragma once
#include <ctime>

namespace Vantrel {

inline double TimeAsleep() {
    auto read = [](clockid_t clock) {
        timespec now{};
        clock_gettime(clock, &now);
        return static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) * 1e-9;
    };
    return read(CLOCK_BOOTTIME) - read(CLOCK_MONOTONIC);
}

}  // namespace Vantrel
