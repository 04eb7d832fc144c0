// Runs scripts on all cores so that the outcome does not depend on their number or timing.
#pragma once
#include "Machine/Context.h"
#include "jobs/Jobs.h"

namespace Vantrel::Runtimes::Script {

// Calls `work(context, i)` for every i below the count, each on some worker's context that has begun the callback. Each
// batch of neighbours has its own random numbers and command queues, and in the end the queues are joined in order.
template <std::invocable<Context&, int> Work> void RunParallel(State& state, int callback, int count, Work&& work) {
    struct Pass {
        State& state;
        ~Pass() { state.EndPass(); }  // even after an error, the commands given so far are kept
    } pass{state};
    Allowance allowance;
    state.BeginPass((count + Jobs::BatchSize - 1) / Jobs::BatchSize);
    Jobs::ForEachBatch(count, [&](const Jobs::Batch& batch) {
        Context& context = state.BeginBatch(Jobs::Worker(), callback, batch.number);
        for (int i = batch.begin; i < batch.end; ++i) work(context, i);
    });
}

}  // namespace Vantrel::Runtimes::Script
