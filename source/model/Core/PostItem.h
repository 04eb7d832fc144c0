#pragma once
#include "Core/UserItem.h"

namespace Vantrel::Core {

// A piece of news.
struct PostItem : ItemOf<PostItem, ItemType::Post> {
    static constexpr int CurrentVersion = 1;
    RECORD_KIND(PostItem,
        (String, name, Needed),
        (String, source, Optional),
        (int32_t, version, Needed),
        (String, title, Needed),
        (int64_t, time, Needed),  // in milliseconds since 1970
        (String, author, Needed),
        (Shared<UserItem>, authorUser, Optional),
        (Array<Shared<Tag>>, tags, Needed),
        (Shared<Vrl>, thumbnail, Optional))

    String Subtitle() const override;  // the date and time, in the device's language and time zone
};

}  // namespace Vantrel::Core
