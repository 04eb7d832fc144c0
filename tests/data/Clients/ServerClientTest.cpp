#include "Clients/ServerClient.h"

#include <gtest/gtest.h>

#include "Core/EngineData.h"
#include "support/Errors.h"
#include "support/Frames.h"
#include "support/SampleItems.h"
#include "support/ScriptedPopups.h"

using namespace Vantrel;
using namespace Vantrel::Clients;
using Core::ItemType, Core::Vrl;

namespace {

// Has a file at every address, which contains the address. The first `failures` requests fail.
struct Source : ServerClient {
    int failures = 0;
    std::vector<String> fetched;
    Source() : ServerClient("  ", "Fallback") {}
    Shared<Core::VL> GetVL() const override { return Core::VL{Core::ServerType::CustomServer, "http://a"}; }
    Task<Bytes> GetBinary(Shared<Vrl> vrl, Ref<float>, CancellationToken) override {
        fetched.push_back(vrl->url);
        if (failures-- > 0) throw Error("busy");
        co_return vrl->url.ToStd();
    }
    Task<Handle<Draw::Texture>> GetTexture2D(Shared<Vrl> vrl, Ref<float>, CancellationToken) override {
        fetched.push_back(vrl->url);
        co_return nullptr;
    }
};

class ServerClientTest : public testing::Test {
protected:
    Handle<Source> client = New<Source>();
    Handle<ScriptedPopups> popups = New<ScriptedPopups>();
    Ref<String> loading{"before"};
    Ref<float> progress{0.5f};
    Web::RequestConfig config{loading, progress, {}, popups};

    template <class T> static T Item(ItemType type) { return *SampleItem(type, "i").As<T>(); }
    static Shared<Vrl> At(const char* url) { return Vrl{.url = url}; }
};

}  // namespace

TEST_F(ServerClientTest, AFileIsFetchedAsOftenAsTheUserLikes) {
    auto engine = Item<Core::EngineItem>(ItemType::Engine);
    engine.title = "#LEVEL";
    engine.rom = At("12345678");
    client->failures = 2;
    popups->answers = {true, true};
    EXPECT_EQ(Await(client->Get(Resources::EngineRom, engine, config)).size(), 2u);
    EXPECT_EQ(client->fetched.size(), 3u);
    EXPECT_EQ(popups->messages[0].Value(), "Failed to load engine rom of \"Level\".");
    EXPECT_EQ(loading.Value(), "Loading engine ROM...");
    EXPECT_EQ(progress.Value(), 1);

    engine.rom = At("123456");
    auto get = [&] { Await(client->Get(Resources::EngineRom, engine, config)); };
    EXPECT_EQ(ErrorOf(get), "Failed to load as floats: length=6");
    EXPECT_EQ(progress.Value(), 0) << "as far as the last attempt came";
    engine.rom = At(R"({"entities":[],"bgmOffset":0})");
    engine.playData = nullptr;
    EXPECT_THROW(Await(client->Get(Resources::EnginePlayData, engine, {})), Error) << "an engine must have it";
}

TEST_F(ServerClientTest, WhatAnItemMayLackCostsNothing) {
    auto engine = Item<Core::EngineItem>(ItemType::Engine);
    engine.rom = Vrl{};
    EXPECT_TRUE(Await(client->Get(Resources::EngineRom, engine, config)).empty());
    EXPECT_FALSE(Await(client->GetVrl(Resources::EngineRom, engine, config)));
    EXPECT_FALSE(Await(client->GetServerBanner(nullptr, config)));
    EXPECT_EQ(loading.Value(), "before");
    EXPECT_EQ(progress.Value(), 0.5f);
    EXPECT_TRUE(client->fetched.empty());
}

TEST_F(ServerClientTest, EachKindHasItsThumbnail) {
    auto level = Item<Core::LevelItem>(ItemType::Level);
    level.cover = At("cover");
    auto playlist = Item<Core::PlaylistItem>(ItemType::Playlist), empty = playlist, withOwn = playlist;
    playlist.levels = {level};
    playlist.thumbnail = empty.thumbnail = Vrl{};
    empty.levels = Array<Shared<Core::LevelItem>>({});
    withOwn.thumbnail = At("own");
    auto replay = Item<Core::ReplayItem>(ItemType::Replay);
    replay.level = level;
    auto skin = Item<Core::SkinItem>(ItemType::Skin);
    skin.thumbnail = At("skin");
    for (Shared<Core::IItem> item : std::vector<Shared<Core::IItem>>{level, playlist, empty, withOwn, replay, skin,
             SampleItem(ItemType::User, "u")}) {
        Await(client->GetThumbnail(item, config));
    }
    EXPECT_EQ(client->fetched, (std::vector<String>{"cover", "cover", "own", "cover", "skin"}));
}

TEST_F(ServerClientTest, TheTableFindsEveryFileOfAnItem) {
    for (auto type : Core::ItemTypeUtils::Values()) {
        if (type == ItemType::Room) continue;  // refers to a level's files, which it does not hold
        auto item = SampleItem(type, "i");
        std::vector<String> listed;
        for (auto* resource : Resources::Of(type)) listed.push_back(Vrl::GetHash(resource->In(*item)));
        for (auto& file : item->GetResources()) EXPECT_EQ(std::ranges::count(listed, file->hash), 1);
        EXPECT_EQ(listed.empty(), type == ItemType::User);
    }
    EXPECT_THROW(Resources::LevelCover.In(*SampleItem(ItemType::Skin, "s")), Error);
}

TEST_F(ServerClientTest, AnItemOfAnotherVersionIsRefused) {
    auto skin = Item<Core::SkinItem>(ItemType::Skin);
    Await(client->CheckCompatibility(skin, config));
    EXPECT_EQ(progress.Value(), 1);
    EXPECT_TRUE(popups->messages.empty());
    skin.version = 3;
    auto check = client->CheckCompatibility(skin, config);
    ASSERT_EQ(popups->messages.size(), 1u);
    EXPECT_FALSE(check.IsDone()) << "until the user has read it";
    EXPECT_EQ(ErrorOf([&] { Await(check); }), "Incompatible: T=Vantrel.Core.Skin.SkinItem item.Name=i");
    EXPECT_EQ(loading.Value(), "Checking skin compatibility...");
    EXPECT_EQ(progress.Value(), 0);
}

TEST_F(ServerClientTest, WhatASourceDoesNotOfferFailsAtOnce) {
    EXPECT_EQ(client->Title(), "Fallback");
    EXPECT_THROW((void)client->GetInfo(ItemType::Level, nullptr, config), NotSupported);
    EXPECT_THROW((void)client->GetCommunityInfo(SampleItem(ItemType::Level, "l"), config), NotSupported);
    EXPECT_TRUE(popups->messages.empty());
}
