// What the scripts of one frame, or of preparing a run, may use up: twenty seconds, a few hundred megabytes for what they
// draw, spawn and play (a preparation four times as many), and a few hundred times the screen for what is painted of it. And
// whatever else a stranger's files find to fill the memory with: a run may make the program grow by a few gigabytes. Engines
// that work never come near any of them, so nothing else is counted or cut off. An engine that goes on without end is
// stopped by an error, in place of the whole program.
//
//     Allowance allowance;  // for all scripts that run from here on, on any thread, until it goes
//     context.Run(code);    // raises an Overuse beyond it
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
    explicit Allowance(int64_t bytes = mostBytes);  // does nothing within another
    ~Allowance();
    Allowance(const Allowance&) = delete;

    // From here on the program's memory grows for a run: when its files are loaded, and anew when it is made from them.
    static void BeginRun();

    // Running code asks at every jump, since only jumps make loops, and then ends by itself.
    static bool IsUsedUp() { return isUsedUp_.load(std::memory_order_relaxed); }
    static void Check() {
        if (IsUsedUp()) [[unlikely]] Refuse();
    }
    static void Take(int64_t bytes);
    static void Cover(double screens);

    // Tests make do with less.
    static inline std::atomic<std::chrono::nanoseconds> twentieth{std::chrono::seconds(1)};  // of the time
    static int64_t mostBytes;
    static std::atomic<int64_t> mostGrowth;

private:
    static void KeepWatch();
    static bool HasGrown();
    [[noreturn]] static void Refuse();

    static inline std::atomic<bool> isUsedUp_ = false, isMemoryFull_ = false;  // the second one until the next run begins
    static inline std::atomic<int64_t> memoryBefore_ = 0;
    static inline std::atomic<int> current_ = 0;  // its number; 0 while no scripts run
    static inline std::atomic<int64_t> left_ = 0;  // of the bytes
    static inline double covered_ = 0;
    bool isOutermost_;
};

}  // namespace Vantrel::Runtimes
