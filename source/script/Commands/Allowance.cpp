#include "Commands/Allowance.h"

#include <condition_variable>
#include <mutex>
#include <thread>

#include "base/Limits.h"

namespace Vantrel::Runtimes {

int64_t Allowance::mostBytes = Limits::ScriptBytes.most;

// Looks from time to time whether the same scripts are still running. It counts its looks and reads no clock, so a computer
// that was asleep meanwhile has used up nothing.
void Allowance::KeepTime() {
    static std::mutex mutex;
    static std::condition_variable_any wake;
    static std::jthread keeper([](const std::stop_token& stop) {
        std::unique_lock lock(mutex);
        for (int seen = 0, looks = 0; !stop.stop_requested();) {
            wake.wait_for(lock, stop, twentieth.load(), [] { return false; });
            int now = current_;
            looks = now != 0 && now == seen ? looks + 1 : 0;
            seen = now;
            if (looks == 20) isTimeUp_ = true;
        }
    });
}

Allowance::Allowance() : isOutermost_(current_ == 0) {
    if (!isOutermost_) return;
    static int last = 0;
    KeepTime();
    taken_ = 0;
    covered_ = 0;
    last = std::max(last + 1, 1);
    current_ = last;
}

Allowance::~Allowance() {
    if (!isOutermost_) return;
    current_ = 0;
    isTimeUp_ = false;
}

void Allowance::Take(int64_t bytes) {
    bool isCounted = current_ != 0;
    if (isCounted && taken_.fetch_add(bytes, std::memory_order_relaxed) + bytes > mostBytes) {
        throw Overuse("The engine's scripts draw, spawn or play without end");
    }
}

void Allowance::Cover(double screens) {
    auto covered = static_cast<int64_t>(covered_ += screens);
    if (current_ != 0 && !Limits::PaintedScreens.Allows(covered)) throw Overuse(Limits::PaintedScreens.Refusal(covered));
}

}  // namespace Vantrel::Runtimes
