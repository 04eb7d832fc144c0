#include <gtest/gtest.h>

#include "AppData/AppDataSystem.h"
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Clients/Collection/CollectionClient.h"
#include "Resources/RepositoryWhitelist.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "Theme/ContentSystem.h"
#include "files/Files.h"
#include "files/Stream.h"
#include "support/Frames.h"
#include "support/FullDisk.h"
#include "support/MakersHosts.h"
#include "support/SampleItems.h"

using namespace Vantrel;
using namespace Vantrel::AppData;
using Core::ItemType;
using Storage::CollectionDataStore;

namespace {

class CollectionsTest : public testing::Test {
protected:
    MakersHosts hosts;
    CollectionsTest() { Start(); }
    void Start() {
        AppDataSystem::Initialize();
        Content::ContentSystem::Initialize();
        Settings::SettingsSystem::Initialize();
    }
    static std::string Names(const char* id, ItemType type) {
        std::string names;
        auto data = CollectionDataStore(id).GetData();
        for (auto& entry : data.GetItems(type))
            names += entry->item->Name().ToStd() + ":" + std::string(entry->description.ViewOrEmpty()) + " ";
        return names;
    }
};

}  // namespace

TEST_F(CollectionsTest, FavouritesFindTheirCollectionOrMakeOne) {
    EXPECT_FALSE(Files::Exists(hosts.folder / "AppData/Collections"));
    String made = Collections::GetFavoriteCollection();
    EXPECT_EQ(Collections::GetFavoriteCollection(), made);
    EXPECT_EQ(Collections::Value().Get()[0]->name, "#FAVORITE");
    Collections::Add(Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    EXPECT_EQ(Collections::GetFavoriteCollection(), "mine");
    EXPECT_EQ(Collections::FindOrCreate(nullptr, "#FAVORITE"), made);
    Start();
    EXPECT_EQ(Collections::Value().Get().Size(), 2);
    EXPECT_EQ(Collections::GetFavoriteCollection(), "mine");
}

TEST_F(CollectionsTest, ItemsKeepTheirOrderAndStandOnlyOnce) {
    CollectionDataStore store("c"), other("c");
    for (const char* name : {"a", "b", "c"}) store.Save(SampleItem(ItemType::Level, name), name);
    EXPECT_EQ(Names("c", ItemType::Level), "c:c b:b a:a ");
    auto b = SampleItem(ItemType::Level, "b"), d = SampleItem(ItemType::Level, "d");
    other.Update(b, "new");
    other.Move(*b, 1);
    other.Move(*b, 1);
    other.Remove(*d);
    EXPECT_EQ(Names("c", ItemType::Level), "c:c a:a b:new ");
    store.Save(b, nullptr);
    store.Update(d, "d");
    EXPECT_EQ(Names("c", ItemType::Level), "d:d b: c:c a:a ");
    store.Remove(*SampleItem(ItemType::Level, "c"));
    store.Save(SampleItem(ItemType::Skin, "b"), "skin");
    store.SetShouldUpdate(true);
    EXPECT_EQ(Names("c", ItemType::Level), "d:d b: a:a ");
    EXPECT_TRUE(other.GetData().shouldUpdate);
    CollectionDataStore(Collections::TempCollectionId).Save(d, "watched");
    Start();
    EXPECT_EQ(Names("Temp", ItemType::Level), "");
    EXPECT_EQ(Names("c", ItemType::Skin), "b:skin ");
}

TEST_F(CollectionsTest, NothingIsKeptUnderAnEndlessName) {
    std::string endless(1'000'000, 'x');
    CustomServers::Add(CustomServer{.address = "a", .name = "A"});
    CustomServers::UpdateTitleAndDescription("a", endless, endless);
    Collections::Add(Collection{.id = "c", .name = endless});
    for (const char* file : {"AppData/CustomServers", "AppData/Collections"}) {
        EXPECT_LT(Files::ReadLatest(hosts.folder / file)->size(), 300'000u) << "every start reads it";
    }
    CollectionDataStore store("c");
    EXPECT_THROW(store.Save(SampleItem(ItemType::Level, endless), nullptr), Error) << "no package could hold it";
    EXPECT_THROW(store.Update(SampleItem(ItemType::Level, endless), nullptr), Error);
}

TEST_F(CollectionsTest, AllStoresOfACollectionShareItAndItsFileFollows) {
    std::string path = hosts.folder / "Collections/c";
    auto item = SampleItem(ItemType::Post, "a");
    CollectionDataStore store("c");
    {
        auto batch = store.Batch();
        for (int i = 0; i < 50; ++i) CollectionDataStore("c").Save(SampleItem(ItemType::Post, std::to_string(i)), nullptr);
        EXPECT_EQ(store.GetData().posts.Size(), 50);
        Files::FinishWrites();
        EXPECT_FALSE(Files::Exists(path)) << "one write for all of them";
    }
    Await(store.Finish());
    const std::string written = Files::Read(path);
    EXPECT_EQ(written, Json::Serialize(store.GetData()));

    store.Delete();
    EXPECT_EQ(Await(store.Load()).posts.Size(), 0);
    Await(store.Finish());
    EXPECT_FALSE(Files::Exists(path));
    Files::Write(path, written);
    EXPECT_EQ(store.GetData().posts.Size(), 50) << "others may put a file in place";

    // Files are first written to the Temp folder. Without it, nothing can be saved.
    Files::DeleteFolder(hosts.folder / "Temp");
    Files::CreateFile(hosts.folder / "Temp");
    store.Save(item, "new");
    EXPECT_THROW(Await(store.Finish()), Error);
    EXPECT_EQ(store.GetData().posts.Size(), 51);
    EXPECT_EQ(Files::Read(path), written);
    Files::Delete(hosts.folder / "Temp");
    store.SetShouldUpdate(true);
    Await(store.Finish());
    EXPECT_EQ(Files::Read(path), Json::Serialize(store.GetData()));
}

TEST_F(CollectionsTest, ACleanUpSparesWhatCollectionsHold) {
    EXPECT_TRUE(Await(RepositoryWhitelist::GetWhitelist()).empty());
    auto playlist = SampleItem(ItemType::Playlist, "p");
    Collections::Add(Collection{.id = "c", .name = "C", .bannerHash = "banner"});
    CollectionDataStore("c").Save(playlist, nullptr);
    CollectionDataStore(Collections::TempCollectionId).Save(SampleItem(ItemType::Replay, "r"), nullptr);
    auto whitelist = Await(RepositoryWhitelist::GetWhitelist());
    EXPECT_TRUE(whitelist.contains("banner"));
    String deepest = playlist.As<Core::PlaylistItem>()->levels[0]->engine->skin->texture->hash;
    EXPECT_TRUE(whitelist.contains(deepest)) << "the skin of the engine of a level of the playlist";
    EXPECT_EQ(whitelist.size(), 23u) << "the files of one level, and the banner";

    // A file that lost its second half still protects what its first half names.
    std::string path = hosts.folder / "Collections/c", whole = Files::Read(path);
    Files::Write(path, whole.substr(0, whole.size() / 2));
    auto half = Await(RepositoryWhitelist::GetWhitelist());
    EXPECT_TRUE(half.contains(deepest));
    EXPECT_LT(half.size(), whitelist.size());
    CollectionDataStore("c").Save(SampleItem(ItemType::Post, "new"), nullptr);
    EXPECT_TRUE(Await(RepositoryWhitelist::GetWhitelist()).contains(deepest)) << "the old file was set aside";

    Files::Write(hosts.folder / "AppData/Collections", "damaged");
    Start();
    EXPECT_EQ(Collections::Value().Get().Size(), 0);
    EXPECT_TRUE(Await(RepositoryWhitelist::GetWhitelist()).contains(deepest)) << "though the list has lost the collection";

    CollectionDataStore("c").Delete();
    EXPECT_FALSE(Await(RepositoryWhitelist::GetWhitelist()).contains(deepest)) << "with what was set aside of it";

    auto level = playlist.As<Core::PlaylistItem>()->levels[0];
    auto choice = Configurations::GetEngineSavedItem(*SampleItem(ItemType::Engine, "e").As<Core::EngineItem>(), ItemType::Skin,
        *New<Clients::CollectionClient>("c"));
    choice.value.Set({choice.defaultValue.vl, level->engine->skin});
    EXPECT_TRUE(Await(RepositoryWhitelist::GetWhitelist()).contains(deepest)) << "chosen for another engine";
    choice.value.Set(choice.defaultValue);

    {
        FullDisk full;
        Collections::Add(Collection{.id = "d", .name = "D"});
        CollectionDataStore("d").Save(playlist, nullptr);
        EXPECT_TRUE(Await(RepositoryWhitelist::GetWhitelist()).contains(deepest)) << "whose clean-up is to make room for it";
    }
    Files::FinishWrites();
    Start();
    EXPECT_EQ(Names("d", ItemType::Playlist), "p: ");
}
