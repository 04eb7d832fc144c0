// Creating items on a server, and acting on them. The player's answers are sent first. The server responds with a key and
// the hashes of the files that it wants; if there are any, they are uploaded with that key. What the response to the upload
// asks for comes on top of what the first one asked for.
#pragma once
#include "Core/Server/Paths.h"
#include "Json/Record.h"

namespace Vantrel::Core::Server {

struct ServerCreateItem {
    struct Request {
        RECORD(Request, (String, values, Needed))  // ServerFormData::SerializedValues
    };
    struct Response {
        RECORD(Response,
            (String, key, Needed),
            (Array<String>, hashes, Needed),
            (bool, shouldUpdateInfo, Optional),
            (String, shouldNavigateToItem, Optional))  // to the item of this name
    };
    static String GetUrl(ItemType kind) { return GetItemPath(kind, "/create"); }
};

struct ServerUploadItem {
    struct Response {
        RECORD(Response,
            (bool, shouldUpdateInfo, Optional),
            (String, shouldNavigateToItem, Optional))
    };
    static String GetUrl(ItemType kind) { return GetItemPath(kind, "/upload"); }
};

struct ServerSubmitItemAction {
    using Request = ServerCreateItem::Request;
    struct Response {
        RECORD(Response,
            (String, key, Needed),
            (Array<String>, hashes, Needed),
            (bool, shouldUpdateItem, Optional),
            (bool, shouldRemoveItem, Optional),  // takes precedence over an update
            (String, shouldNavigateToItem, Optional))
    };
    static String GetUrl(ItemType kind, const String& name) { return GetItemPath(kind, "/{0}/submit", {name}); }
};

struct ServerUploadItemAction {
    struct Response {
        RECORD(Response,
            (bool, shouldUpdateItem, Optional),
            (bool, shouldRemoveItem, Optional),
            (String, shouldNavigateToItem, Optional))
    };
    static String GetUrl(ItemType kind, const String& name) { return GetItemPath(kind, "/{0}/upload", {name}); }
};

}  // namespace Vantrel::Core::Server
