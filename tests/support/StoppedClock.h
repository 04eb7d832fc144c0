// Stops the time of day while this exists. It advances only by Pass.
#pragma once
#include "base/WallClock.h"

namespace Vantrel {

class StoppedClock {
public:
    StoppedClock() { WallClock::Set([this] { return now_; }); }
    ~StoppedClock() { WallClock::Set(nullptr); }
    StoppedClock(const StoppedClock&) = delete;

    void Pass(double seconds) { now_ += static_cast<int64_t>(seconds * WallClock::FileTimePerSecond); }

private:
    int64_t now_ = WallClock::FileTime();
};

}  // namespace Vantrel
