// Who owns what. There is no garbage collector. Instead, every watch has an owner and ends with it, and no object is
// freed while one of its methods is running.
//
// - Counted objects are held by Handles. The last handle puts the object into the bin, which the frame loop empties
//   between the steps of a frame: a button may delete its own row, and an effect its own container.
// - A Lifetime lists what must end with an owner. It is current while the owner builds and whenever one of the owner's
//   handlers, effects or continuations runs: whoever stores a closure stores the current lifetime beside it (Handler).
//
// All of this lives on the main thread; counts are not atomic. The debug preset reports handles used on other threads.
#pragma once
#include <concepts>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "base/Checks.h"
#include "base/Error.h"

namespace Vantrel {

class Counted {
public:
    Counted() { ++live_; }
    Counted(const Counted&) = delete;
    Counted& operator=(const Counted&) = delete;
    virtual ~Counted() { --live_; }

    void Hold() {
        if constexpr (Checks::AreOn) Checks::ExpectMainThread();
        ++handles_;
    }
    void Release() {
        if constexpr (Checks::AreOn) Checks::ExpectMainThread();
        if (--handles_ == 0) EnterBin();
    }

    // Frees all objects without a handle, and those that lose their last handle as a result. Only the frame loop,
    // between its steps, and tests may call this.
    static void EmptyBin();
    static int Live() { return live_; }

private:
    void EnterBin();

    static inline int live_ = 0;
    [[clang::no_destroy]] static inline std::vector<Counted*> bin_;  // static handles are released as late as at exit
    int handles_ = 0;
    bool isInBin_ = false;
};

template <class T> class Handle {
public:
    Handle() = default;
    Handle(std::nullptr_t) {}
    Handle(T* object) : object_(object) {
        if (object_) object_->Hold();
    }
    Handle(const Handle& other) : Handle(other.object_) {}
    Handle(Handle&& other) noexcept : object_(std::exchange(other.object_, nullptr)) {}
    template <std::derived_from<T> U> requires(!std::same_as<U, T>) Handle(const Handle<U>& other) : Handle(other.Get()) {}
    ~Handle() {
        if (object_) object_->Release();
    }
    Handle& operator=(Handle other) noexcept {
        std::swap(object_, other.object_);
        return *this;
    }

    T* Get() const { return object_; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!object_) throw NullError("object");
        return *object_;
    }
    explicit operator bool() const { return object_ != nullptr; }
    template <class U> Handle<U> As() const { return Handle<U>(dynamic_cast<U*>(object_)); }
    friend bool operator==(const Handle& a, const Handle& b) { return a.object_ == b.object_; }

private:
    T* object_ = nullptr;
};

template <class T, class... Arguments> Handle<T> New(Arguments&&... arguments) {
    return Handle<T>(new T(std::forward<Arguments>(arguments)...));
}

class Owner;

// Callbacks to run when an owner ends. An entry can also be ended early; its number is never used again.
class Lifetime : public Counted {
public:
    explicit Lifetime(Owner* owner = nullptr) : owner_(owner) {}

    // The lifetime of the code that is running; the app's own if that code has none.
    static Lifetime* Current() { return current_ ? current_ : &App(); }
    // Lasts as long as the app. Ended at shutdown, and by tests that start the app anew.
    static Lifetime& App();
    static void EndApp();

    // Returns the entry's number. If this lifetime has already ended, drops `end` without running it and returns 0.
    int Enter(std::function<void()> end);
    // Runs the entry and removes it; does nothing if it is gone.
    void EndEntry(int entry);
    // Removes the entry without running it.
    void Forget(int entry) { entries_.erase(entry); }
    // Runs every entry once, in the order of entering.
    void End();
    bool HasEnded() const { return ended_; }
    // The owner of this lifetime; null for the app's own, and once the owner is gone or has renewed its lifetime.
    Handle<Owner> GetOwner() const;

private:
    friend class Within;
    friend class Owner;
    static inline Lifetime* current_ = nullptr;
    Owner* owner_;
    std::map<int, std::function<void()>> entries_;
    int lastEntry_ = 0;
    bool ended_ = false;
};

// Makes a lifetime current for a block, then restores the previous one.
class Within {
public:
    explicit Within(Lifetime* lifetime) : previous_(std::exchange(Lifetime::current_, lifetime)) {}
    explicit Within(const Handle<Lifetime>& lifetime) : Within(lifetime.Get()) {}
    Within(const Within&) = delete;
    ~Within() { Lifetime::current_ = previous_; }

    // For coroutines, which suspend and resume in the middle of a block.
    static Lifetime* Exchange(Lifetime* lifetime) { return std::exchange(Lifetime::current_, lifetime); }

private:
    Lifetime* previous_;
};

// Something that watches, waits and handles events: a widget, a screen, a router, a runtime.
class Owner : public Counted {
public:
    ~Owner() override { End(lifetime_); }
    const Handle<Lifetime>& OwnLifetime() const { return lifetime_; }

    template <class Build> void BuildWithin(Build&& build) {
        Within within(lifetime_);
        build();
    }

protected:
    // Ends all watches and starts a new lifetime, for owners that are shown more than once.
    void RenewLifetime() { End(std::exchange(lifetime_, New<Lifetime>(this))); }

private:
    static void End(Handle<Lifetime> ending) {
        ending->owner_ = nullptr;
        ending->End();
    }

    Handle<Lifetime> lifetime_ = New<Lifetime>(this);
};

inline Handle<Owner> Lifetime::GetOwner() const { return Handle<Owner>(owner_); }

// A stored closure with the lifetime in which it was made, and in which it runs. Copies are equal to each other and to
// nothing else; two handlers made by Bind are equal if they call the same method of the same object. Running an empty
// handler does nothing. If the closure returns a task, that is started but not waited for.
template <class... Arguments> class Handler {
public:
    Handler() = default;
    Handler(std::nullptr_t) {}
    template <std::invocable<Arguments...> Closure> requires(!std::same_as<std::remove_cvref_t<Closure>, Handler>)
    Handler(Closure&& closure) : body_(New<ClosureBody<std::decay_t<Closure>>>(std::forward<Closure>(closure))) {}

    template <class Object> static Handler Bind(Object* object, void (Object::*method)(Arguments...)) {
        Handler bound;
        bound.body_ = New<MethodBody<Object>>(object, method);
        return bound;
    }

    explicit operator bool() const { return static_cast<bool>(body_); }
    void operator()(Arguments... arguments) const {
        if (!body_) return;
        Handle<Body> running = body_;
        Within within(running->lifetime);
        running->Run(std::forward<Arguments>(arguments)...);
    }
    friend bool operator==(const Handler& a, const Handler& b) {
        return a.body_ == b.body_ || (a.body_ && b.body_ && a.body_->Equals(*b.body_));
    }

private:
    struct Body : Counted {
        Handle<Lifetime> lifetime = Lifetime::Current();
        virtual void Run(Arguments... arguments) = 0;
        virtual bool Equals(const Body&) const { return false; }
    };
    template <class Closure> struct ClosureBody final : Body {
        Closure closure;
        explicit ClosureBody(Closure&& made) : closure(std::move(made)) {}
        explicit ClosureBody(const Closure& made) : closure(made) {}
        void Run(Arguments... arguments) override {
            auto call = [&]() -> decltype(auto) { return closure(std::forward<Arguments>(arguments)...); };
            if constexpr (requires { Spawn(call()); }) Spawn(call());  // starts a task and does not wait for it
            else call();
        }
    };
    template <class Object> struct MethodBody final : Body {
        Object* object;
        void (Object::*method)(Arguments...);
        MethodBody(Object* target, void (Object::*called)(Arguments...)) : object(target), method(called) {}
        void Run(Arguments... arguments) override { (object->*method)(std::forward<Arguments>(arguments)...); }
        bool Equals(const Body& other) const override {
            auto* same = dynamic_cast<const MethodBody*>(&other);
            return same && same->object == object && same->method == method;
        }
    };
    Handle<Body> body_;
};
using Action = Handler<>;

}  // namespace Vantrel
