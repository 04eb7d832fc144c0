// The user's collections of items, in the user's order. What one holds is in a file of its own (CollectionDataStore).
#pragma once
#include "Json/Record.h"
#include "Reactivity/Dep.h"

namespace Vantrel::AppData {

struct Collection {
    RECORD(Collection,
        (String, id, Needed),
        (String, name, Needed),  // may be the key of a text
        (String, description, Optional),
        (String, bannerHash, Optional))
};

namespace Collections {

// Holds a replay that is only being watched. It is never in the list, and empty at every start.
constexpr const char* TempCollectionId = "Temp";

void Initialize();
Dep<Array<Shared<Collection>>> Value();  // a new array after each change

void Add(Shared<Collection> collection);
// Positions are those of the array; one outside it is an error.
void Replace(int index, Shared<Collection> collection);
// Whoever removes a collection for good also deletes what it holds.
void RemoveAt(int index);
// Swaps it with the one so many places further; does nothing when there is none.
void Move(int index, int direction);
// Each change is saved by itself. This ends when all of them lie on the disk, and fails when they cannot.
Task<> Finish();

// The id of the collection to use: the one with this id, else the first of this name, else a new one.
String FindOrCreate(const String& id, const String& name);
String GetFavoriteCollection();
String GetReplayCollection();

}  // namespace Collections

}  // namespace Vantrel::AppData
