#include "base/Workers.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

namespace Vantrel::Workers {

namespace {
struct Pool {
    std::mutex mutex;
    std::condition_variable changed;
    std::deque<std::function<void()>> work;
    std::vector<std::thread> threads;
    int idle = 0, paused = 0;
    bool stopping = false;
};
[[clang::no_destroy]] Pool pool;

void Run() {
    std::unique_lock lock(pool.mutex);
    while (true) {
        ++pool.idle;
        pool.changed.wait(lock, [] { return pool.stopping || !pool.work.empty(); });
        --pool.idle;
        if (pool.work.empty()) return;
        {
            auto work = std::move(pool.work.front());
            pool.work.pop_front();
            lock.unlock();
            work();
        }
        lock.lock();
    }
}
}  // namespace

static void AddThreadIfNeeded() {
    size_t mostThreads = std::max(4u, std::thread::hardware_concurrency()) + static_cast<size_t>(pool.paused);
    if (pool.idle < static_cast<int>(pool.work.size()) && pool.threads.size() < mostThreads) pool.threads.emplace_back(Run);
}

void Start(std::function<void()> work) {
    std::lock_guard lock(pool.mutex);
    pool.work.push_back(std::move(work));
    AddThreadIfNeeded();
    pool.changed.notify_one();
}

Pause::Pause() {
    std::lock_guard lock(pool.mutex);
    ++pool.paused;
    AddThreadIfNeeded();
}
Pause::~Pause() {
    std::lock_guard lock(pool.mutex);
    --pool.paused;
}

void Stop() {
    std::vector<std::thread> threads;
    {
        std::lock_guard lock(pool.mutex);
        pool.stopping = true;
        threads.swap(pool.threads);
    }
    pool.changed.notify_all();
    for (auto& thread : threads) thread.join();
    std::lock_guard lock(pool.mutex);
    pool.stopping = false;
}

}  // namespace Vantrel::Workers
