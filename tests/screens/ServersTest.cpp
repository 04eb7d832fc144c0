#include <gtest/gtest.h>

#include <future>

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Assets/Assets.h"
#include "Browsing/Forms.h"
#include "Browsing/SearchSummary.h"
#include "Clients/Collection/CollectionClient.h"
#include "Core/PostItem.h"
#include "Details/Details.h"
#include "Details/Saving.h"
#include "I18n/Routes.h"
#include "Json/Json.h"
#include "Routing/Layout.h"
#include "Routing/MainRouter.h"
#include "Servers/CollectionEditors.h"
#include "Servers/Servers.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "files/Files.h"
#include "files/Zip.h"
#include "loop/Window.h"
#include "support/FullDisk.h"
#include "support/LiveCounts.h"
#include "support/SampleItems.h"
#include "support/ScriptedPicker.h"
#include "support/StartedApp.h"
#include "web/Uri.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

class ServersTest : public testing::Test {
protected:
    StartedApp app{800, 1422};
    Device& device = app.device;
    Testing::ContentServer server{Testing::Content::SampleServer()};
    Handle<Clients::CustomServerClient> source = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate();

    void WaitAndTap(const String& text) {
        device.WaitAndTap(text);
        device.Advance(1);
    }
    // Edits a server's address, and leaves the editor open.
    void ChangeAddress() {
        Settings::SettingsSystem::RemoveTip("CustomServerHelp");
        AppData::CustomServers::Add(AppData::CustomServer{"https://a.example", "a.example", nullptr, nullptr});
        router->Push([] { return SelectSource(Sources::Servers, Assets::Play, I18n::Routes.Selects.ToPlay); });
        device.WaitFor("a.example");
        device.Advance(1);
        device.TapOn(Assets::Edit.Get());  // in the last row
        WaitAndTap("Address");
        device.TapOn("https://a.example");
        device.PressKey(Loop::Key::End);
        device.Type("/new");
    }
    bool WasAskedFor(const std::string& part, Testing::ContentServer& asked) {
        for (auto& line : asked.TakeLines()) {
            if (line.contains(part)) return true;
        }
        return false;
    }
    bool WasAskedFor(const std::string& part) { return WasAskedFor(part, server); }
};

}  // namespace

TEST_F(ServersTest, ALevelIsFoundByItsWordsAndKeptInACollection) {
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    router->Push([&] { return ServerHome(source); });
    WaitAndTap("Levels");
    WaitAndTap("Enter keywords...");
    device.Type("comet chase");
    device.PressKey(Loop::Key::Return);
    device.WaitUntil([&] { return WasAskedFor("type=quick&keywords=comet%20chase&sort=newest&page=0"); });
    WaitAndTap("Comet Chase");
    WaitAndTap("Save");
    WaitAndTap("Next");
    Storage::CollectionDataStore store("mine");
    device.WaitUntil([&] { return store.GetData().levels.Size() == 1; });
    EXPECT_EQ(store.GetData().levels[0]->item->Title(), "Comet Chase");
}

TEST_F(ServersTest, WhoTapsAgainWhileTheDiskIsSlowSavesAServerOnce) {
    std::promise<void> disk;
    auto wait = [isFree = disk.get_future().share()] { isFree.wait(); };
    Files::ChangeLater(Files::DataFolder::Path("AppData", "CustomServers"), wait);
    int before = AppData::CustomServers::Value().Get().Size();
    router->Push([&] { return ServerHome(source); });
    for (int tap = 0; tap < 2; ++tap) WaitAndTap("Save");
    disk.set_value();
    device.WaitFor("Server Saved");
    EXPECT_EQ(AppData::CustomServers::Value().Get().Size(), before + 1);
}

TEST_F(ServersTest, TheBackKeyRightAfterATapLosesNothing) {
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    Source chosen;
    router->Push([&] {
        return SelectSource(Sources::All, Assets::Play, I18n::Routes.Selects.ToPlay)->OnNext([&](const Source& now) { chosen = now; });
    });
    device.WaitAndTap("Add");
    device.PressKey(Loop::Key::Escape);
    WaitAndTap("Enter custom server address...");
    device.Type(server.Address());
    WaitAndTap("Next");
    device.WaitUntil([&] { return bool(chosen); });
    EXPECT_EQ(chosen.As<Clients::CustomServerClient>()->address, String(server.Address()));
    EXPECT_EQ(router->Routes().Value().Size(), 1);
}

// Compares with a tenth as many buttons, since the machine may be slow or busy.
TEST_F(ServersTest, AHomeWithVeryManyButtonsOpensAndCloses) {
    auto measure = [this](int count) {
        std::string buttons = R"({"type":"configuration"})";
        for (int i = 1; i < count; ++i) buttons += R"(,{"type":"configuration"})";
        server.Serve("/vantrel/info", {200, R"({"title":"Many","buttons":[)" + buttons + R"(],"configuration":{"options":[]}})"});
        auto start = std::clock();
        auto page = New<Routing::MainRouter>()->Activate()->Push([this] { return ServerHome(source); });
        device.WaitFor("Configuration");
        device.WaitUntil([&] { return !page->IsInTransition(); });
        device.PressKey(Loop::Key::Escape);
        device.WaitUntil([&] { return page->Routes().Get().IsEmpty(); });
        return std::clock() - start;
    };
    auto few = measure(6'000);
    EXPECT_LT(measure(60'000), 30 * few);
}

TEST_F(ServersTest, WhatAServerLeavesBlankGoesByItsUsualName) {
    server.Serve("/vantrel/info", {200, R"({"title":" ","buttons":[{"type":"level","title":"","itemName":""},
        {"type":"post","title":"Other servers","itemName":"servers"}],"configuration":{"options":[]}})"});
    AppData::CustomServers::Add(AppData::CustomServer{source->address, "Lanterns"});
    router->Push([&] { return ServerHome(source); });
    WaitAndTap("Levels");
    device.WaitUntil([&] { return WasAskedFor("/levels/info"); });
    EXPECT_EQ(AppData::CustomServers::Value().Get().Items().back()->name, "Lanterns");
    device.WaitUntil([&] { return !router->IsInTransition(); });
    device.PressKey(Loop::Key::Escape);
    WaitAndTap("Other servers");
    device.WaitUntil([&] { return WasAskedFor("/posts/servers?"); });  // it leads to this item, not to all posts
    device.WaitFor("#servers");
}

TEST_F(ServersTest, AHomeIsSharedAndKeptAndLeadsToAllThatItOffers) {
    AppData::CustomServers::Add(AppData::CustomServer{server.Address(), "A name that it had before"});
    router->Push([&] { return ServerHome(source); });
    device.WaitFor("Levels, playlists and people to try everything with");
    EXPECT_TRUE(device.Shows("1")) << "a new post";
    auto get = source->GetServerInfo({});
    device.WaitUntil([&] { return get.IsDone(); });
    auto info = get.Result();
    WaitAndTap("Share");
    EXPECT_EQ(Loop::GetClipboard(), server.Address());
    WaitAndTap("Save");
    AppData::CustomServer now{server.Address(), info->title, info->description, info->banner->hash};
    device.WaitUntil([&] {  // until the banner is there
        auto servers = AppData::CustomServers::Value().Get().Items();
        return *servers.back() == now && *servers[servers.size() - 2] == now;
    });
    WaitAndTap("Tournament");
    device.WaitFor("One finger only");
}

TEST_F(ServersTest, AHomeKnowsWhoHasSignedInBehindIt) {
    app.hosts.SignIn();
    source = New<Clients::CustomServerClient>(nullptr, String(app.hosts.server.Address()));
    router->Push([&] { return ServerHome(source); });
    device.WaitFor("Sign In");
    router->Push([&] { return ItemInfo(ItemType::Skin, source); });
    device.WaitUntil([&] { return router->Routes().Get().Size() == 2 && !router->IsInTransition(); });
    auto login = source->Login({});
    device.WaitUntil([&] { return login.IsDone(); });
    device.PressKey(Loop::Key::Escape);
    device.WaitAndTap("Sign Out");
    device.WaitFor("Sign In");
    device.TapOn("Sign In");  // the other half of a double tap must not sign in again
    WaitAndTap("Sign In");
    WaitAndTap("Confirm");  // that it happens by itself from now on
    device.WaitFor("Sign Out");
    WaitAndTap("Configuration");
    WaitAndTap("Ok");  // closes a tip
    WaitAndTap("Auto Sign In");
    EXPECT_TRUE(device.Shows("ON"));
    device.PressKey(Loop::Key::Escape);
    WaitAndTap("Sign Out");
    device.WaitFor("Sign In");  // which no longer happens by itself
}

TEST_F(ServersTest, AServerIsSavedOnceThereIsRoomOnTheDisk) {
    router->Push([&] { return ServerHome(source); });
    device.WaitFor("Save");
    device.Advance(1);
    {
        FullDisk full;
        device.TapOn("Save");
        device.WaitFor("Retry");
        EXPECT_FALSE(device.Shows("Server Saved"));
    }
    device.WaitAndTap("Retry");
    device.WaitFor("Server Saved");
    EXPECT_TRUE(Files::Read(app.hosts.folder / "AppData/CustomServers").contains(server.Address()));
}

TEST_F(ServersTest, ALeaderboardBeginsWithItsBestAndShowsTheRestPageByPage) {
    auto content = Testing::Content::Sample();
    content.documents["vantrel/users/test-user"]["leaderboards"].push_back({{"name", "combo"}, {"title", "Best combo"}});
    Testing::ContentServer host(content);
    source = New<Clients::CustomServerClient>(nullptr, String(host.Address()));
    router->Push([&] { return ServerHome(source); });
    OpenItem(router, source, {ItemType::User, "test-user", ""});
    device.WaitUntil([&] { return WasAskedFor("/leaderboards/score?", host); });
    EXPECT_FALSE(WasAskedFor("/records/list", host));
    device.WaitFor("1000000");
    device.Advance(1);
    device.TapOn("More");  // of the last section
    device.WaitUntil([&] { return WasAskedFor("/leaderboards/score/records/list", host); });
    device.WaitFor("1 / 1");

    WaitAndTap("Arcade Score");
    WaitAndTap("Best combo");
    device.WaitUntil([&] { return WasAskedFor("/leaderboards/combo?", host); });
    router->Routes().Get()[1].route.Get()->layout->Refresh();  // keeps the choice
    device.WaitUntil([&] { return WasAskedFor("/leaderboards/combo?", host); });
}

TEST_F(ServersTest, AFormSendsWhatDiffersFromItsDefaultsOnceAllIsThatMust) {
    auto form = Json::Deserialize<Core::Server::ServerForm>(R"({"type":"advanced","title":"T","requireConfirmation":false,"options":[
        {"type":"text","query":"q","name":"Query","required":true,"def":"","placeholder":"Words","limit":0,"shortcuts":["&c"]},
        {"type":"slider","query":"r","name":"Rating","required":false,"def":10,"min":0,"max":40,"step":0.5},
        {"type":"toggle","query":"t","name":"Flag","required":false,"def":true},
        {"type":"select","query":"o","name":"Order","description":"How they come.","required":false,"def":"new",
         "values":[{"name":"new","title":"Newest"},{"name":"old","title":"Oldest"}]},
        {"type":"multi","query":"m","name":"Tags","required":false,"def":[true,true,true],
         "values":[{"name":"a","title":"A"},{"name":"b","title":"B"},{"name":"c","title":"C"}]}]})");
    String sent;
    router->Push([&] {
        FormsRoute::Purpose purpose{Assets::Plus, "Purpose", Assets::Plus, Assets::Plus, {}, Assets::Check, "Send"};
        FormsContent content{{form}, {{"type", "advanced"}, {"r", "19"}, {"t", "0"}}, source};
        return New<FormsRoute>(purpose, content)->OnNext([&](const ServerFormData& data) {
            sent = "";
            for (auto& [query, value] : data.values) sent = Join(sent, query, "=", value, ";");
        });
    });
    WaitAndTap("Send");
    WaitAndTap("Cancel");
    EXPECT_TRUE(sent.IsNull());
    WaitAndTap("Query");
    WaitAndTap("Words");
    device.Type("a b");
    for (auto* text : {"&c", "Query", "Rating"}) WaitAndTap(text);
    device.TapOn(Assets::AngleRight.Get());
    for (auto* text : {"Rating", "Order"}) WaitAndTap(text);
    EXPECT_TRUE(device.Shows("How they come."));
    for (auto* text : {"Oldest", "Order"}) WaitAndTap(text);
    WaitAndTap("Tags");
    WaitAndTap("B");
    WaitAndTap("Send");
    EXPECT_EQ(sent, "type=advanced;r=19.5;t=0;q=a b&c;o=old;m=a,c;");
}

TEST_F(ServersTest, GoingBackWhileAFormIsSentStopsThatAndKeepsIt) {
    Array<Shared<ServerForm>> forms{Json::Deserialize<ServerForm>(R"({"type":"t","title":"T","requireConfirmation":false,"options":[
        {"type":"text","query":"q","name":"Query","required":false,"def":"","placeholder":"Words","limit":0,"shortcuts":[]}]})")};
    router->Push([&] { return ServerHome(source); });
    device.WaitFor("Save");
    device.Advance(1);
    Spawn(CreateItem(ItemType::Post, forms, router->Routes().Get()[0].route.Get(), source, nullptr));
    for (auto* text : {"Query", "Words"}) WaitAndTap(text);
    device.Type("a b");
    server.Hold("/vantrel/posts/create");
    WaitAndTap("Create");
    device.WaitUntil([&] { return server.Held() == 1; });
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return server.HungUp() == 1; });
    device.Advance(1);
    ASSERT_TRUE(device.Shows("a b"));
    server.Release("/vantrel/posts/create");
    WaitAndTap("Create");
    device.WaitFor("Posts Created");
}

TEST_F(ServersTest, ASearchIsSummedUpByWhatDiffersFromItsDefaults) {
    Array<Shared<ServerForm>> forms{Json::Deserialize<ServerForm>(R"({"type":"advanced","title":"Advanced","requireConfirmation":false,"options":[
        {"type":"slider","query":"r","name":"Rating","required":false,"def":10,"min":0,"max":40,"step":0.5,"unit":"{0} stars"},
        {"type":"toggle","query":"t","name":"Flag","required":false,"def":true},
        {"type":"serverItem","query":"e","name":"Engine","required":false,"itemType":"engine","allowOtherServers":true,
         "def":{"address":"a","name":"road"}},
        {"type":"serverItems","query":"l","name":"Levels","required":false,"itemType":"level","allowOtherServers":true,"def":[],"limit":0}]})")};
    auto sum = [&](const char* query) { return SummarizeSearch(forms, Web::ReadQuery(query)); };
    EXPECT_EQ(sum("r=12"), nullptr);
    EXPECT_EQ(sum("type=quick&keywords=abc"), "Keywords: abc");
    EXPECT_EQ(sum("type=advanced&r=10&t=1"), "Advanced");
    EXPECT_EQ(sum("type=advanced&r=12&t=0&e=null&l=[{\"address\":\"a\",\"name\":\"b\"}]"),
        "Advanced, Rating: 12.0 stars, Flag: OFF, Engine: None, Levels: 1 Selected");
    EXPECT_EQ(sum("type=advanced&r=NaN&e={}&l=[null]"), "Advanced") << "what makes no sense is left out";
}

TEST_F(ServersTest, WhatTheUserWantsOfAServerGoesWithEveryRequest) {
    server.Serve("/vantrel/info", {200, R"({"title":"T","buttons":[{"type":"configuration"}],"configuration":{"options":[
        {"type":"toggle","query":"hints","name":"Hints","required":false,"def":true},
        {"type":"toggle","query":"news","name":"News","required":false,"def":true}]}})"});
    router->Push([&] { return ServerHome(source); });
    WaitAndTap("Configuration");
    WaitAndTap("Ok");  // closes a tip
    WaitAndTap("Hints");
    auto press = [&](Vector2 besideReset) {
        device.Tap(device.Find(Assets::Undo.Get()).Place().Bounds().Center() + besideReset);
        device.Advance(1);
        server.TakeLines();
        auto next = source->GetServerInfo({});
        device.WaitUntil([&] { return next.IsDone(); });
        auto line = server.TakeLines().back();
        return line.substr(line.find("&"));
    };
    EXPECT_EQ(press({-100, 0}), "&fallbackLocalization=en&hints=0");
    EXPECT_EQ(press({}), "&fallbackLocalization=en");

    auto below = router->Routes().Get().Items().back().id;
    router->Push([&] { return ServerHome(source); });  // as a link does
    device.WaitUntil([&] { return router->Routes().Get().Size() == 3 && !router->IsInTransition(); });
    WaitAndTap("Configuration");
    WaitAndTap("News");
    EXPECT_EQ(press({-100, 0}), "&fallbackLocalization=en&news=0");
    router->BackTo(below);
    device.WaitUntil([&] { return router->Routes().Get().Size() == 2 && !router->IsInTransition(); });
    WaitAndTap("Hints");
    EXPECT_EQ(press({-100, 0}), "&fallbackLocalization=en&news=0&hints=0");

    app.hosts.server.Serve("/list.json", {200, R"([{"name":"en","title":"English"},{"name":"de","title":"Deutsch"}])"});
    WaitAndTap("Fallback Language");
    WaitAndTap("Select");
    WaitAndTap("Deutsch");
    device.WaitFor("Deutsch");
    EXPECT_FALSE(device.Shows("ON")) << "both options have been switched off";
    server.TakeLines();
    auto next = source->GetServerInfo({});
    device.WaitUntil([&] { return next.IsDone(); });
    EXPECT_EQ(server.TakeLines().back(), "GET /vantrel/info?localization=en&fallbackLocalization=de&news=0&hints=0");
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return !server.TakeLines().empty(); });  // the home is shown in that language, too
}

TEST_F(ServersTest, ANewItemGoesToItsServerWithItsFilesAndIsShown) {
    constexpr const char* Hash = "a9993e364706816aba3e25717850c26c9cd0d89d";
    std::string file = app.hosts.folder / "file";
    Files::Write(file, std::string("abc"));
    ScriptedPicker::Use().choice = file;
    server.Serve("/vantrel/levels/info", {200, R"({"sections":[],"creates":[{"type":"new","title":"New","requireConfirmation":true,
        "options":[{"type":"file","query":"f","name":"Its file","required":true,"def":""}]}]})"});
    router->Push([&] { return ItemInfo(ItemType::Level, source); });
    WaitAndTap("Create");
    WaitAndTap("Its file");
    WaitAndTap("Select");
    device.WaitFor(Join(Hash, " 3 B"));
    for (const char* answer : {"Cancel", "Confirm"}) {
        EXPECT_FALSE(WasAskedFor("/levels/create"));
        WaitAndTap("Create");
        EXPECT_TRUE(device.Shows("Are you sure to submit \"New\"?"));
        WaitAndTap(answer);
    }
    device.WaitFor("#new-1");
    std::vector<std::string> sent;
    for (auto& request : server.Requests()) {
        if (request.path == "/vantrel/levels/info") sent.push_back("info");
        if (request.path == "/vantrel/levels/create") sent.push_back(request.body);
        if (request.path == "/vantrel/levels/upload") sent.push_back(request.parts[0].fileName + " " + request.parts[0].body);
    }
    EXPECT_EQ(sent, (std::vector<std::string>{"info", Join(R"({"values":"type=new&f=)", Hash, "\"}").ToStd(), Join(Hash, " abc").ToStd(), "info"}));
}

TEST_F(ServersTest, ANewRoomHasALinkForOthersBeforeItIsEntered) {
    app.hosts.SignIn();
    Testing::ContentServer host{Testing::Content()};
    host.accounts = &app.hosts.account;
    router->Push([&] { return ItemInfo(ItemType::Room, New<Clients::CustomServerClient>(nullptr, String(host.Address()))); });
    WaitAndTap("Create");
    WaitAndTap("Share");
    EXPECT_EQ(Loop::GetClipboard(), host.Address() + "/rooms/r1");
    WaitAndTap("Create");
    device.WaitFor("Connected.");
    auto requests = host.Requests();
    auto entry = std::ranges::find(requests, "/vantrel/rooms/r1", &Testing::Request::path);
    ASSERT_NE(entry, requests.end());
    EXPECT_EQ(entry->queries["type"], "room") << "the form's answers";
    EXPECT_NE(entry->Header("vantrel-room-key"), "") << "only who has created the room has its key";
}

TEST_F(ServersTest, ScreensLeaveNothingBehind) {
    router->Push([&] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
    WaitAndTap("Cancel");
    auto levels = source->GetList(ItemType::Level, {}, {}, {});
    device.WaitUntil([&] { return levels.IsDone(); });
    auto level = levels.Result()->items[0];
    struct {
        const char* text;  // appears once the screen has loaded
        std::function<void()> open;
    } const screens[] = {
        {"Tournament", [&] { router->Push([&] { return ServerHome(source); }); }},
        {"Advanced", [&] { router->Push([&] { return ItemInfo(ItemType::Level, source); }); }},
        {"Comet Chase", [&] { router->Push([&] { return ItemList({ItemType::Level, source, {}}); }); }},
        {"For the first steps", [&] { OpenItem(router, source, level); }},
    };
    for (auto& [text, open] : screens) {
        // Objects that are kept for later visits may come only after a late answer. Leaked ones increase in every round.
        LiveCounts before;
        int rounds = 0;
        do {
            before = {};
            open();
            device.WaitFor(text);
            device.Advance(1);
            device.PressKey(Loop::Key::Escape);
            device.Advance(2);
        } while (!(LiveCounts() == before) && ++rounds < 10);
        EXPECT_LT(rounds, 10) << text << ": " << before << ", then " << LiveCounts();
    }
}

TEST_F(ServersTest, ACollectionAsksOnceWhetherToUpdateIt) {
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Storage::CollectionDataStore store("mine");
    store.SetShouldUpdate(true);
    auto open = [&] { router->Push([] { return ServerHome(New<Clients::CollectionClient>("mine")); }); };
    open();
    WaitAndTap("Cancel");
    EXPECT_FALSE(store.GetData().shouldUpdate);
    open();
    device.Advance(2);
    for (auto& text : device.Texts()) EXPECT_NE(text, "Cancel");

    auto skin = *SampleItem(ItemType::Skin, "test-skin").As<Core::SkinItem>();
    skin.title = "Old";
    skin.source = app.hosts.server.Address();
    store.Save(skin, nullptr);
    store.SetShouldUpdate(true);
    open();
    WaitAndTap("Confirm");
    device.WaitUntil([&] { return store.GetData().skins[0]->item->Title() == "Title of test-skin"; });
}

TEST_F(ServersTest, WhoCancelsOneUpdateIsNotAskedForTheOthers) {
    Storage::CollectionDataStore store("mine");
    Testing::LocalServer gone;
    for (const char* name : {"a", "b", "c"}) {
        auto skin = *SampleItem(ItemType::Skin, name).As<Core::SkinItem>();
        skin.source = gone.Address();
        store.Save(skin, nullptr);
    }
    router->Push([] { return ServerHome(New<Clients::CollectionClient>("mine")); });
    for (bool isReachable : {false, true}) {
        gone.SetHandler([=](auto&) {
            if (!isReachable) std::this_thread::sleep_for(std::chrono::milliseconds(1100));
            return Testing::Answer{.status = 404, .close = !isReachable};
        });
        gone.TakeLines();
        WaitAndTap("Update");
        WaitAndTap("Cancel");
        device.WaitUntil([&] { return router->Routes().Get().Size() == 1; });
        EXPECT_EQ(gone.TakeLines().size(), isReachable ? 4u : 2u) << "then one with a question";
        device.Advance(1);
    }
    EXPECT_EQ(std::ranges::count(device.Texts(), "Cancel"), 0);

    auto other = *SampleItem(ItemType::Skin, "d").As<Core::SkinItem>();
    other.source = server.Address();
    store.Save(other, nullptr);
    gone.SetHandler([](auto&) { return Testing::Answer{.close = true}; });
    WaitAndTap("Update");
    device.WaitFor("Cancel");
    EXPECT_TRUE(device.Shows("#d")) << "servers that are out of reach come last";
}

TEST_F(ServersTest, ManyItemsAreUpdatedOnOneScreenThatOnePressLeaves) {
    Testing::Content content;
    for (const char* name : {"b", "c"}) content.AddItem("skins", content.MakeItem("skins", name));
    Testing::ContentServer otherServer(content);
    Storage::CollectionDataStore store("mine");
    for (const char* name : {"c", "b", "gone"}) {
        auto skin = *SampleItem(ItemType::Skin, name).As<Core::SkinItem>();
        skin.title = "Old";
        skin.source = otherServer.Address();
        store.Save(skin, nullptr);
    }
    auto isNew = [&](int place) { return store.GetData().skins[place]->item->Title() != "Old"; };
    router->Push([] { return ServerHome(New<Clients::CollectionClient>("mine")); });
    otherServer.Hold("/vantrel/skins/c");
    WaitAndTap("Update");
    device.WaitUntil([&] { return otherServer.Held() == 1; });
    EXPECT_TRUE(isNew(1));
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Export");
    otherServer.Release("/vantrel/skins/c");
    device.Advance(1);
    EXPECT_EQ(router->Routes().Get().Size(), 1);
    EXPECT_FALSE(isNew(2));

    WaitAndTap("Update");
    device.WaitFor("Cancel");
    EXPECT_TRUE(isNew(2)) << "one that is gone keeps no other from its update";
    WaitAndTap("Cancel");
    device.WaitUntil([&] { return router->Routes().Get().Size() == 1; });

    FullDisk full;
    WaitAndTap("Update");
    device.WaitFor("Cancel");
    EXPECT_FALSE(device.Shows("Retry")) << "that there is no room is told before anything is asked";
}

TEST_F(ServersTest, ChosenItemsAreSavedAndThoseThatWereLeftStayChosen) {
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::FavoriteCollection.Set("mine");
    Testing::Content content;
    for (const char* name : {"a", "b"}) content.AddItem("skins", content.MakeItem("skins", name));
    Testing::ContentServer otherServer(content);
    auto client = New<Clients::CustomServerClient>(nullptr, String(otherServer.Address()));
    router->Push([&] { return ItemList({ItemType::Skin, client, {}}); });
    device.WaitFor("Title of a");
    device.Advance(1);
    device.TapOn(Assets::Save.Get());
    device.TapOn(Assets::CheckboxOff.Get());
    router->Routes().Get()[0].route.Get()->layout->Refresh();
    std::string path = "/vantrel/skins/";
    for (const char* name : {"a", "b"}) otherServer.Hold(path + name);
    WaitAndTap("Save (2)");
    WaitAndTap("Next");
    device.WaitUntil([&] { return otherServer.Held() == 1; });
    bool isAFirst = otherServer.Requests().back().path.ends_with("a");
    otherServer.Release(path + (isAFirst ? "a" : "b"));
    Storage::CollectionDataStore store("mine");
    device.WaitUntil([&] { return store.GetData().skins.Size() == 1 && otherServer.Held() == 1; });
    device.PressKey(Loop::Key::Escape);
    WaitAndTap("Save (1)");
    otherServer.Release(path + (isAFirst ? "b" : "a"));
    device.WaitAndTap("Next");
    device.WaitFor("Skin Saved");
    EXPECT_EQ(store.GetData().skins.Size(), 2);
    device.Advance(1);
    EXPECT_EQ(router->Routes().Get().Size(), 1);
}

// As when somebody adds an item while the user goes on to the next page.
TEST_F(ServersTest, AChosenItemIsChosenWhereverItComesAgain) {
    Testing::Content content;
    Testing::Json list{{"pageCount", 2}, {"items", Testing::Json::array({content.MakeItem("skins", "a")})}};
    server.Serve("/vantrel/skins/list", {200, list.dump()});
    router->Push([&] { return ItemList({ItemType::Skin, source, {}}); });
    device.WaitFor("Title of a");
    device.Advance(1);
    device.TapOn(Assets::AngleDown.Get());
    device.WaitUntil([&] { return std::ranges::count(device.Texts(), "Title of a") == 2; });
    device.Advance(1);
    device.TapOn(Assets::Save.Get());
    EXPECT_NO_THROW(device.Find(Assets::CheckboxOn.Get()));
    EXPECT_THROW(device.Find(Assets::CheckboxOff.Get()), std::exception);
}

// Saves levels from another server, whose content each test defines.
class SavingTest : public ServersTest {
protected:
    Testing::Content content;
    std::optional<Testing::ContentServer> otherServer;
    Handle<Clients::CustomServerClient> client;
    Ref<Items> chosen;
    bool isOver = false;

    void Choose() {
        otherServer.emplace(content);
        client = New<Clients::CustomServerClient>(nullptr, String(otherServer->Address()));
        router->Push([&] { return ServerHome(source); });
        auto list = client->GetList(ItemType::Level, {}, {}, {});
        device.WaitUntil([&] { return list.IsDone(); });
        auto levels = list.Result()->items.Items();
        std::ranges::sort(levels, {}, [](auto& level) { return level->Name(); });
        chosen = Ref(Items(levels));
    }
    void BeginToSave(const String& collection) {
        isOver = false;
        router->Push([=, this] {
            return SaveItems(collection, chosen, client)->OnNext([this](bool) { isOver = true; });
        });
    }
    void WaitForEnd() {
        device.WaitUntil([this] { return isOver; });
    }
};

TEST_F(SavingTest, WhateverCanBeHadIsThereBeforeTheFirstQuestion) {
    Testing::LocalServer music;
    music.SetHandler([](const Testing::Request& request) {
        if (request.path.ends_with("good")) return Testing::Answer{200, request.path};
        if (request.path.ends_with("gone")) return Testing::Answer{404};
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        return Testing::Answer{.close = true};
    });
    int number = 0;
    for (std::string kind : {"good", "down", "slow", "good", "gone", "good"}) {
        auto level = content.MakeItem("levels", std::to_string(++number));
        std::string host = kind == "down" ? "http://127.0.0.1:9" : music.Address();  // nobody listens there
        level["bgm"] = {{"url", host + "/" + std::to_string(number) + kind}};
        content.AddItem("levels", level);
    }
    Choose();
    BeginToSave("mine");
    WaitAndTap("Cancel");
    WaitForEnd();
    EXPECT_EQ(Storage::CollectionDataStore("mine").GetData().levels.Size(), 3);
    EXPECT_EQ(chosen.Get().Size(), 3);
}

TEST_F(SavingTest, WhatAFullDiskMayLoseStaysChosen) {
    for (const char* name : {"a", "b", "c"}) content.AddItem("levels", content.MakeItem("levels", name));
    Choose();
    auto all = chosen.Get();
    BeginToSave("mine");  // stores their files
    WaitForEnd();
    EXPECT_TRUE(chosen.Get().IsEmpty());

    std::string file = Files::DataFolder::Path("Collections", "other");
    chosen.Set(all);
    {
        FullDisk full;
        BeginToSave("other");
        WaitAndTap("Cancel");
        WaitForEnd();
        EXPECT_EQ(chosen.Get(), all);

        otherServer->Hold("/vantrel/levels/c");
        BeginToSave("other");
        device.WaitUntil([&] { return otherServer->Held() == 1 && !router->IsInTransition(); });
        EXPECT_EQ(chosen.Get().Size(), 1);
        device.PressKey(Loop::Key::Escape);
        WaitAndTap("Cancel");
        device.WaitUntil([&] { return chosen.Get() == all; });
        EXPECT_FALSE(Files::Exists(file));
    }
    otherServer->Release("/vantrel/levels/c");
    BeginToSave("other");
    WaitForEnd();
    EXPECT_TRUE(chosen.Get().IsEmpty());
    EXPECT_TRUE(Files::Exists(file));
}

TEST_F(ServersTest, ADeletedItemLeavesItsCollectionsScreensAtOnce) {
    Storage::CollectionDataStore store("mine");
    for (int i = 21; i > 0; --i) {  // the last one has a page of its own
        Core::PostItem post;
        post.name = post.title = Format("Post {0}", i);
        post.author = "";
        post.tags = std::vector<Shared<Core::Tag>>();
        store.Save(Shared<Core::IItem>(post), nullptr);
    }
    auto collection = New<Clients::CollectionClient>("mine");
    Ref page(1);
    router->Push([&] { return ItemInfo(ItemType::Post, collection); });
    router->Push([&] { return ItemList({ItemType::Post, collection, {}, page}); });
    WaitAndTap("Post 21");
    device.WaitFor("Random");  // until then the button may still move
    WaitAndTap("Delete");
    WaitAndTap("Confirm");
    device.WaitUntil([&] { return !device.Shows("Delete"); });
    device.WaitFor("Post 20");
    device.Advance(1);
    EXPECT_EQ(page.Value(), 0) << "the page before";

    while (store.GetData().posts.Size() > 1) store.Remove(*store.GetData().posts[0]->item);  // as another screen might
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return device.Shows("Post 20") && !device.Shows("Post 18") && !device.Shows("Post 19"); });
}

TEST_F(ServersTest, ADeletedItemLeavesTheScreenOfAnotherFromWhichItWasOpened) {
    auto collection = New<Clients::CollectionClient>("mine");
    for (const char* name : {"a", "b"}) collection->store.Save(SampleItem(ItemType::Post, name), nullptr);
    OpenItem(router, collection, SampleItem(ItemType::Post, "a"));
    WaitAndTap("#b");
    WaitAndTap("Delete");
    WaitAndTap("Confirm");
    device.WaitUntil([&] { return device.Shows("Random") && !device.Shows("#b"); });
}

TEST_F(ServersTest, AnAddressIsEditedAlsoWhileItsServerTellsItsName) {
    ChangeAddress();
    AppData::CustomServers::UpdateTitleAndDescription("https://a.example", "Anemone", nullptr);  // as when a link opens it
    device.PressKey(Loop::Key::Escape);
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_EQ(*AppData::CustomServers::Value().Get().Items().back(),
        (AppData::CustomServer{"https://a.example/new", "Anemone", nullptr, nullptr}));
}

TEST_F(ServersTest, OpenEditorsKeepTheirChangesWhenTheWindowIsClosed) {
    ChangeAddress();
    AppData::Collections::Add(AppData::Collection{"mine", "Mine", "Old words", nullptr});
    auto write = [&](const String& field, const String& content, const std::string& typed) {
        router->Push([] { return EditCollection(AppData::Collections::Value().Get()[0]); });
        WaitAndTap(field);
        WaitAndTap(content);
        device.PressKey(Loop::Key::A, true);
        device.Type(typed);
    };
    write("Name", "Mine", "Ours");
    write("Description", "Old words", "New words");
    router = nullptr;
    app.Restart();
    EXPECT_EQ(*AppData::Collections::Value().Get()[0], (AppData::Collection{"mine", "Ours", "New words", nullptr}));
    EXPECT_EQ(AppData::CustomServers::Value().Get().Items().back()->address, "https://a.example/new");
}

TEST_F(ServersTest, PackagesBecomeCollectionsAndCollectionsPackages) {
    struct SavingPicker : ScriptedPicker {
        std::string saved, description;
        Task<bool> SaveCopy(std::string path, CancellationToken) override {
            saved = path;
            description = Files::ZipReader(path).Read("vantrel/package");
            co_return !choice.empty();
        }
    };
    auto picker = New<SavingPicker>();
    Files::FilePicker::Replace(picker);
    router->Push([] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
    WaitAndTap("Cancel");
    picker->choice = app.hosts.folder / "other.kvx";
    Testing::Content content;
    for (const char* name : {"a", "b"}) content.AddItem("posts", content.MakeItem("posts", name));
    for (auto& [lost, outcome] : {std::pair("b", "Package Imported, 1 Left Out"), {"a", "Failed to import package \"other.kvx\"."}}) {
        content.documents.erase(std::string("vantrel/posts/") + lost);
        std::filesystem::remove(picker->choice);
        Files::ZipWriter package(picker->choice);
        package.Add("vantrel/package", "{}");
        for (auto& [name, bytes] : content.Entries()) package.Add(name, bytes);
        package.Close();
        WaitAndTap("Import");
        device.WaitAndTap("Cancel");  // gives up what is lost
        device.WaitFor(outcome);
    }
    WaitAndTap("Cancel");
    Files::Write(picker->choice, "no package");
    WaitAndTap("Import");
    device.WaitFor("Failed to load package \"other.kvx\".\n\nYour package may be unsupported or corrupted.");
    WaitAndTap("Cancel");
    device.WaitFor("Import");
    EXPECT_EQ(AppData::Collections::Value().Get().Size(), 1) << "that with the other item";

    picker->choice = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "samples.kvx";
    device.WaitAndTap("Import");
    device.WaitFor("Package Imported");
    auto& collections = AppData::Collections::Value().Get();
    ASSERT_EQ(collections.Size(), 2);
    EXPECT_GT(Storage::CollectionDataStore(collections[1]->id).GetData().levels.Size(), 0);

    router->Push([&] {
        return ServerHome(New<Clients::CollectionClient>(collections[1]->id, R"(##LOCALIZE:{"en":"My Songs: Vol.2"})"));
    });
    for (const char* place : {"", "anywhere"}) {
        picker->choice = place;
        WaitAndTap("Export");
        if (picker->choice.empty()) {
            for (auto* text : {"Mode", "Full"}) WaitAndTap(text);
        }
        WaitAndTap("Export");
        device.WaitUntil([&] { return !picker->saved.empty(); });
        EXPECT_TRUE(std::exchange(picker->saved, "").ends_with("/My-Songs-Vol-2.kvx"));
        EXPECT_EQ(picker->description, picker->choice.empty() ? R"({"shouldUpdate":false})" : R"({"shouldUpdate":true})");
        device.WaitFor("Levels");
        auto texts = device.Texts();
        EXPECT_EQ(std::ranges::count(texts, "Package Exported"), picker->choice.empty() ? 0 : 1);
    }
}

// It may take long to open, and until it is closed, no other dialogue can open.
TEST_F(ServersTest, ADialogForFilesClosesWithItsScreen) {
    struct WaitingPicker : ScriptedPicker {
        Task<std::string> PickFile(CancellationToken token) override {
            struct Open {
                bool& flag;
                explicit Open(bool& isOpen) : flag(isOpen) { flag = true; }
                ~Open() { flag = false; }
            } open(isBusy);
            co_await Frame::Until([] { return false; }, token);
            co_return "";
        }
    };
    auto picker = New<WaitingPicker>();
    Files::FilePicker::Replace(picker);
    router->Push([] { return SelectSource(Sources::Collections, Assets::Save, I18n::Routes.Selects.ToSave); });
    WaitAndTap("Cancel");
    WaitAndTap("Import");
    device.WaitUntil([&] { return picker->isBusy; });
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([&] { return !picker->isBusy; });
}
