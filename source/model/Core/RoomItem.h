#pragma once
#include "Core/UserItem.h"

namespace Vantrel::Core {

// A room in which players meet.
struct RoomItem : ItemOf<RoomItem, ItemType::Room> {
    RECORD_KIND(RoomItem,
        (String, name, Needed),
        (String, title, Needed),
        (String, subtitle, Needed),
        (String, master, Needed),
        (Shared<UserItem>, masterUser, Optional),
        (Array<Shared<Tag>>, tags, Needed),
        (Shared<Vrl>, cover, Optional),
        (Shared<Vrl>, bgm, Optional),
        (Shared<Vrl>, preview, Optional))

    String Author() const override { return master; }
    Shared<UserItem> AuthorUser() const override { return masterUser; }
    Shared<Vrl> Thumbnail() const override { return cover; }
    Hashes GetHashes() const override { return {Vrl::GetHash(cover), Vrl::GetHash(bgm), Vrl::GetHash(preview)}; }
};

}  // namespace Vantrel::Core
