#include "Core/CollectionData.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {

RECORDS(CollectionItem, CollectionData)

namespace {
constexpr CollectionData::Items CollectionData::*Lists[] = {&CollectionData::posts, &CollectionData::playlists,
    &CollectionData::levels, &CollectionData::skins, &CollectionData::backgrounds, &CollectionData::effects,
    &CollectionData::particles, &CollectionData::engines, &CollectionData::replays};
}

CollectionData CollectionData::Empty() {
    CollectionData data;
    for (auto list : Lists) data.*list = Items({});
    return data;
}

CollectionData::Items& CollectionData::GetItems(ItemType type) {
    auto number = static_cast<size_t>(type);
    if (number >= std::size(Lists)) {
        throw Error("Cannot get items: T=" + ItemTypeUtils::GetRecordName(type).ToStd());
    }
    return this->*Lists[number];
}

int CollectionData::FindIndex(const Items& items, const String& name) {
    auto found = std::ranges::find(items, name, [](auto& entry) { return entry->item->Name(); });
    return found == items.end() ? -1 : static_cast<int>(found - items.begin());
}

}  // namespace Vantrel::Core
