#include "base/Cancellation.h"

namespace Vantrel {

CancellationRegistration CancellationToken::Register(std::function<void()> callback) const {
    CancellationRegistration registration;
    if (!state_) return registration;
    if (IsCancelled()) {
        callback();
        return registration;
    }
    int number = ++state_->lastCallback;
    state_->callbacks.emplace(number, std::move(callback));
    registration.unregister_ = [state = std::weak_ptr(state_), number] {
        if (auto held = state.lock()) held->callbacks.erase(number);
    };
    return registration;
}

CancellationSource CancellationSource::Linked(const CancellationToken& a, const CancellationToken& b) {
    CancellationSource source;
    auto& state = *source.token_.state_;
    auto cancel = [weak = std::weak_ptr(source.token_.state_)] {
        if (auto held = weak.lock()) {
            CancellationSource linked;
            linked.token_.state_ = held;
            linked.Cancel();
        }
    };
    state.links[0] = a.Register(cancel);
    state.links[1] = b.Register(cancel);
    return source;
}

void CancellationSource::Cancel() const {
    auto state = token_.state_;
    if (state->cancelled.exchange(true)) return;
    while (!state->callbacks.empty()) {
        auto callback = state->callbacks.extract(state->callbacks.begin());
        callback.mapped()();
    }
}

}  // namespace Vantrel
