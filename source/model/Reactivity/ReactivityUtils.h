// Watching and computing. The dependencies come first, one value or a list: Watch(count, ...), Watch({a, b}, ...).
//
// An effect may take nothing, the current value, or the old and the new value; if it returns a task, that is started. It
// runs inside the Set that changed a dependency, once for each that changes. A watch ends with the lifetime that was current
// when it was made; one on a value that is not in scope also ends with the innermost open scope.
#pragma once
#include <initializer_list>
#include <source_location>
#include <vector>

#include "Reactivity/Dep.h"

namespace Vantrel::Reactivity {

using Deps = std::vector<Dep<>>;

void Watch(const Dep<>& dep, Action effect);
void Watch(const Deps& deps, Action effect);

namespace Watching {

// Whether an effect's parameters can hold every value that they may get. A float would silently lose precision of a time.
template <class T, class Taken> concept Holds = !std::is_arithmetic_v<T> || requires(T value) { std::decay_t<Taken>{value}; };
template <class T, class Effect, class Result, class... Taken>
constexpr bool HoldsAll(Result (Effect::*)(Taken...) const) { return (Holds<T, Taken> && ...); }
template <class T, class Effect, class Result, class... Taken>
constexpr bool HoldsAll(Result (Effect::*)(Taken...)) { return (Holds<T, Taken> && ...); }
template <class T, class Effect> constexpr void RefuseNarrowing() {
    if constexpr (requires { &Effect::operator(); }) {
        static_assert(HoldsAll<T>(&Effect::operator()), "the function takes a smaller number than the value has");
    }
}

// Turns an effect into an action that reads the value when it runs. The cell's own effects hold the action, so it keeps only
// a plain pointer: a handle would keep the cell alive forever.
template <class T, class Effect> Action ToAction(const Dep<T>& dep, Effect effect) {
    RefuseNarrowing<T, Effect>();
    auto* cell = static_cast<Cell<T>*>(dep.GetCell().Get());
    if constexpr (std::invocable<Effect&, T>) {
        return [cell, effect = std::move(effect)]() mutable { return effect(T(cell->Value())); };
    } else {
        return [cell, effect = std::move(effect), last = cell->Value()]() mutable {
            T old = std::exchange(last, cell->Value());
            return effect(std::move(old), T(last));
        };
    }
}

template <class T, class Effect> concept TakesValue = std::invocable<Effect&, T> || std::invocable<Effect&, T, T>;

}  // namespace Watching

template <class T, class Effect> requires(!std::invocable<Effect&> && Watching::TakesValue<T, Effect>)
void Watch(const Dep<T>& dep, Effect effect) {
    Watch(static_cast<const Dep<>&>(dep), Watching::ToAction(dep, std::move(effect)));
}

// Like Watch, but also runs the effect immediately. An effect that takes old and new gets the current value as both.
inline void WatchAndTrigger(const Dep<>& dep, Action effect) {
    Watch(dep, effect);
    effect();
}
inline void WatchAndTrigger(const Deps& deps, Action effect) {
    Watch(deps, effect);
    effect();
}
template <class T, class Effect> requires(!std::invocable<Effect&> && Watching::TakesValue<T, Effect>)
void WatchAndTrigger(const Dep<T>& dep, Effect effect) {
    WatchAndTrigger(static_cast<const Dep<>&>(dep), Watching::ToAction(dep, std::move(effect)));
}

// Like WatchAndTrigger, with one more argument for the effect: true in the immediate run, false in all others.
template <class Effect> requires std::invocable<Effect&, bool>
void WatchAndTriggerWithFlag(const Deps& deps, Effect effect) {
    WatchAndTrigger(deps, [effect = std::move(effect), first = true]() mutable { return effect(std::exchange(first, false)); });
}
template <class T, class Effect> void WatchAndTriggerWithFlag(const Dep<T>& dep, Effect effect) {
    if constexpr (std::invocable<Effect&, T, T, bool>) {
        WatchAndTrigger(dep, [effect = std::move(effect), first = true](T old, T now) mutable {
            return effect(std::move(old), std::move(now), std::exchange(first, false));
        });
    } else if constexpr (std::invocable<Effect&, T, bool>) {
        WatchAndTrigger(dep, [effect = std::move(effect), first = true](T now) mutable {
            return effect(std::move(now), std::exchange(first, false));
        });
    } else {
        WatchAndTriggerWithFlag(Deps{dep}, std::move(effect));
    }
}

// Hooks the effect and runs it once; the caller ends the watch with the returned action. No scope is involved.
inline Action HookAndTrigger(const Dep<>& dep, Action effect) {
    Action unhook = dep.Hook(effect);
    effect();
    return unhook;
}

// A value that is computed anew whenever a dependency changes. This stops when its last reader is gone or the lifetime that
// made it ends, whichever comes first; after that it keeps its last value.
template <class T> class ComputedCell : public Cell<T> {
public:
    using Cell<T>::Cell;
    ~ComputedCell() override {
        for (int entry : entries) lifetime->EndEntry(entry);
    }
    Handle<Lifetime> lifetime = Lifetime::Current();
    std::vector<int> entries;
};

// A computed value that always equals another reactive value, and can switch to following a different one.
template <class T> class FollowingCell : public ComputedCell<T> {
public:
    explicit FollowingCell(Dep<T> first) : ComputedCell<T>(first.Get()) { Hook(std::move(first)); }
    ~FollowingCell() override { unhook_(); }
    void Follow(Dep<T> other) {
        if (other == followed_) return;
        unhook_();
        Hook(std::move(other));
        this->Set(followed_.Get());
    }

private:
    void Hook(Dep<T> other) {
        followed_ = std::move(other);
        unhook_ = static_cast<Dep<>&>(followed_).Hook([this] { this->Set(followed_.Get()); });
    }
    Dep<T> followed_;
    Action unhook_;
};

namespace Watching {

// Returns the watch's entry in the current lifetime, or 0 if there is nothing to watch.
int Enter(const Dep<>& dep, const Action& effect);

// In the debug preset, reports values that a block reads beyond its dependencies: a computed value would not follow them.
class ReadsCheck {
public:
    ReadsCheck(const Deps& deps, std::source_location where);
    ReadsCheck(const ReadsCheck&) = delete;
    ~ReadsCheck();

private:
    const Deps& deps_;
    std::source_location where_;
    std::vector<const CellBase*> reads_, *outer_;
};

template <class Get> auto GetFirst(const Deps& deps, Get& get, const std::source_location& where) {
    if constexpr (Checks::AreOn) {
        ReadsCheck check(deps, where);
        return get();
    } else {
        return get();
    }
}

// A reactive value, or a text of the catalogue, whose words change with the language.
template <class T> concept Followed = requires { typename T::Type; } && std::convertible_to<T, Dep<typename T::Type>> &&
    !std::convertible_to<T, typename T::Type>;

template <class Given> auto MakeCell(Given first, const std::source_location& where) {
    if constexpr (Followed<Given>) {
        // The new cell reads the value that it follows. This check takes that read, so an outer one does not report it.
        Dep<typename Given::Type> followed = first;
        auto make = [&] { return New<FollowingCell<typename Given::Type>>(followed); };
        return GetFirst(Deps{followed}, make, where);
    } else {
        return New<ComputedCell<Given>>(std::move(first));
    }
}

}  // namespace Watching

// If the function returns a text or another reactive value, the computed value always equals that one:
//
//     Computed(isOn, [](bool on) { return on ? I18n::Common.On : I18n::Common.Off; })     is a Dep<String>
template <std::invocable Get>
auto Computed(const Deps& deps, Get get, std::source_location where = std::source_location::current()) {
    auto computed = Watching::MakeCell(Watching::GetFirst(deps, get, where), where);
    Action recompute = [cell = computed.Get(), get = std::move(get)]() mutable {
        if constexpr (requires { cell->Follow(get()); }) cell->Follow(get());
        else cell->Set(get());
    };
    for (auto& dep : deps) computed->entries.push_back(Watching::Enter(dep, recompute));
    using T = std::decay_t<decltype(computed->Value())>;
    return Dep<T>(Handle<Cell<T>>(computed));
}
template <std::invocable Get>
auto Computed(const Dep<>& dep, Get get, std::source_location where = std::source_location::current()) {
    return Computed(Deps{dep}, std::move(get), where);
}
template <class T, std::invocable<T> Get> requires(!std::invocable<Get&>)
auto Computed(const Dep<T>& dep, Get get, std::source_location where = std::source_location::current()) {
    Watching::RefuseNarrowing<T, Get>();
    auto read = [cell = dep.GetCell().Get(), get = std::move(get)]() mutable {
        return get(T(static_cast<Cell<T>*>(cell)->Value()));
    };
    return Computed(Deps{dep}, std::move(read), where);
}

}  // namespace Vantrel::Reactivity

namespace Vantrel {
using Reactivity::Computed;
using Reactivity::Deps;
using Reactivity::Watch;
using Reactivity::WatchAndTrigger;
using Reactivity::WatchAndTriggerWithFlag;
}  // namespace Vantrel
