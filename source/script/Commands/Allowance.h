// Limits for an engine's scripts, so that an engine that goes on without end is stopped by an error instead of taking the
// whole program down. The scripts of one frame, or of preparing a run, may take twenty seconds and a few hundred megabytes
// for what they draw, spawn and play (four times as many in a preparation), and may paint a few hundred times the area of
// the screen. In addition, the program may grow by a few gigabytes during a run, whatever a stranger's files fill the memory
// with. Engines that work never come near these limits, so nothing else is counted or cut off.
//
//     Allowance allowance;  // for all scripts on any thread, until it is destroyed
//     context.Run(code);    // throws an Overuse if the allowance is used up
#pragma once
#include <atomic>
#include <chrono>
#include <cstdint>

#include "base/Error.h"

namespace Vantrel::Runtimes {

struct Overuse : Error {
    using Error::Error;
};

class Allowance {
public:
    explicit Allowance(int64_t bytes = mostBytes);  // has no effect while another one exists
    ~Allowance();
    Allowance(const Allowance&) = delete;

    // Starts to measure how much the program's memory grows for a run. Called when the run's files are loaded, and again
    // when the run is made from them.
    static void BeginRun();

    // Running code checks this at every jump, since only jumps make loops, and stops if it is true.
    static bool IsUsedUp() { return isUsedUp_.load(std::memory_order_relaxed); }
    static void Check() {
        if (IsUsedUp()) [[unlikely]] Refuse();
    }
    // These count what is used up, and throw an Overuse at the limit.
    static void CountBytes(int64_t bytes);
    static void CountScreens(double screens);

    // Tests set lower limits.
    static inline std::atomic<std::chrono::nanoseconds> twentieth{std::chrono::seconds(1)};  // of the time limit
    static int64_t mostBytes;
    static std::atomic<int64_t> mostGrowth;

private:
    static void KeepWatch();
    static bool HasGrownTooFar();
    [[noreturn]] static void Refuse();

    static inline std::atomic<bool> isUsedUp_ = false, isMemoryFull_ = false;  // isMemoryFull_ stays set until the next run
    static inline std::atomic<int64_t> memoryBefore_ = 0;
    static inline std::atomic<int> current_ = 0;  // the number of the current allowance; 0 while no scripts run
    static inline std::atomic<int64_t> bytesLeft_ = 0;
    static inline double paintedScreens_ = 0;
    bool isOutermost_;
};

}  // namespace Vantrel::Runtimes
