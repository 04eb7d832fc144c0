// What documents point at: files, items on servers, and whole sources of items.
#pragma once
#include "Core/ItemType.h"
#include "Json/Enumeration.h"
#include "Json/Record.h"
#include "base/Lifetime.h"

namespace Vantrel::Core {

struct IItem;

// A file as its source names it: by the hash of its content, by an address (relative to the source when it begins with
// "/"), or both.
struct Vrl {
    RECORD(Vrl,
        (String, hash, Optional),
        (String, url, Optional))

    static bool IsNullOrEmpty(const Shared<Vrl>& vrl);
    static String GetHash(const Shared<Vrl>& vrl) { return vrl ? vrl->hash : String(); }
};

// The same with its whole address, ready to be fetched. No document holds one.
struct RL {
    RECORD(RL,
        (String, hash, Optional),
        (String, url, Optional))
};

// An item on a custom server.
struct Vil {
    RECORD(Vil,
        (String, address, Needed),
        (String, name, Needed))
};

ENUMERATION(ServerType, CustomServer, Collection);

// A source of items: a custom server by its address, or a local collection by its id.
struct VL {
    RECORD(VL,
        (ServerType, type, Needed),
        (String, data, Needed))
};

// An item and the source that it was taken from.
struct SavedItem {
    ITEMS_LEFT_OPEN(SavedItem)
    RECORD(SavedItem,
        (Shared<VL>, vl, Needed),
        (Shared<IItem>, item, Needed))
};

// The name of any item: every item's document can also be read as this record.
struct ItemName {
    RECORD(ItemName, (String, name, Needed))
};

}  // namespace Vantrel::Core
