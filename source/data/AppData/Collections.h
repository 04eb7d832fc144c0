// The user's collections, in the user's order. The items of each are in a file of its own (CollectionDataStore).
#pragma once
#include "Json/Record.h"
#include "Reactivity/Dep.h"

namespace Vantrel::AppData {

struct Collection {
    RECORD(Collection,
        (String, id, Needed),
        (String, name, Needed),  // may be a text key, such as "#FAVORITE"
        (String, description, Optional),
        (String, bannerHash, Optional))
};

namespace Collections {

// Holds a replay that is only being watched. It is never in the list, and empty at every start.
constexpr const char* TempCollectionId = "Temp";

void Initialize();
Dep<Array<Shared<Collection>>> Value();  // a new array after each change

void Add(Shared<Collection> collection);
// `index` is a position in the array; one outside it throws.
void Replace(int index, Shared<Collection> collection);
// Removes only the entry in the list. To delete the items as well, call CollectionDataStore::Delete.
void RemoveAt(int index);
// Swaps the collection with the one `direction` places further on; does nothing if there is none.
void Move(int index, int direction);
// Changes are saved automatically. Finish ends when all of them are on the disk, and fails if they cannot be written.
Task<> Finish();

// Returns the id of the collection with this id, else of the first with this name, else of a new one with this name.
String FindOrCreate(const String& id, const String& name);
String GetFavoriteCollection();
String GetReplayCollection();

}  // namespace Collections

}  // namespace Vantrel::AppData
