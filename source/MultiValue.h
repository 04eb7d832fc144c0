// A fixed number of flags, as a setting or an option with several choices holds them.
#pragma once
#include <algorithm>

#include "base/Values.h"

namespace Vantrel {

struct MultiValue {
    Array<bool> values;

    bool operator[](int index) const { return values[index]; }
    int Length() const { return values.Size(); }
    int Count() const { return static_cast<int>(std::ranges::count(values, true)); }  // of those that are set

    // Flag by flag, unlike the arrays of other records.
    friend bool operator==(const MultiValue& a, const MultiValue& b) {
        if (a.values.IsNull() || b.values.IsNull()) return a.values == b.values;
        return a.values.Items() == b.values.Items();
    }
};

}  // namespace Vantrel

template <> struct std::hash<Vantrel::MultiValue> {
    size_t operator()(const Vantrel::MultiValue& value) const {
        return value.values.IsNull() ? 0 : std::hash<std::vector<bool>>()(value.values.Items());
    }
};
