// Short parallel work inside a frame: a loop whose iterations are spread over the cores in batches, and are all done
// when the call returns. Long work that a frame must not wait for belongs to base/Workers.h.
#pragma once
#include <exception>
#include <type_traits>

namespace Vantrel::Jobs {

constexpr int BatchSize = 8;

// For data that workers must not share, a loop's body keeps one slot per worker, indexed by Worker(). Slot 0 belongs to
// the main thread outside of loops; inside one, that thread has another number.
constexpr int WorkerSlots = 128;
int Worker();

// Neighbouring iterations, which one worker runs in order. The split into batches does not depend on the number of
// cores, so neither do results that are joined in the order of batches.
struct Batch {
    int number, begin, end;
};

void RunBatches(int count, void (*run)(void* body, const Batch& batch), void* body);

// Calls the body with each batch of `count` iterations. When all have run, throws the error of the first batch, by
// number, that failed.
template <std::invocable<const Batch&> Body> void ForEachBatch(int count, Body&& body) {
    RunBatches(count, [](void* held, const Batch& batch) { (*static_cast<std::remove_reference_t<Body>*>(held))(batch); },
        const_cast<void*>(static_cast<const void*>(&body)));
}

// Calls the body with each number from 0 to `count` - 1.
template <std::invocable<int> Body> void ParallelFor(int count, Body&& body) {
    ForEachBatch(count, [&body](const Batch& batch) {
        for (int i = batch.begin; i < batch.end; ++i) body(i);
    });
}

// Ends the workers' threads; the next loop starts new ones.
void Stop();
// How many threads work at once, with the calling one; by default all cores but two. A loop is over only when its last
// worker is done, so a single core that is busy elsewhere would hold it up.
void SetWorkerCount(int count);

}  // namespace Vantrel::Jobs
