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

using Writes = std::map<std::string, std::function<void()>>;

struct Pending {
    std::mutex mutex;
    Writes writes;
    std::set<std::string> running;  // a newer write of such a file waits, so that it comes last
    std::condition_variable done;
};
[[clang::no_destroy]] Pending pending;

void Run(Writes::iterator place, std::unique_lock<std::mutex>& lock) {
    auto next = pending.writes.extract(place);
    pending.running.insert(next.key());
    lock.unlock();
    try {
        next.mapped()();
    } catch (...) {
        LogException(std::current_exception());
    }
    next.mapped() = nullptr;
    lock.lock();
    pending.running.erase(next.key());
    pending.done.notify_all();
}

// Whoever is writing a file also does what is asked for it meanwhile, so nothing is left behind.
void RunAll() {
    std::unique_lock lock(pending.mutex);
    while (true) {
        auto isFree = [](auto& write) { return !pending.running.contains(write.first); };
        auto next = std::ranges::find_if(pending.writes, isFree);
        if (next == pending.writes.end()) return;
        Run(next, lock);
    }
}

}  // namespace

void ChangeLater(const std::string& path, std::function<void()> write) {
    {
        std::lock_guard lock(pending.mutex);
        pending.writes[path] = std::move(write);
    }
    Workers::Start(RunAll);
}

void WriteLater(const std::string& path, std::function<std::optional<std::string>()> make) {
    ChangeLater(path, [path, make = std::move(make)] {
        if (auto bytes = make()) Write(path, *bytes);
        else Delete(path);
    });
}

void FinishWrites(const std::string& path) {
    std::unique_lock lock(pending.mutex);
    while (true) {
        auto next = pending.writes.find(path);
        if (pending.running.contains(path)) pending.done.wait(lock);
        else if (next != pending.writes.end()) Run(next, lock);
        else return;
    }
}

void FinishWrites() {
    std::set<std::string> paths;
    {
        std::lock_guard lock(pending.mutex);
        paths = pending.running;
        for (auto& [path, write] : pending.writes) paths.insert(path);
    }
    for (auto& path : paths) FinishWrites(path);
}

}  // namespace Vantrel::Files
