// Decides whether a value has changed, for reactive values, stored defaults and settings.
#pragma once
#include <cmath>
#include <concepts>
#include <tuple>

namespace Vantrel {

// Floats are the same when numerically equal (+0 and -0 are) or both NaN; tuples item by item; anything else by ==, which
// for texts and records means their content and for arrays and lists their identity.
template <class T> bool SameValue(const T& a, const T& b) {
    if constexpr (std::floating_point<T>) return a == b || (std::isnan(a) && std::isnan(b));
    else return a == b;
}
template <class... T> bool SameValue(const std::tuple<T...>& a, const std::tuple<T...>& b) {
    return [&]<size_t... I>(std::index_sequence<I...>) {
        return (SameValue(std::get<I>(a), std::get<I>(b)) && ...);
    }(std::index_sequence_for<T...>());
}

}  // namespace Vantrel
