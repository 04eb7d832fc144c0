#include "AppData/Collections.h"

#include "AppData/UserList.h"
#include "Settings/Settings.h"
#include "Storage/CollectionDataStore.h"
#include "crypto/Crypto.h"
#include "files/DataFolder.h"

namespace Vantrel::AppData {

RECORDS(Collection)

namespace Collections {

[[clang::no_destroy]] static std::unique_ptr<UserList<Collection>> list;

void Initialize() {
    using Store = UserList<Collection>::Store;
    list = std::make_unique<UserList<Collection>>(
        std::make_unique<Store>(Files::DataFolder::Path("AppData", "Collections"), Storage::Unreadable::SetAside));
    Storage::CollectionDataStore(TempCollectionId).Delete();
}
Dep<Array<Shared<Collection>>> Value() { return list->Value(); }

void Add(Shared<Collection> collection) { list->Add(std::move(collection)); }
void Replace(int index, Shared<Collection> collection) { list->Replace(index, std::move(collection)); }
void RemoveAt(int index) { list->RemoveAt(index); }
void Move(int index, int direction) { list->Move(index, direction); }
Task<> Finish() { return list->Finish(); }

String FindOrCreate(const String& id, const String& name) {
    const auto collections = Value().Get();
    for (auto member : {&Collection::id, &Collection::name}) {
        auto& wanted = member == &Collection::id ? id : name;
        for (auto& collection : collections) {
            if ((*collection).*member == wanted) return collection->id;
        }
    }
    String created = Crypto::NewGuid();
    Add(Collection{.id = created, .name = name});
    return created;
}
String GetFavoriteCollection() { return FindOrCreate(Settings::Gameplay::FavoriteCollection.Get(), "#FAVORITE"); }
String GetReplayCollection() { return FindOrCreate(Settings::Gameplay::ReplayCollection.Get(), "#REPLAY"); }

}  // namespace Collections

}  // namespace Vantrel::AppData
