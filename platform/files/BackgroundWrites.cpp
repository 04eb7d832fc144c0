#include "files/BackgroundWrites.h"

#include <condition_variable>
#include <map>
#include <mutex>
#include <set>

#include "base/Log.h"
#include "base/Workers.h"
#include "files/Files.h"

namespace Vantrel::Files {

namespace {

constexpr double SecondsBetweenTries = 5;

struct Change {
    std::function<void()> write;
    std::function<std::optional<std::string>()> make;  // of those that give the whole file
    bool hasFailed = false;
};
using Changes = std::map<std::string, Change>;

struct Pending {
    std::mutex mutex;
    Changes changes;
    std::set<std::string> running;  // a newer change of such a file waits, so that it comes last
    std::condition_variable done;
};
[[clang::no_destroy]] Pending pending;

// ---- What has failed ----

bool isTryingAgain = false;  // main thread only

Task<> TryAgain() {
    struct End {
        ~End() { isTryingAgain = false; }
    } end;
    co_await Frame::Delay(SecondsBetweenTries);
    Workers::Start([] { FinishWrites(); });
}

void TryAgainSoon() {
    Frame::Post([] {
        if (!std::exchange(isTryingAgain, true)) Spawn(TryAgain());
    });
}

// ---- Each change ----

// Gives the failure of one that is still to be done.
std::exception_ptr Run(Changes::iterator place, std::unique_lock<std::mutex>& lock) {
    auto next = pending.changes.extract(place);
    Change& change = next.mapped();
    pending.running.insert(next.key());
    lock.unlock();
    std::exception_ptr failure;
    try {
        change.write();
        change = {};
    } catch (...) {
        failure = std::current_exception();
        if (!std::exchange(change.hasFailed, true)) LogException(failure);
    }
    lock.lock();
    pending.running.erase(next.key());
    pending.done.notify_all();
    bool isKept = failure && pending.changes.insert(std::move(next)).inserted;  // unless a newer one takes its place
    if (isKept) TryAgainSoon();
    return isKept ? failure : nullptr;
}

// Whoever is writing a file also does what is asked for it meanwhile, so nothing is left behind.
void RunNew() {
    std::unique_lock lock(pending.mutex);
    while (true) {
        auto isReady = [](auto& change) { return !change.second.hasFailed && !pending.running.contains(change.first); };
        auto next = std::ranges::find_if(pending.changes, isReady);
        if (next == pending.changes.end()) return;
        Run(next, lock);
    }
}

void Add(const std::string& path, Change change) {
    {
        std::lock_guard lock(pending.mutex);
        std::swap(pending.changes[path], change);
    }
    Workers::Start(RunNew);
}

// Gives what keeps the file from being as it has been asked for. Such a change is there as long as the lock is held.
std::exception_ptr Finish(const std::string& path, std::unique_lock<std::mutex>& lock) {
    while (true) {
        auto next = pending.changes.find(path);
        if (pending.running.contains(path)) pending.done.wait(lock);
        else if (next == pending.changes.end()) return nullptr;
        else if (auto failure = Run(next, lock)) return failure;
    }
}

}  // namespace

void ChangeLater(const std::string& path, std::function<void()> write) { Add(path, {std::move(write), nullptr}); }

void WriteLater(const std::string& path, std::function<std::optional<std::string>()> make, Flush flush) {
    auto write = [path, make, flush] {
        if (auto bytes = make()) Write(path, *bytes, flush);
        else Delete(path);
    };
    Add(path, {write, make});
}

std::exception_ptr FinishWrites(const std::string& path) {
    std::unique_lock lock(pending.mutex);
    return Finish(path, lock);
}

void FinishWrites() {
    std::set<std::string> paths;
    {
        std::lock_guard lock(pending.mutex);
        paths = pending.running;
        for (auto& [path, change] : pending.changes) paths.insert(path);
    }
    for (auto& path : paths) FinishWrites(path);
}

std::optional<std::string> ReadLatest(const std::string& path) {
    std::function<std::optional<std::string>()> make;
    {
        std::unique_lock lock(pending.mutex);
        if (Finish(path, lock)) make = pending.changes.at(path).make;
    }
    if (make) return make();
    return Exists(path) ? std::optional(Read(path)) : std::nullopt;
}

}  // namespace Vantrel::Files
