// Actions on the screen of an item.
#include "AppData/Blacklist.h"
#include "Assets/Assets.h"
#include "Audio/MenuMusic.h"
#include "Browsing/ItemViews.h"
#include "Clients/Collection/CollectionClient.h"
#include "Configurations/OptionFields.h"
#include "Core/PostItem.h"
#include "Details/PageCache.h"
#include "Details/Resources.h"
#include "Resources/Repository.h"
#include "Routing/Layout.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/WallClock.h"
#include "files/DataFolder.h"
#include "loop/Display.h"
#include "screens/DetailsFixture.h"
#include "support/FullDisk.h"
#include "support/SampleItems.h"
#include "support/ScriptedPicker.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

using DetailsTest = DetailsFixture;

struct ShownRoute : Routing::Route {
    Handle<UI::Widget> widget;
    explicit ShownRoute(Handle<UI::Widget> shown) : widget(std::move(shown)) {}
    Handle<Draw::Texture> MenuIcon() override { return Assets::Options; }
    Task<Routing::RouteContent> Setup() override { co_return Widgets({widget}); }
};

Shared<Core::LevelItem> NamedLevel(const char* name) { return SampleItem(ItemType::Level, name).As<Core::LevelItem>(); }

}  // namespace

TEST_F(DetailsTest, MembersLikeAnItemAndWriteAboutIt) {
    server.hasMembers = true;
    server.accounts = &app.hosts.account;
    app.hosts.SignIn();
    Wait(source->Login({}));
    for (const char* tip : {"ServerPostDetails", "Settings"}) Settings::SettingsSystem::RemoveTip(tip);
    auto item = Wait(source->GetList(ItemType::Post, {}, {}, {}))->items[0];
    server.TakeLines();
    router = New<Routing::MainRouter>()->Main(true);
    OpenItem(router->Activate(), source, item);
    std::string path = "/vantrel/posts/" + item->Name().ToStd();

    device.WaitAndTap("Favorite");  // sent at once
    Vector2 button = device.Find("Favorite").Place().Bounds().Center();
    device.WaitFor("Post Action Submitted");
    device.WaitFor("1");  // the refreshed screen shows the new count
    device.Tap(button);   // the other half of a double tap must not take it back
    EXPECT_THAT(TakePosts(), testing::ElementsAre(path + "/submit"));

    device.WaitAndTap("Report");
    device.WaitAndTap("Confirm");  // with the default reason
    device.WaitFor("Post Action Submitted");
    EXPECT_THAT(TakePosts(), testing::ElementsAre(path + "/submit"));

    device.WaitAndTap("Comment");
    device.WaitAndTap("Confirm");  // there is nothing to send yet
    device.WaitAndTap("Cancel");
    EXPECT_THAT(TakePosts(), testing::IsEmpty());
    device.WaitAndTap("Content");
    device.WaitAndTap("Enter comment...");
    device.Type("So good!");
    server.ServeNext(path + "/community/submit", {400, R"({"message":"Not now"})"});
    device.WaitAndTap("Confirm");
    device.WaitFor("Retry");
    device.WaitAndTap("Cancel");
    EXPECT_THAT(TakePosts(), testing::ElementsAre(path + "/community/submit"));
    device.Drag({400, 800}, {400, 300}, 20);  // refreshes other screens, but not this one
    server.Hold(path + "/community/submit");
    device.WaitAndTap("Confirm");
    device.WaitUntil([&] { return server.Held() == 1; });
    device.Tap({50, 1372});
    device.WaitAndTap("Settings");
    device.WaitUntil([&] { return router->Routes().Get().Size() == 3; });
    server.Release(path + "/community/submit");
    device.WaitUntil([&] { return router->Routes().Get().Size() == 2 && !router->IsInTransition(); });
    EXPECT_TRUE(device.Shows("Settings")) << "whoever has gone on meanwhile is not called back";
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("1 / 1");  // the page of all comments
    EXPECT_THAT(device.Texts(), testing::Contains("So good!"));
    EXPECT_THAT(TakePosts(), testing::ElementsAre(path + "/community/submit"));
}

TEST_F(DetailsTest, AnActionMayLeadFromItsItemToAnother) {
    auto page = Testing::Content::Sample().documents["vantrel/skins/test-skin"];
    page["actions"] = Testing::Json::parse(R"([{"type":"move","title":"Move","requireConfirmation":true,"options":[]}])");
    server.Serve("/vantrel/skins/test-skin", {200, page.dump()});
    page["item"]["title"] = "Its successor";
    server.Serve("/vantrel/skins/b", {200, page.dump()});
    server.Serve("/vantrel/skins/test-skin/submit",
        {200, R"({"key":"","hashes":[],"shouldRemoveItem":true,"shouldNavigateToItem":"b"})"});
    OpenItem(router->Activate(), source, {ItemType::Skin, "test-skin", ""});
    device.WaitAndTap("Move");
    device.WaitAndTap("Cancel");
    device.Advance(1);
    EXPECT_THAT(TakePosts(), testing::IsEmpty());
    device.WaitAndTap("Move");
    device.WaitAndTap("Confirm");
    device.WaitFor("Its successor");
    device.WaitUntil([&] { return !router->IsInTransition(); });
    EXPECT_EQ(router->Routes().Get().Size(), 1);
    auto requests = server.Requests();
    auto sent = std::ranges::find(requests, "POST", &Testing::Request::method);
    EXPECT_EQ(sent->body, R"({"values":"type=move"})");

    server.Hold("/vantrel/skins/test-skin/submit");
    server.Serve("/vantrel/skins/test-skin/submit", {200, R"({"key":"","hashes":[],"shouldNavigateToItem":"test-skin"})"});
    device.WaitAndTap("Move");
    device.WaitAndTap("Confirm");
    device.WaitUntil([&] { return server.Held() == 1; });
    router->Push([] { return New<ShownRoute>(New<UI::Common::Lbl>()->Text("Settings")->Height(60)); });
    device.WaitUntil([&] { return router->Routes().Get().Size() == 2 && !router->IsInTransition(); });
    server.Release("/vantrel/skins/test-skin/submit");
    device.WaitFor("Skin Action Submitted");
    device.Advance(1);
    EXPECT_TRUE(device.Shows("Settings")) << "whoever has gone on meanwhile is not called away";
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Title of test-skin");
}

TEST_F(DetailsTest, OnlyTheLastTryOfAnActionCounts) {
    auto page = Testing::Content::Sample().documents["vantrel/skins/test-skin"];
    page["actions"] = Testing::Json::parse(R"([{"type":"move","title":"Move","description":"Far","requireConfirmation":false,"options":[]}])");
    server.Serve("/vantrel/skins/test-skin", {200, page.dump()});
    server.ServeNext("/vantrel/skins/test-skin/submit", {200, R"({"key":"k","hashes":["abc"],"shouldRemoveItem":true})"});
    server.Serve("/vantrel/skins/test-skin/submit", {200, R"({"key":"","hashes":[],"shouldNavigateToItem":""})"});
    OpenItem(router->Activate(), source, {ItemType::Skin, "test-skin", ""});
    device.WaitAndTap("Move");
    device.WaitAndTap("Confirm");
    device.WaitAndTap("Cancel");  // the server asks for a file that does not exist
    device.WaitAndTap("Confirm");
    device.WaitUntil([&] { return router->Routes().Get().Size() < 2; });
    device.Advance(1);
    EXPECT_EQ(router->Routes().Get().Size(), 1) << "the item stays";
}

TEST_F(DetailsTest, NothingIsToBeSeenOfWhoIsBlocked) {
    Settings::SettingsSystem::RemoveTip("ServerPostDetails");
    OpenItem(router->Activate(), source, {ItemType::Post, "test-post", ""});
    for (auto* text : {"hi", "1000000"}) device.WaitFor(text);
    device.Advance(1);
    auto before = device.Texts();
    EXPECT_THAT(before, testing::IsSupersetOf({"Ann#1234", "A description", "No tags"}));
    AppData::Blacklist::Add("1234");
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Contains("No description"));
    for (auto* text : {"Ann#1234", "Title of test-post", "A description", "No tags", "hi", "1000000"}) {
        EXPECT_THAT(device.Texts(), testing::Not(testing::Contains(text)));
    }
    AppData::Blacklist::Remove("1234");
    device.Advance(1);
    EXPECT_EQ(device.Texts(), before);
}

TEST_F(DetailsTest, ButtonsStayOnAWindowThatIsMadeNarrow) {
    Settings::SettingsSystem::RemoveTip("ServerLevelDetails");
    Display::SetSize(1422, 800);
    OpenItem(router->Activate(), source, {ItemType::Level, "test-level", ""});
    device.WaitFor("Watch");
    device.Advance(1);
    auto place = [&](const char* text) { return device.Find(text).Place().Bounds(); };
    Vector2 picture = place("12.5").Center();
    EXPECT_GT(place("Play").x, picture.x + 260);
    Display::SetSize(800, 1422);
    device.Advance(1);
    EXPECT_LT(place("Play").Max().y, place("12.5").y - 200);
    EXPECT_LT(place("Watch").Max().x, 720);
}

TEST_F(DetailsTest, AnItemIsOpenUntilItIsReallyDeleted) {
    Storage::CollectionDataStore store("mine");
    store.Save(Wait(source->GetList(ItemType::Skin, {}, {}, {}))->items[0], nullptr);
    Wait(store.Finish());
    OpenItem(router->Activate(), New<Clients::CollectionClient>("mine"), {ItemType::Skin, "test-skin", ""});
    {
        FullDisk full;
        device.WaitAndTap("Delete");
        device.WaitAndTap("Confirm");
        device.WaitUntil([&] { return store.GetData().skins.IsEmpty(); });
        EXPECT_THROW(Wait(store.Finish()), Error);
        device.Advance(1);
    }
    device.WaitAndTap("Delete");
    device.WaitAndTap("Confirm");
    device.WaitUntil([&] { return router->Routes().Get().IsEmpty(); });
    EXPECT_FALSE(Files::Read(Files::DataFolder::Path("Collections", "mine")).contains("test-skin"));
}

TEST_F(DetailsTest, AnAuthorOpensFromACollectionThatKnowsNoUsers) {
    auto skin = *Wait(source->GetList(ItemType::Skin, {}, {}, {}))->items[0].As<Core::SkinItem>();
    skin.authorUser = SampleItem(ItemType::User, "Ann").As<Core::UserItem>();
    Storage::CollectionDataStore("mine").Save(Shared<Core::SkinItem>(skin), nullptr);
    OpenItem(router->Activate(), New<Clients::CollectionClient>("mine"), {ItemType::Skin, "test-skin", ""});
    device.WaitAndTap(skin.author);
    device.WaitFor("Profile");
    device.Advance(1);
    for (auto* text : {"Retry", "Delete"}) EXPECT_THAT(device.Texts(), testing::Not(testing::Contains(text)));
}

TEST_F(DetailsTest, WhatComesLateLeavesTheMusicToTheScreenAbove) {
    Settings::SettingsSystem::RemoveTip("ServerLevelDetails");
    Audio::MenuMusic::Enable();
    auto item = Wait(source->GetList(ItemType::Level, {}, {}, {}))->items[0];
    std::string path = "/vantrel/levels/test-level", music = "/vantrel/repository/new";
    auto page = Testing::Content::Sample().documents[path.substr(1)];
    page["item"]["bgm"] = {{"url", music}};
    server.Serve(path, {200, page.dump()});
    server.Hold(path);
    auto isAskedFor = [&](const std::string& wanted) {
        return std::ranges::count(server.Requests(), wanted, &Testing::Request::path) > 0;
    };
    OpenItem(router->Activate(), source, item);
    device.WaitAndTap("Resources");
    device.WaitFor("Cover");
    device.Advance(1);
    server.Release(path);
    device.WaitUntil([&] { return isAskedFor(path + "/community/info"); });
    device.Advance(1);
    EXPECT_FALSE(isAskedFor(music));
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return isAskedFor(music); });

    auto list = Testing::Content::Sample().documents["vantrel/levels/list"];
    list["items"][0]["bgm"] = {{"url", music + "er"}};
    server.Serve("/vantrel/levels/list", {200, list.dump()});
    server.Hold("/vantrel/levels/list");
    router->Push([=, source = source] { return ItemList({ItemType::Level, source, {}, Ref(0)}); });
    device.WaitUntil([&] { return server.Held() == 1; });
    device.Advance(1);
    OpenItem(router, source, item);
    device.Advance(1);
    server.Release("/vantrel/levels/list");
    device.WaitUntil([&] { return !router->Routes().Value()[1].route.Value()->layout->isLoading.Get() && server.Held() == 0; });
    for (int i = 0; i < 5; ++i) device.Advance(0.5);
    EXPECT_FALSE(isAskedFor(music + "er"));
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return isAskedFor(music + "er"); });
}

TEST_F(DetailsTest, AFileIsExportedAsItLies) {
    auto item = Wait(source->GetList(ItemType::Level, {}, {}, {}))->items[0];
    auto& picker = ScriptedPicker::Use();
    router->Activate()->Push([&] { return ItemResources(item, source); });
    auto exportFile = [&](const char* title) {
        device.WaitFor(title);
        device.Advance(1);
        device.Tap({600, device.Find(title).Place().Bounds().Center().y});
    };
    exportFile("Data");  // cancelled, since the picker has no choice yet
    device.WaitUntil([&] {
        return AppData::Repository::Has(Testing::HashOf("test-level/data")) && router->Routes().Get().Size() == 1;
    });
    device.Advance(0.5);
    EXPECT_FALSE(device.Shows("Resource Exported"));
    for (auto [title, file] : {std::pair{"Cover", "cover"}, {"BGM", "bgm"}, {"Data", "data"}}) {
        picker.choice = AppData::Repository::GetPath(Testing::HashOf(Join("test-level/", file).ToStd())).ToStd();
        exportFile(title);
        device.WaitFor("Resource Exported");
        device.WaitUntil([&] { return !device.Shows("Resource Exported"); });
    }
}

TEST_F(DetailsTest, PagesAreAskedForByNumberOrByWhatThePageBeforeSays) {
    PageCache<Core::PostItem> cache;
    EXPECT_FALSE(cache.HasNext());
    cache.Add({.pageCount = 3});
    EXPECT_TRUE(cache.HasNext());
    EXPECT_EQ(cache.FindLast(), 2);
    cache.page = 2;
    EXPECT_FALSE(cache.Current());
    EXPECT_EQ(cache.GetRequest().number, 2);
    EXPECT_FALSE(cache.GoBackToLast());
    cache.Add({.pageCount = 2});  // the last page has lost its only item
    EXPECT_TRUE(cache.GoBackToLast());
    EXPECT_EQ(cache.page, 1);

    cache.Add({.pageCount = -1, .cursor = "b"});  // starts a new list, which has cursors
    EXPECT_EQ(cache.page, 0);
    EXPECT_EQ(cache.Count(), 1);
    EXPECT_TRUE(cache.HasNext());
    EXPECT_EQ(cache.FindLast(), 1);
    cache.page = 1;
    EXPECT_EQ(cache.GetRequest().cursor, "b");
    cache.Add({.pageCount = -1});
    EXPECT_FALSE(cache.HasNext());
    EXPECT_EQ(cache.FindLast(), 1);
    cache.page = 0;
    EXPECT_TRUE(cache.Current() && cache.HasNext());
}

TEST_F(DetailsTest, ANameLeavesItsAuthorRoomOnNarrowCards) {
    auto post = *Wait(source->GetList(ItemType::Post, {}, {}, {}))->items[0].As<Core::PostItem>();
    post.name = "a-name-that-leaves-hardly-any-room-beside-it";
    router->Activate()->Push([=, this] {
        return New<ShownRoute>(New<ItemCard>(ItemType::Post)->Item(Item(Shared<Core::PostItem>(post)))->Client(source));
    });
    String name = Join("#", post.name);
    device.WaitFor(name);
    device.Advance(1);
    Rect named = device.Find(name).Place().Bounds(), author = device.Find(post.author).Place().Bounds();
    EXPECT_LT(named.Max().x, author.x);
    EXPECT_GT(author.width, 50);
}

TEST_F(DetailsTest, LongRatingsAndEnginesStayInThePictureOfACard) {
    auto level = *Wait(source->GetList(ItemType::Level, {}, {}, {}))->items[0].As<Core::LevelItem>();
    auto engine = *level.engine;
    engine.title = "An engine with a title";
    level.engine = engine;
    level.rating = 1234.56f;
    router->Activate()->Push([=, this] {
        return New<ShownRoute>(New<ItemCard>(ItemType::Level)->Item(Item(Shared<Core::LevelItem>(level)))->Client(source));
    });
    device.WaitFor(engine.title);
    device.Advance(1);
    EXPECT_LE(device.Find(engine.title).Place().Bounds().width, 200);
    EXPECT_EQ(device.Find("1234.56").Get<Text::ShownText>()->Lines().size(), 1u);
}

TEST_F(DetailsTest, ALongNameLeavesACommentsTimeRoomAndOpensItsAuthor) {
    Settings::SettingsSystem::RemoveTip("ServerPostDetails");
    constexpr const char* Name = "Somebody With A Long Name#1234";
    auto author = Testing::Content().MakeItem("users", "test-user");
    author["title"] = Name;
    Testing::Json comment{{"name", "c"}, {"author", ""}, {"authorUser", author}, {"time", 1'700'000'000'000}, {"content", "Hello"},
        {"actions", Testing::Json::array()}};
    server.Serve("/vantrel/posts/test-post/community/info",
        {200, Testing::Json{{"actions", Testing::Json::array()}, {"topComments", Testing::Json::array({comment})}}.dump()});
    OpenItem(router->Activate(), source, {ItemType::Post, "test-post", ""});
    device.WaitFor(Name);
    device.Advance(1);
    auto time = WallClock::ToText(1'700'000'000'000);
    EXPECT_LT(device.Find(Name).Place().Bounds().Max().x, device.Find(time).Place().Bounds().x);
    device.TapOn(Name);
    device.WaitFor("Profile");
}

TEST_F(DetailsTest, ANameOnlyMakesRoomForTagsThatAreThere) {
    Ref<Array<Shared<Core::Tag>>> tags{Array<Shared<Core::Tag>>()};
    router->Activate()->Push([=] {
        return New<ShownRoute>(New<UI::Common::Cols>()->Height(60)->Children({
            New<UI::Common::TxtH>()->Text("A name that leaves hardly any room")->Shrinks(true), MakeTags(tags, UI::Alignment::Start),
        }));
    });
    auto measure = [&] {
        device.Advance(1);
        return device.Find("A name that leaves hardly any room").Place().Bounds().width;
    };
    float alone = measure();
    tags.Set({Core::Tag{.title = "A tag as long as the name"}});
    EXPECT_LT(measure(), alone - 100);
    tags.Set(Array<Shared<Core::Tag>>());
    EXPECT_EQ(measure(), alone);
}

TEST_F(DetailsTest, OptionsAndTheirCategoriesMayLackTheirTitles) {
    using Core::EngineConfiguration;
    EngineConfiguration::ToggleOption mirror, dark;
    mirror.name = "Mirror";
    dark.name = "Dark";
    dark.category = "Looks";
    EngineConfiguration configuration;
    configuration.options = {Shared<EngineConfiguration::Option>(mirror), Shared<EngineConfiguration::Option>(dark)};
    configuration.optionCategories = {
        EngineConfiguration::OptionCategory(), EngineConfiguration::OptionCategory{.name = "Looks"}};
    router->Activate()->Push([=, router = router] {
        return New<ShownRoute>(New<OptionFields>(configuration)->Level(NamedLevel("a"))->Router(router));
    });
    device.Advance(1);
    EXPECT_TRUE(device.Shows("Mirror"));
    device.TapOn("Looks");
    device.Advance(1);
    EXPECT_TRUE(device.Shows("Dark"));
    EXPECT_FALSE(device.Shows("Mirror"));
}

TEST_F(DetailsTest, AReplaysOptionsMakeWayForTheUsersOwn) {
    using Core::EngineConfiguration;
    EngineConfiguration::ToggleOption mirror;
    mirror.name = "Mirror";
    EngineConfiguration::SelectOption speed;
    speed.name = "NOTE/SPEED";
    speed.values = {"Slow", "Medium", "Fast"};
    EngineConfiguration configuration;
    configuration.options = {Shared<EngineConfiguration::Option>(mirror), Shared<EngineConfiguration::Option>(speed)};
    router->Activate()->Push([=, router = router] {
        return New<ShownRoute>(New<OptionFields>(configuration)->Level(NamedLevel("lvl a"))->Router(router)
            ->Replay(OptionFields::ReplayOptions{{"Mirror", 0.5f}, {"NOTE/SPEED", 2.7f}}));
    });
    auto expectShown = [&](const char* toggle, const char* choice) {
        device.Advance(1);
        EXPECT_THAT(device.Texts(), testing::IsSupersetOf({String(toggle), String(choice)}));
    };
    std::string file = Files::DataFolder::Path("Configurations", "Engine", "Level", "lvl%20a", "Option", "NOTE%2FSPEED");
    expectShown("ON", "Fast");
    Settings::Gameplay::OverwriteReplayOptions.Set(true);
    expectShown("OFF", "Slow");
    device.TapOn("NOTE/SPEED");
    device.Advance(1);
    device.TapOn("Medium");
    device.WaitUntil([&] { return Files::Exists(file); });
    EXPECT_EQ(Files::Read(file), R"({"value":1})");
    Settings::Gameplay::OverwriteReplayOptions.Set(false);
    expectShown("ON", "Fast");
    EXPECT_EQ(Files::Read(file), R"({"value":1})");
    Settings::Gameplay::OverwriteReplayOptions.Set(true);
    expectShown("OFF", "Medium");
    device.TapOn(Assets::Undo.Get());
    device.WaitUntil([&] { return !Files::Exists(file); });
}

TEST_F(DetailsTest, WhatNobodyHasChangedInARoomIsNotTheUsersOwnThere) {
    using Core::EngineConfiguration;
    EngineConfiguration::ToggleOption mirror;
    mirror.name = "Mirror";
    mirror.standard = true;
    EngineConfiguration configuration;
    configuration.options = {Shared<EngineConfiguration::Option>(mirror)};
    Configurations::Engine::Option("", *NamedLevel("lvl a"), "Mirror", false).Set(true);
    router->Activate()->Push([=] {
        return New<ShownRoute>(New<OptionFields>(configuration)->Level(NamedLevel("lvl a"))->Room(RoomOptions()));
    });
    device.WaitFor("Mirror");
    EXPECT_TRUE(device.Shows("OFF")) << "which is what all play with";
}
