#include "base/Frame.h"

#include <chrono>
#include <mutex>
#include <vector>

#include "base/Try.h"

namespace Vantrel::Frame {

namespace {

struct Wait {
    int startFrame;  // the frame in which the wait began
    double until;
    std::function<bool()> condition;
    Completion<> completion;
};

struct Clock {
    double time = 0, delta = 0;
    int number = 0;
    std::function<double()> testClock;
    std::vector<Wait> waits;
};
[[clang::no_destroy]] Clock clock;

struct Inbox {
    std::mutex mutex;
    std::vector<std::function<void()>> posted;
    std::function<void()> wakeUp;
};
[[clang::no_destroy]] Inbox inbox;

double SteadySeconds() {
    static const auto start = std::chrono::steady_clock::now();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

Task<> Enter(double until, std::function<bool()> condition, CancellationToken token) {
    token.ThrowIfCancelled();
    Completion<> completion;
    auto task = completion.GetTask();
    auto registration = token.Register([completion] { completion.TryCancel(); });
    clock.waits.push_back({clock.number, until, std::move(condition), std::move(completion)});
    co_await task;
}

}  // namespace

double Time() { return clock.time; }
double Delta() { return clock.delta; }
int Number() { return clock.number; }
double RealTime() { return clock.testClock ? clock.testClock() : SteadySeconds(); }
void SetRealTime(std::function<double()> testClock) { clock.testClock = std::move(testClock); }

Task<> Next(CancellationToken token) { return Enter(0, nullptr, std::move(token)); }
Task<> Delay(double seconds, CancellationToken token) { return Enter(clock.time + seconds, nullptr, std::move(token)); }
Task<> Until(std::function<bool()> condition, CancellationToken token) {
    return Enter(0, std::move(condition), std::move(token));
}

Completion<> ManualWait() {
    Completion<> completion;
    clock.waits.push_back({clock.number, std::numeric_limits<double>::infinity(), nullptr, completion});
    return completion;
}

void Post(std::function<void()> function) {
    std::function<void()> wakeUp;
    {
        std::lock_guard lock(inbox.mutex);
        if (inbox.posted.empty()) wakeUp = inbox.wakeUp;
        inbox.posted.push_back(std::move(function));
    }
    if (wakeUp) wakeUp();
}

void SetWakeUp(std::function<void()> wakeUp) {
    std::lock_guard lock(inbox.mutex);
    inbox.wakeUp = std::move(wakeUp);
}

void Begin(double time) {
    ++clock.number;
    clock.delta = time - clock.time;
    clock.time = time;
}

void RunPosted() {
    std::vector<std::function<void()>> posted;
    {
        std::lock_guard lock(inbox.mutex);
        posted.swap(inbox.posted);
    }
    for (auto& function : posted) Try(function);
    Counted::EmptyBin();
}

void RunDue() {
    RunPosted();
    std::vector<Wait> due, waiting;
    for (auto& wait : std::exchange(clock.waits, {})) {
        if (wait.completion.IsDone()) continue;
        bool isDue = wait.startFrame < clock.number && wait.until <= clock.time;
        if (isDue && wait.condition) {
            try {
                isDue = wait.condition();
            } catch (...) {
                wait.completion.TryFail(std::current_exception());
                continue;
            }
        }
        (isDue ? due : waiting).push_back(std::move(wait));
    }
    clock.waits.insert(clock.waits.begin(), std::make_move_iterator(waiting.begin()), std::make_move_iterator(waiting.end()));
    for (auto& wait : due) wait.completion.TryComplete();
    Counted::EmptyBin();
}

// Repeats, since dropping a posted function can add a wait (Tasks::CancelInNextFrame), which must be cancelled too.
void CancelAll() {
    while (true) {
        Counted::EmptyBin();
        std::vector<std::function<void()>> posted;
        {
            std::lock_guard lock(inbox.mutex);
            posted.swap(inbox.posted);
        }
        auto waits = std::exchange(clock.waits, {});
        if (posted.empty() && waits.empty()) return;
        posted.clear();
        for (auto& wait : waits) wait.completion.TryCancel();
    }
}

}  // namespace Vantrel::Frame
