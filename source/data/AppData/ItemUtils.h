// What cards, lists and screens need to know about any item: its author, whether that user is blocked, and its thumbnail.
#pragma once
#include <optional>

#include "Core/Item.h"
#include "Core/UserItem.h"

namespace Vantrel::AppData::ItemUtils {

// The item's own text for its author, or the title of the author's user if that text is blank.
String GetAuthorTitle(const Core::IHasAuthor& item);

// A user as servers often write one: Alice#1234.
struct ParsedUser {
    String name, handle;
};
std::optional<ParsedUser> TryParseUser(std::string_view text);

// The handle by which the account service knows the user, or the item's author; null if it is unknown.
String GetHandle(const Core::UserItem& user);
String GetHandle(const Core::IHasAuthor& item);

// Whether the player has blocked the user, or the item's author.
bool GetIsBlacklisted(const Core::UserItem& user);
bool GetIsBlacklisted(const Core::IHasAuthor& item);

// The item's thumbnail; for a playlist without one, that of its first level.
Shared<Core::Vrl> GetComputedThumbnail(const Core::IItem& item);

}  // namespace Vantrel::AppData::ItemUtils
