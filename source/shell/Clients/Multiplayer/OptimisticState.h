// A value that the server owns and the player may change. The player's change shows at once. As soon as the server has
// answered, or after a second without an answer, the server's value is shown.
//
//     OptimisticState<bool> isLocked(false);
//     isLocked.Expect([](bool now) { return now ? std::nullopt : std::optional(true); });  // shows true
//     isLocked.SetActual(true);                                                            // and so does the server
//
// Screens watch Shown(). Several changes in a row build on each other.
#pragma once
#include <optional>

#include "Lifecycle/LifecycleSystem.h"

namespace Vantrel::Clients::Multiplayer {

template <class T> class OptimisticState {
public:
    explicit OptimisticState(T initial) : actual_(initial), shown_(std::move(initial)) {}

    const T& Actual() const { return actual_; }
    const Dep<T>& Shown() const { return shown_; }

    void SetActual(T value) {
        actual_ = std::move(value);
        Update();
    }

    // Returns the new value for the current one, or nothing if the change has already happened or is no longer possible. In
    // that case it is dropped.
    using Change = std::function<std::optional<T>(const T&)>;
    void Expect(Change change) {
        expected_.push_back({Now() + Patience, std::move(change)});
        Update();
    }

    // Called once per frame: drops the changes that the server has not answered in time.
    void Expire() {
        if (!expected_.empty() && expected_.front().end <= Now()) Update();
    }

private:
    static constexpr double Patience = 1;
    struct Expected {
        double end;
        Change change;
    };
    static double Now() { return Lifecycle::LifecycleSystem::Time().Get(); }

    // Maps are compared by identity, so the copy makes each update count as a change, even if the content is the same.
    template <class Map> static std::shared_ptr<const Map> FreshCopy(const std::shared_ptr<const Map>& actual) {
        return std::make_shared<const Map>(*actual);
    }
    template <class Value> static const Value& FreshCopy(const Value& actual) { return actual; }

    void Update() {
        T value = FreshCopy(actual_);
        std::erase_if(expected_, [&](const Expected& expected) {
            if (expected.end <= Now()) return true;
            auto changed = expected.change(value);
            if (changed) value = std::move(*changed);
            return !changed;
        });
        shown_.Set(std::move(value));
    }

    T actual_;
    Ref<T> shown_;
    std::vector<Expected> expected_;  // in the order of their ends
};

}  // namespace Vantrel::Clients::Multiplayer
