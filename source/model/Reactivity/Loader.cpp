#include "Reactivity/Loader.h"

namespace Vantrel {

static Task<> Run(Loader::Work work, CancellationToken token, Ref<bool> isLoading, std::shared_ptr<int> newestRun) {
    auto setLoading = [&, number = *newestRun](bool value) {
        if (!isLoading.IsAbsent() && number == *newestRun) isLoading.Set(value);
    };
    setLoading(true);
    try {
        co_await work(token);
    } catch (const Cancelled&) {
        co_return;
    } catch (...) {
        setLoading(false);
        throw;
    }
    setLoading(false);
}

Loader::Loader(Work work, Ref<bool> isLoading, CancellationToken token)
    : work_(std::move(work)), isLoading_(std::move(isLoading)), token_(std::move(token)) {}

void Loader::Load() {
    ++*newestRun_;  // first, since the previous run may end inside Cancel
    Cancel();
    cancellation_.emplace();
    Within within(lifetime_);
    Spawn(Run(work_, CancellationSource::Linked(token_, cancellation_->Token()).Token(), isLoading_, newestRun_));
}

void Loader::Cancel() {
    if (cancellation_) std::exchange(cancellation_, std::nullopt)->Cancel();
}

}  // namespace Vantrel
