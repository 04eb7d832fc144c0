// Reactive values. Setting one runs its effects at once, in hook order, before Set returns; nothing is tracked or batched.
//
//   Dep<T>  what components take: a value to read and to watch. A plain value converts to a constant one.
//   Ref<T>  a Dep<T> that can be set.
//   Dep<>   any of them, for lists of values to watch.
//
// All are handles: copies share one value. A handle made without a value is absent, and using it throws an error.
#pragma once
#include <concepts>
#include <type_traits>

#include "Reactivity/Cell.h"
#include "Reactivity/Scope.h"
#include "base/Format.h"
#include "base/String.h"
#include "base/Task.h"

namespace Vantrel::Reactivity {

template <class T = void> class Dep;

template <> class Dep<void> {
public:
    Dep() = default;

    bool IsAbsent() const { return !cell_; }
    bool IsInScope() const { return cell_->IsInScope(); }
    // Runs the effect after every change, until the unhook action runs or the current lifetime ends. The unhook action
    // removes the first hook of an equal effect.
    Action Hook(Action effect) const;

    const Handle<CellBase>& GetCell() const { return cell_; }
    // Whether both share one value, not whether their values are equal.
    friend bool operator==(const Dep& a, const Dep& b) { return a.cell_ == b.cell_; }

protected:
    explicit Dep(Handle<CellBase> cell) : cell_(std::move(cell)) {}
    Handle<CellBase> cell_;
};

template <class T> class Dep : public Dep<> {
public:
    using Type = T;

    Dep() = default;
    template <class U> requires(std::convertible_to<U, T> && !std::derived_from<std::remove_cvref_t<U>, Dep<>>)
    Dep(U&& value) : Dep<>(New<Cell<T>>(T(std::forward<U>(value)), true)) {}
    explicit Dep(Handle<Cell<T>> cell) : Dep<>(std::move(cell)) {}

    const T& Get() const { return TypedCell().Value(); }
    T Value() const { return Get(); }
    explicit operator T() const { return Get(); }
    // The value's text, empty for null.
    String ToString() const { return ToText(Get()); }

protected:
    Cell<T>& TypedCell() const { return static_cast<Cell<T>&>(*cell_); }
};

template <class T> class Ref : public Dep<T> {
public:
    Ref() = default;
    explicit Ref(T value) : Dep<T>(New<Cell<T>>(std::move(value))) {}
    explicit Ref(Handle<Cell<T>> cell) : Dep<T>(std::move(cell)) {}

    void Set(T value) const {
        auto cell = this->cell_;  // keeps the value alive if an effect replaces this handle
        static_cast<Cell<T>&>(*cell).Set(std::move(value));
    }
};
template <class T> Ref(T) -> Ref<T>;
Ref(const char*) -> Ref<String>;

}  // namespace Vantrel::Reactivity

namespace Vantrel {
using Reactivity::Dep;
using Reactivity::Ref;
}  // namespace Vantrel
