#include "AppData/ItemUtils.h"

#include <gtest/gtest.h>

#include "AppData/Blacklist.h"
#include "Core/LevelItem.h"
#include "Core/PlaylistItem.h"
#include "support/TestFolder.h"

namespace Vantrel::AppData {
namespace {

using namespace Core;

TEST(ItemUtils, FindsTheHandleThatAUserIsBlockedBy) {
    std::tuple<const char*, const char*, const char*> cases[] = {
        {"Alice#1234", "Alice", "1234"}, {"Alice#12b", "Alice", "12b"}, {"a#1#x", "a#1", "x"}, {"a#\u0663", "a", "\u0663"},
        {"#1234", nullptr, nullptr}, {"Alice", nullptr, nullptr}, {"\n#1", nullptr, nullptr}, {"a#", nullptr, nullptr},
    };
    for (auto& [text, name, handle] : cases) {
        auto user = ItemUtils::TryParseUser(text);
        EXPECT_EQ(user ? user->name : String(), String(name)) << text;
        EXPECT_EQ(user ? user->handle : String(), String(handle)) << text;
    }

    TestFolder folder;
    Blacklist::Initialize();
    Blacklist::Add("1234");
    UserItem user;
    user.title = "##:Bob#1234";
    EXPECT_TRUE(ItemUtils::GetIsBlacklisted(user));
    user.handle = "7";
    EXPECT_FALSE(ItemUtils::GetIsBlacklisted(user));
    LevelItem level;
    level.author = "Bob#1234";
    EXPECT_TRUE(ItemUtils::GetIsBlacklisted(level));
    level.authorUser = user;
    EXPECT_FALSE(ItemUtils::GetIsBlacklisted(level));
    user.title = "Bob";
    user.handle = nullptr;
    level.authorUser = user;
    EXPECT_EQ(ItemUtils::GetHandle(level), "1234");
    EXPECT_FALSE(ItemUtils::GetIsBlacklisted(level)) << "the author's text counts only without a user";
    Lifetime::EndApp();
}

TEST(ItemUtils, ShowsAnAuthorAndAPictureWhereThereIsOne) {
    LevelItem level;
    UserItem bob;
    bob.title = "Bob";
    level.author = " \u3000";
    EXPECT_EQ(ItemUtils::GetAuthorTitle(level), level.author);
    level.authorUser = bob;
    EXPECT_EQ(ItemUtils::GetAuthorTitle(level), "Bob");
    level.author = "Ann";
    EXPECT_EQ(ItemUtils::GetAuthorTitle(level), "Ann");

    Shared<Vrl> cover = Vrl{"c"}, own = Vrl{"o"};
    level.cover = cover;
    PlaylistItem playlist;
    playlist.levels = {level};
    playlist.thumbnail = Vrl{"", ""};
    EXPECT_EQ(ItemUtils::GetComputedThumbnail(playlist), cover);
    playlist.thumbnail = own;
    EXPECT_EQ(ItemUtils::GetComputedThumbnail(playlist), own);
    playlist.thumbnail = nullptr;
    playlist.levels = Array<Shared<LevelItem>>({});
    EXPECT_TRUE(ItemUtils::GetComputedThumbnail(playlist).IsNull());
}

}  // namespace
}  // namespace Vantrel::AppData
