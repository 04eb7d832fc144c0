// A fixed number of flags, as a setting or an option with several choices holds them.
#pragma once
#include <algorithm>

#include "Json/Record.h"

namespace Vantrel {

// A record like any other, except that two are equal if their flags are, even in different arrays.
struct MultiValue {
    Array<bool> values;

    bool operator[](int index) const { return values[index]; }
    int Length() const { return values.Size(); }
    int Count() const { return static_cast<int>(std::ranges::count(values, true)); }  // how many are set

    friend bool operator==(const MultiValue& a, const MultiValue& b) {
        if (a.values.IsNull() || b.values.IsNull()) return a.values == b.values;
        return a.values.Items() == b.values.Items();
    }

    static const Json::RecordTable& Table();
    const Json::RecordTable& KindTable() const { return Table(); }
    template <class Members> static void ListMembers(Members& members) {
        members("values", &MultiValue::values, Json::Needed);
    }
};

}  // namespace Vantrel

template <> struct std::hash<Vantrel::MultiValue> {
    size_t operator()(const Vantrel::MultiValue& value) const {
        return value.values.IsNull() ? 0 : std::hash<std::vector<bool>>()(value.values.Items());
    }
};
