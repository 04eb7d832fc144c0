#include "AppData/Blacklist.h"

#include "Storage/StoreKinds.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData::Blacklist {

namespace {

[[clang::no_destroy]] std::unique_ptr<Storage::ListStore<String>> store;
[[clang::no_destroy]] Ref<Handles> value;

Handles CopyHandles() { return std::make_shared<const std::unordered_set<String>>(store->data.begin(), store->data.end()); }
void Save() {
    store->Save();
    value.Set(CopyHandles());
}

}  // namespace

void Initialize() {
    store = std::make_unique<Storage::ListStore<String>>(Files::DataFolder::Path("AppData", "Blacklist"), Storage::Unreadable::SetAside);
    store->Load();
    value = Ref(CopyHandles());
}

Dep<Handles> Value() { return value; }

bool Has(const String& handle) { return value.Get()->contains(handle); }

void Add(const String& handle) {
    if (std::ranges::find(store->data, handle) != store->data.end()) return;
    store->data.Items().push_back(handle);
    Save();
}

void Remove(const String& handle) {
    auto found = std::ranges::find(store->data, handle);
    if (found == store->data.end()) return;
    store->data.Items().erase(found);
    Save();
}

Task<> Finish() { return store->Finish(); }

}  // namespace Vantrel::AppData::Blacklist
