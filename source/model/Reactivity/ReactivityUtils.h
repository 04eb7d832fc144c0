// Watching and computing. The dependencies come first, one value or a list: Watch(count, ...), Watch({a, b}, ...).
//
// An effect may take nothing, the current value, or the old and the new value. It runs inside the Set that changed a
// dependency, once for each that changes. A watch ends with the lifetime that was current when it was made; one on a value
// that is not in scope also ends with the innermost open scope.
#pragma once
#include <initializer_list>
#include <vector>

#include "Reactivity/Dep.h"

namespace Vantrel::Reactivity {

using Deps = std::vector<Dep<>>;

void Watch(const Dep<>& dep, Action effect);
void Watch(const Deps& deps, Action effect);

namespace Watching {

// Turns an effect into an action that reads the value when it runs. The value's own effects hold the action, so the cell is
// a plain pointer here.
template <class T, class Effect> Action Read(const Dep<T>& dep, Effect effect) {
    auto* cell = static_cast<Cell<T>*>(dep.GetCell().Get());
    if constexpr (std::invocable<Effect&, T>) {
        return [cell, effect = std::move(effect)]() mutable { effect(T(cell->Value())); };
    } else {
        return [cell, effect = std::move(effect), last = cell->Value()]() mutable {
            T old = std::exchange(last, cell->Value());
            effect(std::move(old), T(last));
        };
    }
}

template <class T, class Effect> concept TakesValue = std::invocable<Effect&, T> || std::invocable<Effect&, T, T>;

}  // namespace Watching

template <class T, class Effect> requires(!std::invocable<Effect&> && Watching::TakesValue<T, Effect>)
void Watch(const Dep<T>& dep, Effect effect) {
    Watch(static_cast<const Dep<>&>(dep), Watching::Read(dep, std::move(effect)));
}

// As Watch, and runs the effect once at once; one that takes old and new gets the current value as both.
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
    WatchAndTrigger(static_cast<const Dep<>&>(dep), Watching::Read(dep, std::move(effect)));
}

// As WatchAndTrigger, with a last argument for the effect: true in the run that is made at once, false in all others.
template <class Effect> requires std::invocable<Effect&, bool>
void WatchAndTriggerWithFlag(const Deps& deps, Effect effect) {
    WatchAndTrigger(deps, [effect = std::move(effect), first = true]() mutable { effect(std::exchange(first, false)); });
}
template <class T, class Effect> void WatchAndTriggerWithFlag(const Dep<T>& dep, Effect effect) {
    if constexpr (std::invocable<Effect&, T, T, bool>) {
        WatchAndTrigger(dep, [effect = std::move(effect), first = true](T old, T now) mutable {
            effect(std::move(old), std::move(now), std::exchange(first, false));
        });
    } else if constexpr (std::invocable<Effect&, T, bool>) {
        WatchAndTrigger(dep, [effect = std::move(effect), first = true](T now) mutable {
            effect(std::move(now), std::exchange(first, false));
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

// A value that is set anew whenever a dependency changes. It ends with its last reader or with the lifetime that made it,
// whichever comes first, and then keeps its last value.
template <class T> class ComputedCell : public Cell<T> {
public:
    using Cell<T>::Cell;
    ~ComputedCell() override {
        for (int entry : entries) maker->EndEntry(entry);
    }
    Handle<Lifetime> maker = Lifetime::Current();
    std::vector<int> entries;
};

namespace Watching {
// Gives the entry in the current lifetime, 0 when there is nothing to watch.
int Enter(const Dep<>& dep, const Action& effect);
}

template <std::invocable Get> auto Computed(const Deps& deps, Get get) -> Dep<std::decay_t<std::invoke_result_t<Get&>>> {
    using T = std::decay_t<std::invoke_result_t<Get&>>;
    auto computed = New<ComputedCell<T>>(get());
    Action recompute = [cell = computed.Get(), get = std::move(get)]() mutable { cell->Set(get()); };
    for (auto& dep : deps) computed->entries.push_back(Watching::Enter(dep, recompute));
    return Dep<T>(Handle<Cell<T>>(computed));
}
template <std::invocable Get> auto Computed(const Dep<>& dep, Get get) { return Computed(Deps{dep}, std::move(get)); }
template <class T, std::invocable<T> Get> requires(!std::invocable<Get&>) auto Computed(const Dep<T>& dep, Get get) {
    return Computed(Deps{dep}, [cell = dep.GetCell().Get(), get = std::move(get)]() mutable {
        return get(T(static_cast<Cell<T>*>(cell)->Value()));
    });
}

}  // namespace Vantrel::Reactivity

namespace Vantrel {
using Reactivity::Computed;
using Reactivity::Deps;
using Reactivity::Watch;
using Reactivity::WatchAndTrigger;
using Reactivity::WatchAndTriggerWithFlag;
}  // namespace Vantrel
