#include "Storage/CollectionDataStore.h"

#include "Json/Json.h"
#include "Json/Validator.h"
#include "files/DataFolder.h"

namespace Vantrel::Storage {

using Core::CollectionData, Core::CollectionItem, Core::IItem;

static auto Find(const CollectionData::Items& items, const IItem& item) {
    return std::ranges::find(items, item.Name(), [](auto& entry) { return entry->item->Name(); });
}

CollectionDataStore::CollectionDataStore(const String& id) : FileStore(Files::DataFolder::Path("Collections", id)) {}

std::string CollectionDataStore::Serialize(const CollectionData& data) const { return Json::Serialize(data); }
CollectionData CollectionDataStore::Deserialize(std::string_view bytes) const {
    return *Validator::Validate(Json::Deserialize<CollectionData>(bytes));
}

void CollectionDataStore::SetShouldUpdate(bool shouldUpdate) {
    CollectionData data = GetData();
    data.shouldUpdate = shouldUpdate;
    SetData(data);
}

void CollectionDataStore::Save(const Shared<IItem>& item, const String& description) {
    CollectionData data = GetData();
    auto& items = data.GetItems(item->GetType());
    if (auto old = Find(items, *item); old != items.end()) items.Items().erase(old);
    items.Items().insert(items.begin(), CollectionItem{item, description});
    SetData(data);
}

void CollectionDataStore::Update(const Shared<IItem>& item, const String& description) {
    CollectionData data = GetData();
    auto& items = data.GetItems(item->GetType());
    if (auto old = Find(items, *item); old != items.end()) *old = CollectionItem{item, description};
    else items.Items().insert(items.begin(), CollectionItem{item, description});
    SetData(data);
}

void CollectionDataStore::Remove(const IItem& item) {
    CollectionData data = GetData();
    auto& items = data.GetItems(item.GetType());
    auto found = Find(items, item);
    if (found == items.end()) return;
    items.Items().erase(found);
    SetData(data);
}

void CollectionDataStore::Move(const IItem& item, int direction) {
    CollectionData data = GetData();
    auto& items = data.GetItems(item.GetType());
    auto place = Find(items, item) - items.begin(), target = place + direction;
    if (place == items.Size() || target < 0 || target >= items.Size()) return;
    std::swap(items[place], items[target]);
    SetData(data);
}

}  // namespace Vantrel::Storage
