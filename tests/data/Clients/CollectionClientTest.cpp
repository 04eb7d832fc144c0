#include "Clients/Collection/CollectionClient.h"

#include <gtest/gtest.h>

#include "support/Errors.h"
#include "support/Frames.h"
#include "support/SampleItems.h"
#include "support/ScriptedPopups.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Clients;
using Core::ItemType;

namespace {

class CollectionClientTest : public testing::Test {
protected:
    TestFolder folder;
    Handle<CollectionClient> client = New<CollectionClient>("c", "  ", "Words", "banner");

    static std::string Names(const Array<Shared<Core::IItem>>& items) {
        std::string names;
        for (auto& item : items) names += item->Name().ToStd() + " ";
        return names;
    }
};

}  // namespace

TEST_F(CollectionClientTest, ItShowsWhatTheCollectionHolds) {
    auto info = Await(client->GetServerInfo({}));
    EXPECT_EQ(info->title, "c") << "for want of a better one";
    EXPECT_EQ(info->description, "Words");
    EXPECT_EQ(info->banner->hash, "banner");
    EXPECT_EQ(info->buttons.Size(), 0);
    for (auto kind : {ItemType::Replay, ItemType::Post, ItemType::Engine}) {
        Storage::CollectionDataStore("c").Save(SampleItem(kind, "a"), nullptr);
    }
    std::string buttons = Json::Serialize(Await(client->GetServerInfo({}))->buttons);
    EXPECT_EQ(buttons, R"([{"type":"post","badgeCount":0},{"type":"replay","badgeCount":0},{"type":"engine","badgeCount":0}])");
}

TEST_F(CollectionClientTest, ListsHavePagesAndSectionsFewItems) {
    for (int i = 45; i > 0; --i) client->store.Save(SampleItem(ItemType::Skin, std::to_string(i)), "About");
    struct {
        int page;
        const char* names;
    } cases[] = {{2, "41 42 43 44 45 "}, {3, ""}, {INT32_MAX, ""}};
    for (auto& [page, names] : cases) {
        auto list = Await(client->GetList(ItemType::Skin, {}, {page}, {}));
        EXPECT_EQ(Names(list->items), names);
        EXPECT_EQ(list->pageCount, 3);
    }
    EXPECT_TRUE(client->GetList(ItemType::Skin, {}, {1}, {}).IsDone()) << "a list may have hundreds of them to load again";
    EXPECT_EQ(Names(Await(client->GetList(ItemType::Skin, {}, {-5}, {}))->items).substr(0, 6), "1 2 3 ");
    EXPECT_EQ(Names(Await(client->GetList(ItemType::Skin, {{"keywords", "45 about"}}, {}, {}))->items), "45 ");

    auto sections = Await(client->GetInfo(ItemType::Skin, nullptr, {}))->sections;
    EXPECT_EQ(sections[0]->items.Size(), 5);
    EXPECT_EQ(Names(sections[1]->items), "1 2 3 4 5 ");
}

TEST_F(CollectionClientTest, AListStaysThatOfItsAuthorWhileItemsMoveAndGo) {
    for (const char* name : {"Cid", "Bea", "Ann"}) {
        auto skin = *SampleItem(ItemType::Skin, name).As<Core::SkinItem>();
        skin.author = name;
        client->store.Save(Shared<Core::IItem>(skin), nullptr);
    }
    auto find = [&] { return Names(Await(client->GetList(ItemType::Skin, {{"author", "1"}}, {}, {}))->items); };
    EXPECT_EQ(find(), "Bea ");
    client->store.Move(*SampleItem(ItemType::Skin, "Bea"), -1);
    EXPECT_EQ(find(), "Bea ");
    client->store.Remove(*SampleItem(ItemType::Skin, "Bea"));
    EXPECT_EQ(find(), "");
}

TEST_F(CollectionClientTest, AnItemMovesWithinTheListThatIsSeen) {
    for (const char* name : {"dx", "cy", "bx", "ay"}) client->store.Save(SampleItem(ItemType::Skin, name), name);
    auto move = [&](const char* name, Queries queries, int direction) {
        client->Move(*SampleItem(ItemType::Skin, name), queries, direction);
        return Names(Await(client->GetList(ItemType::Skin, {}, {}, {}))->items);
    };
    EXPECT_EQ(move("dx", {{"keywords", "x"}}, -1), "ay dx bx cy ");
    EXPECT_EQ(move("dx", {{"keywords", "x"}}, -1), "ay dx bx cy ") << "the first one";
    EXPECT_EQ(move("ay", {{"keywords", "y"}, {"random", "1"}}, 1), "dx bx cy ay ");
    EXPECT_EQ(move("ay", {}, 1), "dx bx cy ay ") << "the last one";
    EXPECT_EQ(move("ay", {}, -1), "dx bx ay cy ");
}

TEST_F(CollectionClientTest, DetailsAreThoseOfTheKeptItem) {
    auto kept = SampleItem(ItemType::Skin, "a"), other = SampleItem(ItemType::Skin, "A");
    client->store.Save(kept, "About");
    auto details = Await(client->GetDetails({ItemType::Skin, "a", "Title"}, {}));
    EXPECT_EQ(details->item, kept);
    EXPECT_EQ(details->description, "About");
    EXPECT_EQ(Await(client->GetDetails(other, {}))->item, other) << "not kept, but known to the caller";

    auto popups = New<ScriptedPopups>();
    auto ask = [&] { Await(client->GetDetails({ItemType::Skin, "A", "#SKIN"}, {.router = popups})); };
    EXPECT_EQ(ErrorOf(ask), "Item not found: T=Vantrel.Core.Skin.SkinItem name=A");
    EXPECT_EQ(popups->messages[0].Value(),
        "Failed to load skin details of \"Skin\".\n\nYour collection may be corrupted.");
    EXPECT_THROW((void)client->GetCommunityInfo(kept, {}), NotSupported);
}
