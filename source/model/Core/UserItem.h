#pragma once
#include "Core/Item.h"

namespace Vantrel::Core {

// A user, and the author of any other item.
struct UserItem : ItemOf<UserItem, ItemType::User> {
    RECORD_KIND(UserItem,
        (String, name, Needed),
        (String, source, Optional),
        (String, title, Needed),
        (String, handle, Optional),
        (Array<Shared<Tag>>, tags, Needed))

    String Subtitle() const override { return ""; }
    String Author() const override { return ""; }
    bool CanUpdate() const override { return false; }
    Hashes GetHashes() const override { return {}; }
};

}  // namespace Vantrel::Core
