// The screen on which players choose a server or a collection, and put both lists in order.
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Home/Home.h"
#include "I18n/Routes.h"
#include "Resources/Repository.h"
#include "Routing/MainRouter.h"
#include "Servers/CollectionEditors.h"
#include "Servers/Servers.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "draw/Picture.h"
#include "support/FullDisk.h"
#include "support/Rows.h"
#include "support/SampleItems.h"
#include "support/ScriptedPicker.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

struct SourcesTest : testing::Test {
    StartedApp app{800, 3000};  // so high that nothing has to be scrolled
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate()->Push(Home);

    ~SourcesTest() override {
        router->RemoveAll();
        device.Advance(1);
    }
    void WaitAndTap(const String& text) {
        device.WaitAndTap(text);
        device.Advance(1);
    }
    void TapBeside(const char* name, const Handle<Draw::Texture>& button) {
        Vantrel::TapBeside(device, name, button);
        device.Advance(1);
    }
};

}  // namespace

TEST_F(SourcesTest, AServerIsAddedByItsAddressAndPutInOrder) {
    std::string banner = Draw::EncodePng({3, 1, std::vector<uint8_t>(12, 255)});
    String hash = AppData::Repository::GetHash(banner);
    server.Serve("/banner", {200, banner});
    server.Serve("/vantrel/info", {200, R"({"title":"Lanterns","description":"Songs for the evening\nand the night","buttons":[],
        "configuration":{"options":[]},"banner":{"url":"/banner","hash":")" + hash.ToStd() + "\"}}"});
    const char *news = "Vantrel News & Community", *pallas = "Vantrel Pallas", *rooms = "Vantrel Multiplayer";
    WaitAndTap("Play");
    WaitAndTap("Cancel");  // declines the offer of more servers
    WaitAndTap("Add");
    WaitAndTap("Enter custom server address...");
    device.Type(" " + server.Address() + "/ ");
    WaitAndTap("Next");
    device.WaitFor("Lanterns");
    device.WaitUntil([&] { return AppData::CustomServers::Value().Get().Items().back()->bannerHash == hash; });
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Songs for the evening");
    device.Advance(1);
    EXPECT_TRUE(ShowsInOrder(device, {news, pallas, rooms, "Lanterns"}));

    TapBeside("Lanterns", Assets::AngleUp);
    EXPECT_TRUE(ShowsInOrder(device, {news, pallas, "Lanterns", rooms}));
    TapBeside(news, Assets::AngleDown);
    EXPECT_TRUE(ShowsInOrder(device, {pallas, news, "Lanterns", rooms}));
    WaitAndTap("Lanterns");
    device.WaitFor("Songs for the evening\nand the night");  // the server's page, since its card has only the first line
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Custom Servers");
    device.Advance(1);
    device.WaitUntil([&] {  // until the white banner shines through beside the name
        Rect name = device.Find("Lanterns").Place().Bounds();
        return device.ColorAt({name.x, name.Center().y}).r > 0.3f;
    });

    for (const char* answer : {"Cancel", "Confirm"}) {
        EXPECT_TRUE(ShowsInOrder(device, {pallas, news, "Lanterns", rooms}));
        TapBeside("Lanterns", Assets::XMark);
        device.WaitFor("Are you sure to remove \"Lanterns\"?");
        WaitAndTap(answer);
    }
    EXPECT_TRUE(ShowsInOrder(device, {pallas, news, rooms}));
    EXPECT_FALSE(device.Shows("Lanterns"));
}

TEST_F(SourcesTest, ACollectionGoesWithItsItemsOnceThePlayerHasAgreed) {
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    while (AppData::CustomServers::Value().Get().Size() > 0) AppData::CustomServers::RemoveAt(0);
    auto level = SampleItem(Core::ItemType::Level, "level");
    for (const char* name : {"Evening", "Morning"}) {
        AppData::Collections::Add(AppData::Collection{.id = name, .name = name});
        Storage::CollectionDataStore(name).Save(level, nullptr);
    }
    auto isKept = [&](const char* name) {
        Files::FinishWrites();
        return Files::Exists(app.hosts.folder / "Collections/" + name);
    };
    WaitAndTap("Play");
    WaitAndTap("Create");
    WaitAndTap("Enter collection name...");
    device.Type("Noon");
    WaitAndTap("Description");
    WaitAndTap("Enter collection description...");
    device.Type("For a short break");
    WaitAndTap("Next");
    device.WaitFor("For a short break");
    device.Advance(1);
    Vantrel::TapBeside(device, "Noon", Assets::AngleUp);
    TapBeside("Evening", Assets::AngleDown);  // at once
    EXPECT_TRUE(ShowsInOrder(device, {"Noon", "Evening", "Morning"}));
    for (const char* answer : {"Cancel", "Confirm"}) {
        EXPECT_TRUE(isKept("Evening"));
        TapBeside("Evening", Assets::XMark);
        device.WaitFor("Are you sure to remove \"Evening\"?");
        WaitAndTap(answer);
    }
    EXPECT_TRUE(ShowsInOrder(device, {"Noon", "Morning"}));
    EXPECT_FALSE(device.Shows("Evening"));
    EXPECT_FALSE(isKept("Evening"));
    EXPECT_TRUE(isKept("Morning"));
    WaitAndTap("Morning");
    WaitAndTap("Levels");
    device.WaitFor("Title of level");
}

TEST_F(SourcesTest, WhoWantsMoreServersIsShownWhereTheyAreListedAndOfferedThatOnce) {
    Product product = Product::Current();
    product.newsServer = server.Address();
    product.serverListPost = "test-post";
    Product::Replace(product);
    WaitAndTap("Play");
    WaitAndTap("Confirm");
    device.WaitFor("Title of test-post");
    device.Advance(1);
    router->BackToHome();
    WaitAndTap("Play");
    device.WaitFor("Custom Servers");
    device.Advance(1);
    EXPECT_FALSE(device.Shows("Confirm"));
    WaitAndTap("Help");
    WaitAndTap("Cancel");
}

TEST_F(SourcesTest, CollectionsAreMadeWhereSourcesAreChosen) {
    Handle<Clients::ServerClient> chosen;
    router->Push([&] {
        return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave)->OnNext([&](Handle<Clients::ServerClient> now) {
            chosen = now;
        });
    });
    WaitAndTap("Cancel");  // declines the offer of more servers
    WaitAndTap("Create");
    WaitAndTap("Enter collection name...");
    device.Type("Evening songs");
    WaitAndTap("Next");
    ASSERT_EQ(AppData::Collections::Value().Get().Size(), 1);
    WaitAndTap("Evening songs");
    ASSERT_TRUE(chosen);
    EXPECT_EQ(chosen->Title(), "Evening songs");
}

TEST_F(SourcesTest, HundredsOfSourcesTakeNoMoreThanThoseInView) {
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    auto countObjects = [&](int count) {
        while (AppData::Collections::Value().Get().Size() < count) AppData::Collections::Add(AppData::Collection{.id = "c", .name = "Mine"});
        WaitAndTap("Play");
        device.WaitFor("Mine");
        device.Advance(1);
        int live = Counted::Live();
        router->BackToHome();
        device.Advance(1);
        return live;
    };
    int few = countObjects(10);
    EXPECT_NEAR(countObjects(500), few, few / 10.0);
}

TEST_F(SourcesTest, CollectionsAreEditedByLeavingTheirEditor) {
    AppData::Collections::Add(AppData::Collection{"mine", "#NEWEST", "Old words", "hash"});
    router->Push([] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
    WaitAndTap("Cancel");
    auto edit = [&](const String& field, const String& content, const std::string& typed) {
        device.Advance(1);
        device.TapOn(Assets::Edit.Get());
        WaitAndTap(field);
        WaitAndTap(content);
        device.PressKey(Loop::Key::A, true);
        device.PressKey(Loop::Key::Delete);
        device.Type(typed);
        device.PressKey(Loop::Key::Escape);  // leaves the text field, then the screen
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
        return *AppData::Collections::Value().Get()[0];
    };
    EXPECT_EQ(edit("Description", "Old words", " "), (AppData::Collection{"mine", "#NEWEST", nullptr, "hash"}))
        << "a name that is the key of a text stays one";
    EXPECT_EQ(edit("Name", "Newest", "").name, "#NEWEST") << "there is none without a name";
    EXPECT_EQ(edit("Name", "Newest", "Latest").name, "Latest");
}

TEST_F(SourcesTest, AnEditedCollectionIsKeptHoweverItsEditorIsLeft) {
    for (const char* id : {"other", "mine"}) AppData::Collections::Add(AppData::Collection{id, id, nullptr, "hash"});
    Files::Write(app.hosts.folder / "banner.png", Draw::EncodePng({2, 1, std::vector<uint8_t>(8, 255)}));
    ScriptedPicker::Use().choice = app.hosts.folder / "banner.png";
    String banner = AppData::Repository::GetHash(Files::Read(app.hosts.folder / "banner.png"));
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    for (const char* way : {"Back", "Home"}) {
        router->Push([] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
        device.WaitFor("mine");
        device.Advance(1);
        device.TapOn(Assets::Edit.Get());  // in the last row
        WaitAndTap("Banner");
        WaitAndTap("Select");
        device.WaitFor(banner);
        device.TapOn(Assets::VantrelLeft.Get());
        WaitAndTap(way);
        device.WaitFor(way == std::string_view("Home") ? "Play" : "mine");
        device.WaitUntil([&] { return AppData::Collections::Value().Get()[1]->bannerHash != "hash"; });  // its file is stored first
        device.Advance(2);
        auto collections = AppData::Collections::Value().Get();
        EXPECT_EQ(*collections[0], (AppData::Collection{"other", "other", nullptr, "hash"}));
        EXPECT_EQ(*collections[1], (AppData::Collection{"mine", "mine", nullptr, banner})) << way;
        AppData::Collections::Replace(1, AppData::Collection{"mine", "mine", nullptr, "hash"});
        router->BackToHome();
        device.Advance(1);
    }
}

TEST_F(SourcesTest, ANewCollectionWaitsForRoomForItsBanner) {
    Files::Write(app.hosts.folder / "banner.png", Draw::EncodePng({2, 1, std::vector<uint8_t>(8, 255)}));
    ScriptedPicker::Use().choice = app.hosts.folder / "banner.png";
    Routing::StepResult<AppData::Collection> made;
    Routing::StepChain(router).Step([] { return CreateCollection(); }, made).Complete([] {});
    WaitAndTap("Enter collection name...");
    device.Type("  ");  // blanks are a valid name
    WaitAndTap("Banner");
    WaitAndTap("Select");
    device.WaitFor(AppData::Repository::GetHash(Files::Read(app.hosts.folder / "banner.png")));
    {
        FullDisk full;
        WaitAndTap("Next");
        WaitAndTap("Cancel");
    }
    WaitAndTap("Next");
    device.WaitUntil([&] { return !made.Value().id.IsNull(); });
    EXPECT_TRUE(AppData::Repository::Has(made.Value().bannerHash));
}
