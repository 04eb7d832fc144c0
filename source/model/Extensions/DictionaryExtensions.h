// Merging maps, and making arrays of them. Both keep the order of the entries, which addresses and documents rely on.
#pragma once
#include "base/Values.h"

namespace Vantrel::Extensions {

// An entry whose key the map already has gets the new value at its old place.
template <class K, class V> void Add(OrderedMap<K, V>& map, const OrderedMap<K, V>& other) {
    for (const auto& [key, value] : other) map.Set(key, value);
}

template <class K, class V, std::invocable<const K&, const V&> Function>
auto Map(const OrderedMap<K, V>& map, Function function) {
    std::vector<std::invoke_result_t<Function&, const K&, const V&>> items;
    items.reserve(map.Size());
    for (const auto& [key, value] : map) items.push_back(function(key, value));
    return Array(std::move(items));
}

}  // namespace Vantrel::Extensions
