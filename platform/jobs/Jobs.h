// Short parallel work inside a frame: a loop whose turns are spread over all cores, in batches, and that is over when the
// call returns. Long work that a frame must not wait for belongs to base/Workers.h.
#pragma once
#include <exception>
#include <type_traits>

namespace Vantrel::Jobs {

constexpr int BatchSize = 8;

// Bodies keep what they must not share in slots of their own, chosen by the worker's number. Slot 0 belongs to the main
// thread outside of jobs: while it helps out in one, it has another number.
constexpr int WorkerSlots = 128;
int Worker();

// Neighbouring turns that run one after another on one worker. What a batch gives out depends on nothing but its number,
// so outputs that are joined in the order of batches are the same with one core and with many.
struct Batch {
    int number, begin, end;
};

void RunBatches(int count, void (*run)(void* body, const Batch& batch), void* body);

// Calls the body with each batch of `count` turns. The first batch that failed, by number, raises its error here, after
// all others have run.
template <std::invocable<const Batch&> Body> void ForEachBatch(int count, Body&& body) {
    RunBatches(count, [](void* held, const Batch& batch) { (*static_cast<std::remove_reference_t<Body>*>(held))(batch); },
        const_cast<void*>(static_cast<const void*>(&body)));
}

// Calls the body with each number from 0 to `count`.
template <std::invocable<int> Body> void ParallelFor(int count, Body&& body) {
    ForEachBatch(count, [&body](const Batch& batch) {
        for (int i = batch.begin; i < batch.end; ++i) body(i);
    });
}

// Ends the workers' threads; the next loop starts new ones.
void Stop();
// How many work at once, with the calling thread: by itself all cores but two. Loops are over only when the last worker is,
// so each core that is busy elsewhere would hold up all.
void SetWorkerCount(int count);

}  // namespace Vantrel::Jobs
