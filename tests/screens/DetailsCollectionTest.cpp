// How an item comes into a collection, is kept up to date there, and leaves it.
#include "AppData/Collections.h"
#include "Clients/Collection/CollectionClient.h"
#include "Core/Items.h"
#include "Resources/Repository.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "loop/Window.h"
#include "screens/DetailsFixture.h"
#include "support/SampleItems.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

using DetailsCollectionTest = DetailsFixture;

}  // namespace

TEST_F(DetailsCollectionTest, ALevelIsSavedUpdatedAndDeleted) {
    for (const char* tip : {"ServerLevelDetails", "CustomServerHelp"}) Settings::SettingsSystem::RemoveTip(tip);
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    AppData::Collections::Add(AppData::Collection{.id = "other", .name = "Other"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    OpenItem(router->Activate(), source, {ItemType::Level, "test-level", ""});
    device.WaitAndTap("Save");
    device.WaitFor("Save Level");
    device.WaitAndTap("Favorite Collection");
    device.WaitAndTap("Select");
    device.WaitAndTap("Other");
    device.WaitAndTap("Next");
    device.WaitFor("Level Saved");
    device.WaitFor("Watch");  // the level's page again
    auto level = [](const char* collection) -> Shared<Core::CollectionItem> {
        auto kept = Storage::CollectionDataStore(collection).GetData().levels;
        return kept.IsEmpty() ? nullptr : kept[0];
    };
    ASSERT_TRUE(level("other") && !level("mine"));
    EXPECT_EQ(level("other")->description, "A description");
    for (const char* file : {"test-level/cover", "test-level-engine/playData", "test-level-engine-skin/texture"}) {
        EXPECT_TRUE(AppData::Repository::Has(Testing::HashOf(file))) << file;
    }
    for (const char* button : {"Update", "Delete"}) EXPECT_FALSE(device.Shows(button)) << "that is the server's";
    OpenItem(router, New<Clients::CollectionClient>("other"), level("other")->item.As<Core::LevelItem>()->engine);
    device.WaitFor("Title of test-level-engine");
    device.Advance(1);
    for (const char* button : {"Update", "Delete"}) EXPECT_FALSE(device.Shows(button)) << "that is only within the level";

    auto page = Testing::Content::Sample().documents["vantrel/levels/test-level"];
    page["item"]["title"] = "Its new title";
    page["item"]["source"] = "https://moved.example";  // where this server is from now on
    page["description"] = "Even better";
    server.Serve("/vantrel/levels/test-level", {200, page.dump()});
    router->RemoveAll();
    OpenItem(router, New<Clients::CollectionClient>("other"), {ItemType::Level, "test-level", ""});
    device.WaitFor("A description");
    device.WaitAndTap("Update");
    device.WaitFor("Level Updated");
    device.WaitFor("Even better");
    device.WaitFor("Its new title");
    device.WaitAndTap("Share");
    device.WaitFor("Level Link Copied");
    EXPECT_EQ(Loop::GetClipboard(), "https://moved.example/levels/test-level");

    const char* question = "Are you sure to delete \"Its new title\"?";
    device.WaitAndTap("Delete");
    device.WaitFor(question);
    device.WaitAndTap("Cancel");
    device.WaitAndTap("Delete");
    EXPECT_TRUE(level("other"));
    device.WaitFor(question);
    device.WaitAndTap("Confirm");
    device.WaitUntil([&] { return router->Routes().Get().IsEmpty(); });
    EXPECT_FALSE(level("other"));
}

TEST_F(DetailsCollectionTest, WhatWasMadeHereHasNoServerToShareItFromOrToAsk) {
    Storage::CollectionDataStore("mine").Save(SampleItem(ItemType::Skin, "own"), nullptr);
    OpenItem(router->Activate(), New<Clients::CollectionClient>("mine"), {ItemType::Skin, "own", ""});
    device.WaitFor("Delete");
    for (const char* button : {"Update", "Share"}) EXPECT_FALSE(device.Shows(button)) << button;
}
