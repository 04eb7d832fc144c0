// What a source answers about its items of one kind: the page of the kind, a list of items, and all about one item. The
// answers are read for a kind: Json::Deserialize<ServerItemList>(answer, ItemType::Level).
//
// A list has pages, counted from 0. A page count of -1 means that it has no end: each page then has the cursor with which to
// request the next one, and the last page has none.
#pragma once
#include "Core/Item.h"
#include "Core/Server/Paths.h"
#include "Core/Server/ServerForm.h"
#include "Core/Server/ServerItemLeaderboard.h"

namespace Vantrel::Core::Server {

// Some items under a title, of any kind.
struct ServerItemSection {
    static constexpr int ItemsLength = 5;  // of the sections that the program makes itself

    RECORD(ServerItemSection,
        (ItemType, itemType, Needed.OfItems()),
        (String, title, Needed),
        (String, icon, Optional),
        (String, description, Optional),
        (String, help, Optional),
        (Array<Shared<IItem>>, items, Needed),
        (Shared<ServerForm>, search, Optional),
        (String, searchValues, Optional))  // a search for more such items, written as in a URL
};

struct ServerItemInfo {
    RECORD(ServerItemInfo,
        (String, title, Optional),
        (Array<Shared<ServerForm>>, creates, Optional),   // ways to create an item
        (Array<Shared<ServerForm>>, searches, Optional),  // null when there is nothing to search
        (String, quickSearchValues, Optional),
        (Array<Shared<ServerItemSection>>, sections, Needed),
        (Shared<Vrl>, banner, Optional))

    static String GetUrl(ItemType kind) { return GetItemPath(kind, "/info"); }
    static String GetShareLink(ItemType kind, const String& address) { return Server::GetShareLink(address, GetUrl(kind)); }
};

struct ServerItemList {
    static constexpr int ItemsLength = 20;  // of the pages that the program makes itself

    ITEMS_LEFT_OPEN(ServerItemList)
    RECORD(ServerItemList,
        (String, title, Optional),
        (int32_t, pageCount, Needed),
        (String, cursor, Optional),
        (Array<Shared<IItem>>, items, Needed),
        (Array<Shared<ServerForm>>, searches, Optional),
        (String, quickSearchValues, Optional))

    static String GetUrl(ItemType kind) { return GetItemPath(kind, "/list"); }
    static String GetShareLink(ItemType kind, const String& address) { return Server::GetShareLink(address, GetUrl(kind)); }
};

struct ServerItemDetails {
    ITEMS_LEFT_OPEN(ServerItemDetails)
    RECORD(ServerItemDetails,
        (Shared<IItem>, item, Needed),
        (String, description, Optional),
        (Array<Shared<ServerForm>>, actions, Needed),  // what players can do with the item
        (bool, hasCommunity, Needed),
        (Array<Shared<ServerItemLeaderboard>>, leaderboards, Needed),
        (Array<Shared<ServerItemSection>>, sections, Needed))

    static String GetUrl(ItemType kind, const String& name) { return GetItemPath(kind, "/{0}", {name}); }
    static String GetShareLink(ItemType kind, const String& address, const String& name) {
        return Server::GetShareLink(address, GetUrl(kind, name));
    }
    static String GetDeepLink(ItemType kind, const String& address, const String& name) {
        return Server::GetDeepLink(address, GetUrl(kind, name));
    }
};

}  // namespace Vantrel::Core::Server
