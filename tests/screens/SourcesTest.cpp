// The screen on which players choose a server or a collection, and put both lists in order.
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Home/Home.h"
#include "Resources/Repository.h"
#include "Routing/MainRouter.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "draw/Picture.h"
#include "support/Rows.h"
#include "support/SampleItems.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct SourcesTest : testing::Test {
    StartedApp app{800, 3000};  // so high that nothing has to be scrolled
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate()->Push(Routes::Home);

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
    TapBeside("Noon", Assets::AngleUp);
    TapBeside("Evening", Assets::AngleDown);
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
