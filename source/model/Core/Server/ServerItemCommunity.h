// What players write about an item, and what they can do there. These actions work like those on the item itself
// (ServerItemActions.h); the response says what to reload.
#pragma once
#include "Core/Item.h"
#include "Core/Server/Paths.h"
#include "Core/Server/ServerForm.h"
#include "Core/Server/ServerItemActions.h"
#include "Core/UserItem.h"

namespace Vantrel::Core::Server {

struct ServerItemCommunityComment : IHasAuthor {
    RECORD(ServerItemCommunityComment,
        (String, name, Needed),
        (String, author, Needed),
        (Shared<UserItem>, authorUser, Optional),
        (int64_t, time, Needed),  // in milliseconds since 1970
        (String, content, Needed),
        (Array<Shared<ServerForm>>, actions, Needed))

    String Author() const override { return author; }
    Shared<UserItem> AuthorUser() const override { return authorUser; }
};

struct ServerItemCommunityInfo {
    RECORD(ServerItemCommunityInfo,
        (Array<Shared<ServerForm>>, actions, Needed),
        (Array<Shared<ServerItemCommunityComment>>, topComments, Needed))
    static String GetUrl(ItemType kind, const String& item) { return GetItemPath(kind, "/{0}/community/info", {item}); }
};

// One page; lists without an end have a negative page count (ServerItems.h).
struct ServerItemCommunityCommentList {
    RECORD(ServerItemCommunityCommentList,
        (int32_t, pageCount, Needed),
        (String, cursor, Optional),
        (Array<Shared<ServerItemCommunityComment>>, comments, Needed))
    static String GetUrl(ItemType kind, const String& item) {
        return GetItemPath(kind, "/{0}/community/comments/list", {item});
    }
};

struct ServerSubmitItemCommunityAction {
    using Request = ServerCreateItem::Request;
    struct Response {
        RECORD(Response,
            (String, key, Needed),
            (Array<String>, hashes, Needed),
            (bool, shouldUpdateCommunity, Optional),
            (bool, shouldUpdateComments, Optional),
            (int32_t, shouldNavigateCommentsToPage, Optional, -1))  // negative for none
    };
    static String GetUrl(ItemType kind, const String& item) { return GetItemPath(kind, "/{0}/community/submit", {item}); }
    static String GetUrl(ItemType kind, const String& item, const String& comment) {
        return GetItemPath(kind, "/{0}/community/comments/{1}/submit", {item, comment});
    }
};

struct ServerUploadItemCommunityAction {
    struct Response {
        RECORD(Response,
            (bool, shouldUpdateCommunity, Optional),
            (bool, shouldUpdateComments, Optional),
            (int32_t, shouldNavigateCommentsToPage, Optional, -1))
    };
    static String GetUrl(ItemType kind, const String& item) { return GetItemPath(kind, "/{0}/community/upload", {item}); }
    static String GetUrl(ItemType kind, const String& item, const String& comment) {
        return GetItemPath(kind, "/{0}/community/comments/{1}/upload", {item, comment});
    }
};

}  // namespace Vantrel::Core::Server
