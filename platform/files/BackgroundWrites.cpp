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

constexpr double SecondsBetweenTries = 5, SecondsOfRest = 1;

using MakeContent = std::function<std::optional<std::string>()>;

struct Change {
    std::function<void()> write;
    MakeContent makeContent;  // only from WriteLater, which replaces the whole file
    bool hasFailed = false;
};
using Changes = std::map<std::string, Change>;

struct Pending {
    std::mutex mutex;
    Changes changes;
    std::map<std::string, MakeContent> running;  // being written; a newer change of the file waits for that
    std::set<std::string> resting;               // just written; the next change waits, unless someone needs the file
    std::condition_variable done;
};
[[clang::no_destroy]] Pending pending;

// ---- Retrying failed writes ----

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

// ---- Limiting how often a file is written ----

void RunReady();

Task<> EndRest(std::shared_ptr<void> rest) {
    co_await Frame::Delay(SecondsOfRest);
    rest = nullptr;
    Workers::Start(RunReady);
}

// Holds back the file's next change for up to a second. A slider changes its file in every frame, and each write waits
// for the disk, or logs a failure if that is full.
void Rest(const std::string& path) {
    bool isFirst = pending.resting.empty();
    pending.resting.insert(path);
    if (!isFirst) return;
    auto end = [](void*) {  // also runs if shutdown cancels the delay
        std::lock_guard lock(pending.mutex);
        pending.resting.clear();
    };
    // This thread must not keep a copy: it holds the lock, which `end` takes.
    Frame::Post([rest = std::shared_ptr<void>(nullptr, end)] { Spawn(EndRest(rest)); });
}

// ---- Running the changes ----

// Runs one change. Returns its failure if the change stays pending.
std::exception_ptr Run(Changes::iterator place, std::unique_lock<std::mutex>& lock) {
    auto next = pending.changes.extract(place);
    const std::string path = next.key();
    Change& change = next.mapped();
    pending.running.emplace(path, change.makeContent);
    lock.unlock();
    std::exception_ptr failure;
    try {
        Workers::Pause pause;  // the disk may be slow
        change.write();
        change = {};
    } catch (...) {
        failure = std::current_exception();
        if (!std::exchange(change.hasFailed, true)) LogException(failure);
    }
    lock.lock();
    pending.running.erase(path);
    pending.done.notify_all();
    bool isKept = failure && pending.changes.insert(std::move(next)).inserted;  // unless there is a newer change of the file
    if (isKept) TryAgainSoon();
    Rest(path);
    return isKept ? failure : nullptr;
}

// Runs all changes that are ready. Those that are held back here run when their file's rest ends, so none is left behind.
void RunReady() {
    std::unique_lock lock(pending.mutex);
    while (true) {
        auto isReady = [](auto& change) {
            bool isHeldBack = pending.running.contains(change.first) || pending.resting.contains(change.first);
            return !isHeldBack && !change.second.hasFailed;
        };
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
    Workers::Start(RunReady);
}

// Runs the file's changes until none is pending. Returns the failure of one that stays pending.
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

void WriteLater(const std::string& path, MakeContent makeContent, Flush flush) {
    auto write = [path, makeContent, flush] {
        if (auto bytes = makeContent()) Write(path, *bytes, flush);
        else Delete(path, flush);
    };
    Add(path, {write, makeContent});
}

std::exception_ptr FinishWrites(const std::string& path) {
    std::unique_lock lock(pending.mutex);
    return Finish(path, lock);
}

void FinishWrites() {
    std::set<std::string> paths;
    {
        std::lock_guard lock(pending.mutex);
        for (auto& [path, makeContent] : pending.running) paths.insert(path);
        for (auto& [path, change] : pending.changes) paths.insert(path);
    }
    for (auto& path : paths) FinishWrites(path);
}

Task<> Finished(std::string path) {
    return RunOnWorker([path] {
        if (auto failure = FinishWrites(path)) std::rethrow_exception(failure);
    });
}

std::optional<std::string> ReadLatest(const std::string& path) {
    MakeContent makeContent;
    {
        std::lock_guard lock(pending.mutex);
        if (auto next = pending.changes.find(path); next != pending.changes.end()) makeContent = next->second.makeContent;
        else if (auto now = pending.running.find(path); now != pending.running.end()) makeContent = now->second;
    }
    if (makeContent) return makeContent();
    return Exists(path) ? std::optional(Read(path)) : std::nullopt;
}

}  // namespace Vantrel::Files
