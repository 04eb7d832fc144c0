#include "base/Task.h"

#include "base/Frame.h"

namespace Vantrel {

namespace Tasks {

void StateBase::StoreFailure(std::exception_ptr error) {
    try {
        std::rethrow_exception(error);
    } catch (const Cancelled&) {
        cancelled_ = true;
    } catch (...) {
        failure_ = std::move(error);
    }
}

bool StateBase::TryFail(std::exception_ptr error) {
    if (done_) return false;
    StoreFailure(std::move(error));
    Finish();
    return true;
}

bool StateBase::TryCancel() {
    if (done_) return false;
    cancelled_ = true;
    Finish();
    return true;
}

void StateBase::WhenDone(Action action) {
    if (done_) action();
    else actions_.push_back(std::move(action));
}

void StateBase::Finish() {
    Handle<StateBase> self(this);
    done_ = true;
    for (auto [coroutine, promise] : std::exchange(waiters_, {})) {
        promise->Enter();
        coroutine.resume();
    }
    for (auto& action : std::exchange(actions_, {})) action();
}

void StateBase::ThrowUnlessValue() const {
    if (failure_) std::rethrow_exception(failure_);
    if (cancelled_) throw Cancelled{};
}

void CancelInNextFrame(Handle<StateBase> state) {
    if (!state->IsDone()) Frame::Next().WhenDone([state] { state->TryCancel(); });
}

}  // namespace Tasks

Task<> WhenBoth(Task<> a, Task<> b) {
    std::exception_ptr failure;
    try {
        co_await a;
    } catch (...) {
        failure = std::current_exception();
    }
    co_await b;
    if (failure) std::rethrow_exception(failure);
}

}  // namespace Vantrel
