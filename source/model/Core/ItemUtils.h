// What cards, lists and screens show of any item.
#pragma once
#include <optional>

#include "Core/Item.h"
#include "Core/UserItem.h"

namespace Vantrel::AppData::Blacklist {
bool Has(const String& handle);  // on a higher floor
}

namespace Vantrel::Core::ItemUtils {

// The author's words, or the title of the author's user when there are none.
String GetAuthorTitle(const IHasAuthor& item);

// A user as servers often write one: Alice#1234.
struct ParsedUser {
    String name, handle;
};
std::optional<ParsedUser> TryParseUser(std::string_view text);

// Whether the player has blocked the user, or the item's author.
bool GetIsBlacklisted(const UserItem& user);
bool GetIsBlacklisted(const IHasAuthor& item);

// A playlist without a picture shows that of its first level.
Shared<Vrl> GetComputedThumbnail(const IItem& item);

}  // namespace Vantrel::Core::ItemUtils
