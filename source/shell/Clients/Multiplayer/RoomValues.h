// Functions that edit a room's maps and lists; each returns a new one. For the .cpp files of this folder.
#pragma once
#include "Clients/Multiplayer/RoomReplica.h"
#include "Extensions/ArrayExtensions.h"

namespace Vantrel::Clients::Multiplayer {

template <class K, class V> SharedMap<K, V> MakeMap(OrderedMap<K, V> map = {}) {
    return std::make_shared<const OrderedMap<K, V>>(std::move(map));
}
template <class K, class V> SharedMap<K, V> With(const SharedMap<K, V>& map, const K& key, V value) {
    auto changed = *map;
    changed.Set(key, std::move(value));
    return MakeMap(std::move(changed));
}
template <class K, class V> SharedMap<K, V> Without(const SharedMap<K, V>& map, const K& key) {
    auto changed = *map;
    changed.Remove(key);
    return MakeMap(std::move(changed));
}

// Always the same list, so that emptying an empty one changes nothing.
template <class T> const Array<T>& Empty() {
    [[clang::no_destroy]] static const Array<T> empty{std::vector<T>()};
    return empty;
}

template <class T> int IndexOf(const Array<Shared<T>>& array, const Shared<T>& element) {
    auto place = std::ranges::find(array, element);
    return place == array.end() ? -1 : static_cast<int>(place - array.begin());
}

inline Array<ChatLine> WithLine(ChatLine line, const Array<ChatLine>& log) {
    constexpr int MostLines = 20;
    std::vector<ChatLine> lines{std::move(line)};
    lines.insert(lines.end(), log.begin(), log.begin() + std::min(log.Size(), MostLines - 1));
    return lines;
}

}  // namespace Vantrel::Clients::Multiplayer
