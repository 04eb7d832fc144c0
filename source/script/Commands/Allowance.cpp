#include "Commands/Allowance.h"

#include <condition_variable>
#include <mutex>
#include <thread>

#include "base/Limits.h"
#include "process/Memory.h"

namespace Vantrel::Runtimes {

int64_t Allowance::mostBytes = Limits::ScriptBytes.most;
std::atomic<int64_t> Allowance::mostGrowth = Limits::RunBytes.most;

void Allowance::BeginRun() {
    memoryBefore_ = TakenMemory();
    isUsedUp_ = isMemoryFull_ = false;
    KeepWatch();
}

bool Allowance::HasGrownTooFar() { return TakenMemory() - memoryBefore_ > mostGrowth; }

// Checks from time to time whether the same scripts are still running, and how far the memory has grown. It counts its
// checks instead of reading a clock, so time that the computer spends asleep does not count.
void Allowance::KeepWatch() {
    static std::mutex mutex;
    static std::condition_variable_any wake;
    static std::jthread keeper([](const std::stop_token& stop) {
        std::unique_lock lock(mutex);
        for (int lastSeen = 0, checks = 0; !stop.stop_requested();) {
            wake.wait_for(lock, stop, twentieth.load(), [] { return false; });
            int now = current_;
            checks = now != 0 && now == lastSeen ? checks + 1 : 0;
            lastSeen = now;
            if (checks == 20) isUsedUp_ = true;
            if (isMemoryFull_ || !HasGrownTooFar()) continue;
            GiveBackFreedMemory();  // freed memory does not count as growth
            if (HasGrownTooFar()) isUsedUp_ = isMemoryFull_ = true;
        }
    });
}

Allowance::Allowance(int64_t bytes) : isOutermost_(current_ == 0) {
    if (!isOutermost_) return;
    static int lastNumber = 0;
    KeepWatch();
    bytesLeft_ = bytes;
    paintedScreens_ = 0;
    lastNumber = std::max(lastNumber + 1, 1);
    current_ = lastNumber;
}

Allowance::~Allowance() {
    if (!isOutermost_) return;
    current_ = 0;
    isUsedUp_ = isMemoryFull_.load();
}

void Allowance::Refuse() {
    if (isMemoryFull_) throw Overuse(Limits::RunBytes.Refusal(TakenMemory() - memoryBefore_));
    throw Overuse("The engine's scripts take more than twenty seconds");
}

void Allowance::CountBytes(int64_t bytes) {
    bool isCounted = current_ != 0;
    if (isCounted && bytesLeft_.fetch_sub(bytes, std::memory_order_relaxed) < bytes) {
        throw Overuse("The engine's scripts draw, spawn or play without end");
    }
}

void Allowance::CountScreens(double screens) {
    auto covered = static_cast<int64_t>(paintedScreens_ += screens);
    if (current_ != 0 && !Limits::PaintedScreens.Allows(covered)) throw Overuse(Limits::PaintedScreens.Refusal(covered));
}

}  // namespace Vantrel::Runtimes
