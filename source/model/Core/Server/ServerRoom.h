// Opening a room on a server, and joining one. The room itself uses another connection, whose address is in the response.
#pragma once
#include "Core/Server/Paths.h"
#include "Json/Record.h"

namespace Vantrel::Core::Server {

ENUMERATION(RoomType, Round);  // rounds that all play together

struct ServerCreateRoom {
    struct Request {
        RECORD(Request)
    };
    struct Response {
        RECORD(Response,
            (String, name, Needed),
            (String, key, Needed))  // with which its creator joins it
    };
    static String GetUrl() { return GetItemPath(ItemType::Room, "/create"); }
};

// The request is what the account service has signed for this room.
struct ServerJoinRoom {
    struct Response {
        RECORD(Response,
            (String, url, Needed),
            (RoomType, type, Needed),
            (String, session, Needed))
    };
    static String GetUrl(const String& name) { return GetItemPath(ItemType::Room, "/{0}", {name}); }
};

}  // namespace Vantrel::Core::Server
