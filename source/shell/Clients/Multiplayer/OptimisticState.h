// A value that the server owns and the player may change. What the player does shows at once; from the server's answer on,
// or after a second without one, the server's value counts.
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

    // Makes the new value of the one that it meets; nothing when it has come about already, or cannot any more. It is then
    // forgotten.
    using Change = std::function<std::optional<T>(const T&)>;
    void Expect(Change change) {
        expected_.push_back({Now() + Patience, std::move(change)});
        Update();
    }

    // Once per frame: gives up what the server has not answered in time.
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

    // A map counts as changed each time, also when nothing has come of a change.
    template <class Map> static std::shared_ptr<const Map> Begin(const std::shared_ptr<const Map>& actual) {
        return std::make_shared<const Map>(*actual);
    }
    template <class Value> static const Value& Begin(const Value& actual) { return actual; }

    void Update() {
        T value = Begin(actual_);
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
