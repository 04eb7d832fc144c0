// The leaderboards that a server keeps for an item: each has records, and each record the replays behind it.
#pragma once
#include "Core/Item.h"
#include "Core/ReplayItem.h"
#include "Core/Server/Paths.h"
#include "Core/UserItem.h"

namespace Vantrel::Core::Server {

struct ServerItemLeaderboard {
    RECORD(ServerItemLeaderboard,
        (String, name, Needed),
        (String, title, Needed),
        (String, description, Optional))
};

// Rank and value are words of the server's choice.
struct ServerItemLeaderboardRecord : IHasAuthor {
    RECORD(ServerItemLeaderboardRecord,
        (String, name, Needed),
        (String, rank, Needed),
        (String, player, Needed),
        (Shared<UserItem>, playerUser, Optional),
        (String, value, Needed))

    String Author() const override { return player; }
    Shared<UserItem> AuthorUser() const override { return playerUser; }
};

struct ServerItemLeaderboardDetails {
    RECORD(ServerItemLeaderboardDetails, (Array<Shared<ServerItemLeaderboardRecord>>, topRecords, Needed))
    static String GetUrl(ItemType kind, const String& item, const String& leaderboard) {
        return GetItemPath(kind, "/{0}/leaderboards/{1}", {item, leaderboard});
    }
};

// One page; lists without an end have a negative page count (ServerItems.h).
struct ServerItemLeaderboardRecordList {
    RECORD(ServerItemLeaderboardRecordList,
        (int32_t, pageCount, Needed),
        (String, cursor, Optional),
        (Array<Shared<ServerItemLeaderboardRecord>>, records, Needed))
    static String GetUrl(ItemType kind, const String& item, const String& leaderboard) {
        return GetItemPath(kind, "/{0}/leaderboards/{1}/records/list", {item, leaderboard});
    }
};

struct ServerItemLeaderboardRecordDetails {
    RECORD(ServerItemLeaderboardRecordDetails, (Array<Shared<ReplayItem>>, replays, Needed))
    static String GetUrl(ItemType kind, const String& item, const String& leaderboard, const String& record) {
        return GetItemPath(kind, "/{0}/leaderboards/{1}/records/{2}", {item, leaderboard, record});
    }
};

}  // namespace Vantrel::Core::Server
