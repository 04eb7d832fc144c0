#include "jobs/Jobs.h"

#include <limits>
#include <mutex>
#include <thread>

namespace Vantrel::Jobs {

namespace {

thread_local int worker = 0;

// Each worker starts with its own share, the same one in every loop over the same data: what it worked on in the last
// frame is still in its core's cache. Then it helps the others.
constexpr int MostShares = 32;

struct Loop {
    void (*run)(void* body, const Batch& batch);
    void* body;
    int count, batchCount, shareCount;
    struct alignas(64) Share {
        std::atomic<int> next = 0;
    };
    std::array<Share, MostShares> shares;
    std::mutex mutex;
    int firstFailed = std::numeric_limits<int>::max();
    std::exception_ptr error;

    void Help() {
        auto beginOf = [&](int64_t share) { return static_cast<int>(batchCount * share / shareCount); };
        for (int i = 0; i < shareCount; ++i) {
            int share = (worker + i) % shareCount, begin = beginOf(share), size = beginOf(share + 1) - begin;
            for (int taken; (taken = shares[share].next.fetch_add(1, std::memory_order_relaxed)) < size;) {
                RunBatch(begin + taken);
            }
        }
    }
    void RunBatch(int number) {
        Batch batch{number, number * BatchSize, std::min(count, (number + 1) * BatchSize)};
        try {
            run(body, batch);
        } catch (...) {
            std::lock_guard lock(mutex);
            if (number < firstFailed) error = std::current_exception();
            firstFailed = std::min(firstFailed, number);
        }
    }
};

struct Pool {
    std::mutex mutex;  // one loop at a time
    std::vector<std::thread> threads;
    // A worker first counts itself as a helper, then reads this pointer; the caller first clears the pointer, then
    // waits for all helpers. So one always sees the other, and no worker uses the loop after the call.
    std::atomic<Loop*> loop = nullptr;
    std::atomic<int> helpers = 0;
    std::atomic<uint32_t> calls = 0;
    std::atomic<bool> stopping = false;
};
[[clang::no_destroy]] Pool pool;

// A frame has several loops in quick succession, and putting a thread to sleep and waking it takes longer than many of them.
void SpinWhile(auto&& condition) {
    for (int i = 0; i < 8000 && condition(); ++i) __builtin_ia32_pause();
}

void RunWorker(int number) {
    worker = number;
    uint32_t seenCalls = 0;
    while (!pool.stopping) {
        SpinWhile([&] { return pool.calls == seenCalls; });
        pool.calls.wait(seenCalls);
        seenCalls = pool.calls;
        ++pool.helpers;
        if (Loop* loop = pool.loop) loop->Help();
        if (--pool.helpers == 0) pool.helpers.notify_one();
    }
}

int workerCount = static_cast<int>(std::thread::hardware_concurrency()) - 2;

void StartThreads() {
    // The calling thread is worker 1.
    int last = std::min(workerCount, WorkerSlots - 1);
    for (int number = 2; number <= last; ++number) pool.threads.emplace_back(RunWorker, number);
}

}  // namespace

int Worker() { return worker; }

void RunBatches(int count, void (*run)(void* body, const Batch& batch), void* body) {
    Loop loop{run, body, count, (count + BatchSize - 1) / BatchSize, 1};
    if (worker != 0) {
        loop.Help();  // a loop within a loop stays on its worker
    } else {
        std::lock_guard lock(pool.mutex);
        if (pool.threads.empty()) StartThreads();
        worker = 1;
        loop.shareCount = std::min(static_cast<int>(pool.threads.size()) + 1, MostShares);
        if (loop.batchCount > 1) {
            pool.loop = &loop;
            ++pool.calls;
            pool.calls.notify_all();
        }
        loop.Help();
        pool.loop = nullptr;
        SpinWhile([] { return pool.helpers != 0; });
        while (int helpers = pool.helpers) pool.helpers.wait(helpers);
        worker = 0;
    }
    if (loop.error) std::rethrow_exception(loop.error);
}

void SetWorkerCount(int count) {
    Stop();
    workerCount = count;
}

void Stop() {
    std::lock_guard lock(pool.mutex);
    pool.stopping = true;
    ++pool.calls;
    pool.calls.notify_all();
    for (std::thread& thread : pool.threads) thread.join();
    pool.threads.clear();
    pool.stopping = false;
}

}  // namespace Vantrel::Jobs
