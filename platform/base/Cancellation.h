// Telling work that its result is no longer wanted. After a wait, a cancelled token means: write nothing, free what you got.
#pragma once
#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <utility>

#include "base/Error.h"

namespace Vantrel {

// Unregisters the callback when destroyed.
class CancellationRegistration {
public:
    CancellationRegistration() = default;
    CancellationRegistration(CancellationRegistration&& other) noexcept
        : unregister_(std::exchange(other.unregister_, nullptr)) {}
    CancellationRegistration& operator=(CancellationRegistration&& other) noexcept {
        std::swap(unregister_, other.unregister_);
        return *this;
    }
    ~CancellationRegistration() {
        if (unregister_) unregister_();
    }

private:
    friend class CancellationToken;
    std::function<void()> unregister_;
};

// Tells whether its source has been cancelled; any thread may ask. A token without a source is never cancelled.
class CancellationToken {
public:
    CancellationToken() = default;

    bool CanBeCancelled() const { return state_ != nullptr; }
    bool IsCancelled() const { return state_ && state_->cancelled.load(std::memory_order_acquire); }
    void ThrowIfCancelled() const {
        if (IsCancelled()) throw Cancelled{};
    }
    // Runs the callback once, inside the call to Cancel, or at once if the token is already cancelled. Main thread only.
    [[nodiscard]] CancellationRegistration Register(std::function<void()> callback) const;

private:
    friend class CancellationSource;
    struct State {
        std::atomic<bool> cancelled = false;
        std::map<int, std::function<void()>> callbacks;
        int lastCallback = 0;
        CancellationRegistration links[2];
    };
    std::shared_ptr<State> state_;
};

// Copies share one state. Cancelling twice is harmless.
class CancellationSource {
public:
    CancellationSource() { token_.state_ = std::make_shared<CancellationToken::State>(); }
    // A source that is cancelled as soon as one of the two tokens is.
    static CancellationSource Linked(const CancellationToken& a, const CancellationToken& b);

    void Cancel() const;
    bool IsCancelled() const { return token_.IsCancelled(); }
    const CancellationToken& Token() const { return token_; }

private:
    CancellationToken token_;
};

// A source that is cancelled with the given token, and when this object is destroyed. A coroutine that hands work to a
// worker holds one, so that the work ends with the coroutine.
class ScopedCancellation {
public:
    explicit ScopedCancellation(const CancellationToken& token) : source_(CancellationSource::Linked(token, {})) {}
    ScopedCancellation(const ScopedCancellation&) = delete;
    ~ScopedCancellation() { source_.Cancel(); }
    const CancellationToken& Token() const { return source_.Token(); }

private:
    CancellationSource source_;
};

}  // namespace Vantrel
