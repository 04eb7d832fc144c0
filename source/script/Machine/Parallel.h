// Runs scripts on all cores so that the outcome does not depend on their number or timing.
#pragma once
#include "Machine/Context.h"
#include "jobs/Jobs.h"

namespace Vantrel::Runtimes::Script {

// Calls `work(context, i)` for every i below the count, each on some worker's context that has begun the callback. Batches of
// neighbours get random numbers and command queues of their own, and the queues are joined in order when all is done.
template <std::invocable<Context&, int> Work> void RunParallel(State& state, int callback, int count, Work&& work) {
    struct Pass {
        State& state;
        ~Pass() { state.EndPass(); }  // what was asked for before an error is done all the same
    } pass{state};
    Allowance allowance;
    state.BeginPass((count + Jobs::BatchSize - 1) / Jobs::BatchSize);
    Jobs::ForEachBatch(count, [&](const Jobs::Batch& batch) {
        Context& context = state.BeginBatch(Jobs::Worker(), callback, batch.number);
        for (int i = batch.begin; i < batch.end; ++i) work(context, i);
    });
}

}  // namespace Vantrel::Runtimes::Script
