#include "AppData/ItemUtils.h"

#include "AppData/Blacklist.h"
#include "Core/PlaylistItem.h"
#include "Internationalization/TextKeys.h"
#include "text/Characters.h"

namespace Vantrel::AppData::ItemUtils {

using namespace Core;

String GetAuthorTitle(const IHasAuthor& item) {
    String author = item.Author();
    auto user = item.AuthorUser();
    return author.IsBlank() && user && !user->title.IsBlank() ? user->title : author;
}

std::optional<ParsedUser> TryParseUser(std::string_view text) {
    for (size_t mark = text.find('#', 1); mark != text.npos; mark = text.find('#', mark + 1)) {
        size_t next = mark + 1;
        if (text[mark - 1] == '\n' || next == text.size() || !Text::IsDigit(Text::Decode(text, next))) continue;
        size_t last = text.rfind('#');  // any "#" before a digit means that there is a handle; it follows the last "#"
        return ParsedUser{text.substr(0, last), text.substr(last + 1)};
    }
    return {};
}

static String ParseHandle(const String& text) {
    auto user = TryParseUser(I18n::TextValue(text));
    return user ? user->handle : String();
}

String GetHandle(const UserItem& user) { return user.handle.IsNullOrEmpty() ? ParseHandle(user.title) : user.handle; }

String GetHandle(const IHasAuthor& item) {
    if (auto user = dynamic_cast<const UserItem*>(&item)) return GetHandle(*user);
    auto user = item.AuthorUser();
    String handle = user ? GetHandle(*user) : String();
    return handle.IsNull() ? ParseHandle(item.Author()) : handle;
}

static bool IsBlocked(const String& handle) { return !handle.IsNull() && Blacklist::Has(handle); }
bool GetIsBlacklisted(const UserItem& user) { return IsBlocked(GetHandle(user)); }
bool GetIsBlacklisted(const IHasAuthor& item) {
    if (auto user = dynamic_cast<const UserItem*>(&item)) return GetIsBlacklisted(*user);
    auto user = item.AuthorUser();
    return user ? GetIsBlacklisted(*user) : IsBlocked(ParseHandle(item.Author()));
}

Shared<Vrl> GetComputedThumbnail(const IItem& item) {
    auto playlist = dynamic_cast<const PlaylistItem*>(&item);
    if (!playlist || !Vrl::IsNullOrEmpty(playlist->thumbnail)) return item.Thumbnail();
    return playlist->levels.IsEmpty() ? Shared<Vrl>() : playlist->levels[0]->Thumbnail();
}

}  // namespace Vantrel::AppData::ItemUtils
