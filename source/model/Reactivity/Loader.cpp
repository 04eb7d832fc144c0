#include "Reactivity/Loader.h"

namespace Vantrel {

static Task<> Run(Loader::Work work, CancellationToken token, Ref<bool> isLoading, std::shared_ptr<int> newest) {
    auto show = [&, number = *newest](bool value) {
        if (!isLoading.IsAbsent() && number == *newest) isLoading.Set(value);
    };
    show(true);
    try {
        co_await work(token);
    } catch (const Cancelled&) {
        co_return;
    } catch (...) {
        show(false);
        throw;
    }
    show(false);
}

Loader::Loader(Work work, Ref<bool> isLoading, CancellationToken token)
    : work_(std::move(work)), isLoading_(std::move(isLoading)), token_(std::move(token)) {}

void Loader::Load() {
    ++*newest_;  // first, since the previous run may end inside Cancel
    Cancel();
    run_.emplace();
    Within within(lifetime_);
    Spawn(Run(work_, CancellationSource::Linked(token_, run_->Token()).Token(), isLoading_, newest_));
}

void Loader::Cancel() {
    if (run_) std::exchange(run_, std::nullopt)->Cancel();
}

}  // namespace Vantrel
