// Waiting without blocking. A Task is a coroutine that starts at once, runs to its first real wait inside the call, and
// goes on on the main thread. Several may wait for one task; waiting for a finished one does not suspend.
//
// - A coroutine that is a method of an Owner holds that owner and runs in its lifetime; any other runs in its caller's.
//   When it suspends, the previous lifetime becomes current again.
// - Pass state as parameters, by value. A reference or view as a parameter does not compile, nor does a capturing lambda
//   as a coroutine: what they refer to may be gone after the first wait. Pass what outlives the call by pointer or handle.
// - No co_await inside catch: store the error, leave the handler, then wait.
// - After a wait, a cancelled token means: write nothing, free what you got.
#pragma once
#include <concepts>
#include <coroutine>
#include <exception>
#include <optional>
#include <ranges>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/Error.h"
#include "base/Lifetime.h"
#include "base/Log.h"

namespace Vantrel {

template <class T = void> class Task;

namespace Tasks {

// The owner that a coroutine holds, and the lifetime that is current while it runs.
class PromiseBase {
public:
    PromiseBase() : lifetime_(Lifetime::Current()) { Enter(); }
    template <std::derived_from<Owner> Self, class... Arguments>
    explicit PromiseBase(Self& self, Arguments&&...) : owner_(&self), lifetime_(self.OwnLifetime()) { Enter(); }

    void Enter() { previous_ = Within::Exchange(lifetime_.Get()); }
    void Leave() { Within::Exchange(previous_); }

private:
    Handle<Owner> owner_;
    Handle<Lifetime> lifetime_;
    Lifetime* previous_ = nullptr;
};

// The outcome of a task and who waits for it.
class StateBase : public Counted {
public:
    bool IsDone() const { return done_; }
    bool IsCancelled() const { return done_ && cancelled_; }
    const std::exception_ptr& Failure() const { return failure_; }

    bool TryFail(std::exception_ptr error);
    bool TryCancel();
    void AddWaiter(std::coroutine_handle<> coroutine, PromiseBase& promise) { waiters_.push_back({coroutine, &promise}); }
    // Runs the action when the task is done, or at once if it already is.
    void WhenDone(Action action);

    // For coroutines: the outcome is stored first; Finish publishes it once the coroutine's locals are gone.
    void StoreFailure(std::exception_ptr error);
    void Finish();

protected:
    void ThrowUnlessValue() const;

private:
    struct Waiter {
        std::coroutine_handle<> coroutine;
        PromiseBase* promise;
    };
    std::vector<Waiter> waiters_;
    std::vector<Action> actions_;
    std::exception_ptr failure_;
    bool done_ = false, cancelled_ = false;
};

template <class T> class State : public StateBase {
public:
    template <class U> void Store(U&& value) { value_.emplace(std::forward<U>(value)); }
    T Result() {
        ThrowUnlessValue();
        if constexpr (std::copy_constructible<T>) return *value_;
        else return std::move(*value_);
    }

private:
    std::optional<T> value_;
};
template <> class State<void> : public StateBase {
public:
    void Result() { ThrowUnlessValue(); }
};

// For a task whose source is destroyed. Does nothing if the task has finished.
void CancelInNextFrame(Handle<StateBase> state);

template <class T> struct Awaiter {
    Handle<State<T>> state;
    PromiseBase& promise;

    bool await_ready() const { return state->IsDone(); }
    void await_suspend(std::coroutine_handle<> coroutine) {
        promise.Leave();
        state->AddWaiter(coroutine, promise);
    }
    T await_resume() { return state->Result(); }
};

template <class T> class Promise;
template <class T> class PromiseOf : public PromiseBase {
public:
    using PromiseBase::PromiseBase;

    Task<T> get_return_object() { return Task<T>(state_); }
    std::suspend_never initial_suspend() const { return {}; }
    void unhandled_exception() { state_->StoreFailure(std::current_exception()); }
    template <class U> Awaiter<U> await_transform(const Task<U>& task) { return {task.GetState(), *this}; }

    // Frees the coroutine, with its locals, before its waiters resume.
    struct FinalAwaiter {
        bool await_ready() const noexcept { return false; }
        void await_suspend(std::coroutine_handle<Promise<T>> coroutine) const noexcept {
            Handle<StateBase> state = coroutine.promise().state_;
            coroutine.promise().Leave();
            coroutine.destroy();
            state->Finish();
        }
        void await_resume() const noexcept {}
    };
    FinalAwaiter final_suspend() const noexcept { return {}; }

protected:
    Handle<State<T>> state_ = New<State<T>>();
};
template <class T> class Promise : public PromiseOf<T> {
public:
    using PromiseOf<T>::PromiseOf;
    template <std::convertible_to<T> U> void return_value(U&& value) { this->state_->Store(std::forward<U>(value)); }
};
template <> class Promise<void> : public PromiseOf<void> {
public:
    using PromiseOf<void>::PromiseOf;
    void return_void() const {}
};

// A coroutine may be called only on an owner, which it holds, or on a function object without captures. This is a
// function because Clang reads the traits below before a lambda's type is complete, but compiles functions later.
template <class Object> void RefuseToOutlive() {
    static_assert(std::derived_from<Object, Owner> || std::is_empty_v<Object>,
        "a coroutine may outlive what it captures, is called on or takes by reference: pass it by value, pointer or handle");
}
template <class T> inline constexpr bool IsReference = std::is_reference_v<T> || std::ranges::enable_borrowed_range<T>;  // a view
template <class... Parameters> constexpr bool RefuseReferences() {
    static_assert(!(IsReference<Parameters> || ...),
        "what a reference leads to may be gone after the first wait: pass it by value, pointer or handle");
    return true;
}

}  // namespace Tasks

template <class T> class [[nodiscard("wait for it, or hand it to Spawn")]] Task {
public:
    using promise_type = Tasks::Promise<T>;

    explicit Task(Handle<Tasks::State<T>> state) : state_(std::move(state)) {}

    bool IsDone() const { return state_->IsDone(); }
    bool IsCancelled() const { return state_->IsCancelled(); }
    // The result of a finished task; throws its failure, or Cancelled.
    T Result() const {
        if (!IsDone()) throw Error("The task is not done");
        return state_->Result();
    }
    void WhenDone(Action action) const { state_->WhenDone(std::move(action)); }
    const Handle<Tasks::State<T>>& GetState() const { return state_; }

private:
    Handle<Tasks::State<T>> state_;
};

// A task that is completed by hand, once: the first outcome wins, and the waiters resume before that call returns.
// Copies share one source. If the last copy is destroyed without an outcome, the waiters are cancelled in the next
// frame. So a waiter must hold only the task: a copy of the source would keep it waiting forever.
template <class T = void> class Completion {
public:
    Task<T> GetTask() const { return Task<T>(source_->state); }
    bool IsDone() const { return source_->state->IsDone(); }
    template <class... U> bool TryComplete(U&&... value) const {
        static_assert(sizeof...(U) == (std::is_void_v<T> ? 0 : 1));
        auto state = source_->state;
        if (state->IsDone()) return false;
        if constexpr (!std::is_void_v<T>) state->Store(std::forward<U>(value)...);
        state->Finish();
        return true;
    }
    bool TryFail(std::exception_ptr error) const { return source_->state->TryFail(std::move(error)); }
    bool TryCancel() const { return source_->state->TryCancel(); }

private:
    struct Source : Counted {
        Handle<Tasks::State<T>> state = New<Tasks::State<T>>();
        ~Source() override { Tasks::CancelInNextFrame(state); }
    };
    Handle<Source> source_ = New<Source>();
};

// For work that nobody waits for: a failure is logged.
template <class T> void Spawn(const Task<T>& task) {
    task.WhenDone([state = task.GetState()] {
        if (state->Failure()) LogException(state->Failure());
    });
}

// Done when both tasks are done; fails if either of them has failed.
Task<> WhenBoth(Task<> a, Task<> b);

}  // namespace Vantrel

template <class T, class... Parameters> struct std::coroutine_traits<Vantrel::Task<T>, Parameters...> {
    static_assert(Vantrel::Tasks::RefuseReferences<Parameters...>());
    using promise_type = Vantrel::Tasks::Promise<T>;
};
template <class T, class Object, class... Parameters>
struct std::coroutine_traits<Vantrel::Task<T>, Object&, Parameters...> {
    static_assert(Vantrel::Tasks::RefuseReferences<Parameters...>());
    static_assert(&Vantrel::Tasks::RefuseToOutlive<Object> != nullptr);
    using promise_type = Vantrel::Tasks::Promise<T>;
};
