// What cards, lists and screens show of any item.
#pragma once
#include <optional>

#include "Core/Item.h"
#include "Core/UserItem.h"

namespace Vantrel::AppData::ItemUtils {

// The author's words, or the title of the author's user when there are none.
String GetAuthorTitle(const Core::IHasAuthor& item);

// A user as servers often write one: Alice#1234.
struct ParsedUser {
    String name, handle;
};
std::optional<ParsedUser> TryParseUser(std::string_view text);

// By which the account service knows a user, or the author of an item; null when nothing tells.
String GetHandle(const Core::UserItem& user);
String GetHandle(const Core::IHasAuthor& item);

// Whether the player has blocked the user, or the item's author.
bool GetIsBlacklisted(const Core::UserItem& user);
bool GetIsBlacklisted(const Core::IHasAuthor& item);

// A playlist without a picture shows that of its first level.
Shared<Core::Vrl> GetComputedThumbnail(const Core::IItem& item);

}  // namespace Vantrel::AppData::ItemUtils
