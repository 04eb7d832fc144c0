// Converts and sorts floats, with one rule each for the whole program. Scripts, documents and servers can supply any
// float, and for some a plain cast is undefined, or a plain "<" gives no consistent order.
#pragma once
#include <bit>
#include <cmath>
#include <concepts>
#include <cstdint>
#include <limits>

namespace Vantrel {

// Drops the fraction. NaN gives 0, a finite value out of range the nearest integer, and both infinities the least integer.
template <std::floating_point T> constexpr int32_t ToInt(T value) {
    using Int = std::numeric_limits<int32_t>;
    if (value > T(-2147483648.0) && value < T(2147483648.0)) return static_cast<int32_t>(value);
    if (value != value) return 0;
    return value > 0 && value <= std::numeric_limits<T>::max() ? Int::max() : Int::min();
}

// The order of floats for every sort: NaN first, both zeros equal. Sorts are stable:
//   std::ranges::stable_sort(items, FloatOrder(), &Item::time);
struct FloatOrder {
    template <std::floating_point T> constexpr bool operator()(T a, T b) const { return a < b || (a != a && b == b); }
};

// The same order as an unsigned number: a comes before b exactly when its key is smaller.
constexpr uint32_t SortKey(float value) {
    if (value != value) return 0;
    auto bits = std::bit_cast<uint32_t>(value + 0.0f);  // turns -0 into 0
    return bits >> 31 ? ~bits : bits | 0x80000000u;
}

}  // namespace Vantrel
