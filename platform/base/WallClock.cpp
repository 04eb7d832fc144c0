#include "base/WallClock.h"

#include <chrono>

#include "base/Error.h"

namespace Vantrel::WallClock {

constexpr int64_t UnixStart = 116'444'736'000'000'000;  // 1970 in file time

static std::function<int64_t()>& Replaced() {
    [[clang::no_destroy]] static std::function<int64_t()> clock;
    return clock;
}

int64_t FileTime() {
    if (Replaced()) return Replaced()();
    using Steps = std::chrono::duration<int64_t, std::ratio<1, FileTimePerSecond>>;
    return UnixStart + std::chrono::duration_cast<Steps>(std::chrono::system_clock::now().time_since_epoch()).count();
}

int64_t UnixMilliseconds() { return (FileTime() - UnixStart) / 10'000; }

int64_t FileTimeFromUnix(int64_t milliseconds) {
    constexpr int64_t End = 253'402'300'800'000;  // the year 10000
    if (milliseconds < -UnixStart / 10'000 || milliseconds >= End) throw RangeError("time " + std::to_string(milliseconds));
    return UnixStart + milliseconds * 10'000;
}

void Set(std::function<int64_t()> fileTime) { Replaced() = std::move(fileTime); }

}  // namespace Vantrel::WallClock
