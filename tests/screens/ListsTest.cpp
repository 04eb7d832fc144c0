// Lists of items, and the pages that lead to them: of servers, where items are found, shared and chosen, and of collections,
// where they are put in order and removed.
#include <gmock/gmock.h>

#include "AppData/Blacklist.h"
#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Audio/MenuMusic.h"
#include "Browsing/Forms.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "loop/Display.h"
#include "loop/Window.h"
#include "support/Rows.h"
#include "support/SampleItems.h"
#include "support/Sounds.h"
#include "support/StartedApp.h"
#include "text/ShownText.h"

using namespace Vantrel;
using namespace Vantrel::Routes;
using testing::Contains, testing::Not;

namespace {

class ListsTest : public testing::Test {
protected:
    StartedApp app{800, 1800};
    Device& device = app.device;
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate();

    static Source ClientOf(const Testing::ContentServer& server) {
        return New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    }
    // Five pages of levels. The first level needs a later version of the program.
    static Testing::Content MakeManyLevels() {
        Testing::Content content;
        for (int i = 0; i < 100; ++i) {
            auto level = content.MakeItem("levels", "l" + std::to_string(i));
            level["title"] = "Item " + std::to_string(i);
            if (i == 0) level["version"] = 99;
            content.AddItem("levels", level);
        }
        return content;
    }
    void WaitAndTap(const String& text) {
        device.WaitAndTap(text);
        device.Advance(1);
    }
    void TapBeside(const char* title, const Handle<Draw::Texture>& button) {
        Vantrel::TapBeside(device, title, button);
        device.Advance(0.5);
    }
    // Of several equal texts, taps the one with this number, counted from the top of the screen.
    void Tap(const String& text, int number) {
        std::vector<Vector2> places;
        Scene::Object::Find("Canvas")->ForEach<Text::ShownText>([&](Text::ShownText& shown) {
            auto& object = shown.GetObject();
            if (shown.text == text && object.IsActiveInScene()) places.push_back(object.Place().Bounds().Center());
        });
        std::ranges::sort(places, std::greater(), &Vector2::y);
        device.Tap(places.at(number));
        device.Advance(0.5);
    }
    void Tap(const Asset<Handle<Draw::Texture>>& icon) {
        device.TapOn(icon.Get());
        device.Advance(0.5);
    }
    void GoBack() {
        device.WaitUntil([this] { return !router->IsInTransition(); });
        device.PressKey(Loop::Key::Escape);
        device.Advance(1);
    }
    // Waits for a screen that shows this text, until it has come to rest.
    void WaitFor(const String& text) {
        device.WaitUntil([&] { return device.Shows(text) && !router->IsInTransition(); });
        device.Advance(1);
    }
    // What the titles of the items in view say after "Item ", from top to bottom.
    std::string Order() {
        std::map<float, std::string> words;
        for (auto& text : device.Texts()) {
            if (text.View().starts_with("Item ")) words[-device.Find(text).Place().Bounds().y] = text.ToStd().substr(5);
        }
        std::string order;
        for (auto& [place, word] : words) order += (order.empty() ? "" : " ") + word;
        return order;
    }
    // Another thread may have to read the collection before the list shows its new order.
    void WaitForOrder(const char* order) {
        device.WaitUntil([&] { return Order() == order; });
        device.Advance(0.5);
    }
    // Whether the server was asked for a file of this item, such as its "cover".
    static bool WasAskedFor(const Testing::ContentServer& server, const std::string& item, const std::string& file) {
        std::string path = "/vantrel/repository/" + Testing::HashOf(item + "/" + file);
        return std::ranges::count(server.Requests(), path, &Testing::Request::path) > 0;
    }
    // Waits for a request for a page of levels, and returns its queries without those that come with every request.
    std::string AwaitSearch(Testing::ContentServer& server) {
        std::string found;
        device.WaitUntil([&] {
            for (auto& line : server.TakeLines()) {
                if (line.contains("/levels/list?")) found = line.substr(line.find("Localization=en&") + 16);
            }
            return !found.empty();
        });
        return found;
    }
};

}  // namespace

TEST_F(ListsTest, ACollectionIsPutInOrderAndLosesNothingUnasked) {
    auto collection = New<Clients::CollectionClient>("mine");
    for (std::string name : {"test-skin", "c", "b", "a"}) {
        auto skin = *SampleItem(ItemType::Skin, name).As<Core::SkinItem>();
        skin.title = Join("Item ", name);
        if (name == "test-skin") skin.source = app.hosts.server.Address();
        collection->store.Save(skin, nullptr);
    }
    router->Push([&] { return ItemList({ItemType::Skin, collection, {}}); });
    WaitFor("Item a");
    TapBeside("Item b", Assets::AngleUp);
    WaitForOrder("b a c test-skin");
    TapBeside("Item a", Assets::AngleDown);
    WaitForOrder("b c a test-skin");

    TapBeside("Item c", Assets::XMark);
    EXPECT_TRUE(device.Shows("Are you sure to delete \"Item c\"?"));
    WaitAndTap("Cancel");
    EXPECT_EQ(Order(), "b c a test-skin");
    TapBeside("Item c", Assets::XMark);
    WaitAndTap("Confirm");
    WaitForOrder("b a test-skin");

    TapBeside("Item b", Assets::Refresh);  // has no server from which it could come again
    EXPECT_EQ(Order(), "b a test-skin");
    TapBeside("Item test-skin", Assets::Refresh);
    WaitFor("Title of test-skin");
    router->Push([&] { return ItemList({ItemType::Skin, collection, {{"random", "1"}}}); });
    device.WaitUntil([&] { return router->Routes().Value().Size() == 2 && !router->IsInTransition(); });
    device.Advance(1);
    TapBeside("Item b", Assets::AngleDown);  // would change an order that is not seen
    std::vector<String> kept;
    for (auto& entry : Storage::CollectionDataStore("mine").GetData().skins) kept.push_back(entry->item->Title());
    EXPECT_THAT(kept, testing::ElementsAre("Item b", "Item a", "Title of test-skin"));
}

TEST_F(ListsTest, AServersItemsAreSharedChosenAndTurnedOverPageByPage) {
    Testing::ContentServer server(MakeManyLevels());
    Audio::MenuMusic::Enable();
    router->Push([&] { return ItemList({ItemType::Level, ClientOf(server), {{"sort", "old & new"}}}); });
    device.WaitUntil([&] { return WasAskedFor(server, "l0", "bgm"); });
    Settings::Audio::PreviewBgm.Set({{false, true, true, true}});  // no music in lists
    WaitFor("Item 0");
    EXPECT_NO_THROW(device.Find(Assets::Exclamation.Get())) << "which this program cannot play";
    TapBeside("Item 1", Assets::Share);
    EXPECT_TRUE(device.Shows("Level Link Copied"));
    EXPECT_EQ(Loop::GetClipboard(), server.Address() + "/levels/l1");

    TapBeside("Item 1", Assets::Save);
    TapBeside("Item 2", Assets::CheckboxOff);
    EXPECT_TRUE(device.Shows("Save (2)"));
    TapBeside("Item 1", Assets::CheckboxOn);
    EXPECT_TRUE(device.Shows("Save (1)"));
    TapBeside("Item 2", Assets::CheckboxOn);
    EXPECT_THAT(device.Texts(), Not(Contains(testing::AnyOf("Save (0)", "Save (1)"))));

    // Where the button for the marked items will appear, the other half of a double tap must not press it.
    auto& scroll = *router->Routes().Get()[0].route.Get()->layout->ScrollV();
    Vector2 icon = device.FindAll(Assets::Save.Get()).back();
    scroll.SetOffset(scroll.View().Get().offset + 90 - icon.y);
    device.Advance(0.1);
    for (int i = 0; i < 2; ++i) device.Tap({icon.x, 90});
    device.Advance(1);
    EXPECT_TRUE(device.Shows("Save (1)"));
    scroll.SetOffset(scroll.View().Get().offset - 90 + icon.y);
    device.Advance(0.1);
    device.TapOn(Assets::CheckboxOn);

    // Writes the page into the field that shows the current one.
    auto jump = [&](const char* current, const char* page) {
        Tap(Assets::Hashtag);
        WaitAndTap(current);
        device.PressKey(Loop::Key::A, true);
        device.Type(page);
        device.PressKey(Loop::Key::Return);
        EXPECT_TRUE(device.Shows(" / 5"));
        WaitAndTap("Jump");
    };
    jump("1", "4");
    WaitFor("Item 60");
    Tap(Assets::Share);  // the list's own button, in front of those of its items
    EXPECT_TRUE(device.Shows("Levels Link Copied"));
    EXPECT_EQ(Loop::GetClipboard(), server.Address() + "/levels/list?sort=old%20%26%20new&page=3");
    Tap(Assets::AngleUp);
    WaitFor("Item 59");  // the end of the page before, which had not been loaded
    Tap(Assets::AngleUp);
    WaitFor("Item 40");
    Tap(Assets::AngleDown);
    WaitFor("Item 60");
    jump("4", "6");
    EXPECT_TRUE(device.Shows("Jump")) << "there is no such page";
    GoBack();
    Tap(Assets::AnglesUp);
    WaitFor("Item 0");
    EXPECT_FALSE(WasAskedFor(server, "l60", "bgm"));
}

TEST_F(ListsTest, MusicEndsWithItsListWhereverThatWasScrolled) {
    Testing::Content content;
    auto full = content.MakeItem("playlists", "full"), empty = content.MakeItem("playlists", "empty");
    full["levels"][0]["bgm"] = content.AddResource(Wav(std::string(48000 * 4 * 5, 10)));  // all samples are equal
    empty["levels"].clear();
    for (auto& playlist : {full, empty}) content.AddItem("playlists", playlist);
    Testing::ContentServer server(content);
    auto isHeard = [&] {
        device.RunFrame();
        auto sound = device.Heard(device.Time() - 1 / 64.0, device.Time());
        return std::ranges::all_of(sound, [](float sample) { return sample == 0xa0a / 32768.0f; });
    };
    Audio::MenuMusic::Enable();
    router->Push([&] { return ItemList({ItemType::Playlist, ClientOf(server), {}}); });
    device.WaitUntil(isHeard);
    Tap(Assets::AnglesDown);
    device.Advance(2);
    EXPECT_TRUE(isHeard()) << "until another item's music begins";
    router->RemoveAll();
    device.Advance(2);
    EXPECT_FALSE(isHeard());
}

TEST_F(ListsTest, ASearchIsDoneAgainFromWhatItFound) {
    auto content = Testing::Content::Sample();
    auto form = [](const char* type, const char* title) {
        return Testing::Json::parse(Format(R"({"type":"{0}","title":"{1}","requireConfirmation":false,"options":[
            {"type":"text","query":"title","name":"Called","required":false,"def":"","placeholder":"Name","limit":0,
             "shortcuts":[]},
            {"type":"slider","query":"minRating","name":"Harder than","required":false,"def":1,"min":1,"max":20,"step":1}]})",
            type, title).ToStd());
    };
    auto& info = content.Edit("vantrel/levels/info");
    info["quickSearchValues"] = "sort=newest";
    info["searches"] = Testing::Json::array({form("form", "By name")});
    info["sections"][0].update({{"title", "Hard ones"}, {"help", "Have a rest before."}, {"search", form("hard", "Hard")},
        {"searchValues", "type=hard&minRating=12"}});
    Testing::ContentServer server(content);
    router->Push([&] { return ItemInfo(ItemType::Level, ClientOf(server)); });
    WaitAndTap("Help");
    EXPECT_TRUE(device.Shows("Have a rest before."));
    GoBack();
    WaitAndTap("More");
    EXPECT_EQ(AwaitSearch(server), "type=hard&minRating=12&page=0");
    GoBack();
    WaitAndTap("Search");
    EXPECT_TRUE(device.Shows("12")) << "the section's own value";
    Tap("Search", 1);  // below the screen's title
    EXPECT_EQ(AwaitSearch(server), "type=hard&minRating=12&page=0");
    GoBack();  // past the form

    WaitAndTap("Advanced");
    WaitAndTap("Called");
    WaitAndTap("Name");
    device.Type("test");
    device.PressKey(Loop::Key::Return);
    Tap("Search", 3);  // below the button of the search by keywords
    WaitFor("By name, Called: test");
    EXPECT_EQ(AwaitSearch(server), "type=form&title=test&page=0");
    Tap(Assets::Search);
    WaitFor("Called");
    EXPECT_TRUE(device.Shows("test")) << "what was searched for";
    WaitAndTap("Keywords");
    WaitAndTap("Enter keywords...");
    device.Type("test title");
    device.PressKey(Loop::Key::Return);
    Tap("Search", 2);
    WaitFor("Keywords: test title");
    EXPECT_EQ(AwaitSearch(server), "type=quick&keywords=test%20title&sort=newest&page=0");
    Tap(Assets::Search);
    WaitFor("test title");
    GoBack();
    WaitAndTap("Keywords: test title");  // no longer limits the list
    EXPECT_EQ(AwaitSearch(server), "page=0");
    GoBack();
    EXPECT_TRUE(device.Shows("Called")) << "the list before has made way for the new one";
}

TEST_F(ListsTest, NothingIsToBeSeenOfWhatABlockedPlayerHasMade) {
    Testing::Content content;
    for (const char* kind : {"levels", "users"}) {
        auto item = content.MakeItem(kind, "Ann");
        item["tags"].push_back({{"title", "Loud"}});
        content.AddItem(kind, item);
        item = content.MakeItem(kind, "Bob");
        item[kind == std::string("users") ? "handle" : "author"] = "Bob#99";
        item["rating"] = 7;
        content.AddItem(kind, item);
    }
    Testing::ContentServer server(content);
    const std::pair<ItemType, std::vector<String>> lists[] = {
        {ItemType::Level, {"Title of Ann", "#Ann", "Ann#1234", "12.5", "Title of Ann-engine", "Loud"}},
        {ItemType::User, {"Title of Ann", "Loud"}}};
    for (auto& [kind, hidden] : lists) {
        AppData::Blacklist::Add("1234");
        router->Push([&] { return ItemList({kind, ClientOf(server), {}}); });
        WaitFor("Title of Bob");
        if (kind == ItemType::Level) {
            device.WaitUntil([&] { return WasAskedFor(server, "Bob", "cover"); });
            EXPECT_FALSE(WasAskedFor(server, "Ann", "cover"));
            EXPECT_TRUE(device.Shows("Some artists")) << "those of Bob's level";
        }
        auto before = device.Texts();
        for (auto& text : hidden) EXPECT_THAT(before, Not(Contains(text)));
        AppData::Blacklist::Remove("1234");
        device.Advance(1);
        EXPECT_THAT(device.Texts(), testing::IsSupersetOf(hidden));
        if (kind == ItemType::Level) device.WaitUntil([&] { return WasAskedFor(server, "Ann", "cover"); });
        AppData::Blacklist::Add("1234");
        device.Advance(1);
        EXPECT_EQ(device.Texts(), before);
    }
}

TEST_F(ListsTest, AnItemIsChosenForAFormAndSentWithItsFiles) {
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    auto skin = SampleItem(ItemType::Skin, "own");
    Storage::CollectionDataStore("mine").Save(skin, nullptr);
    auto form = Json::Deserialize<ServerForm>(R"({"type":"f","title":"T","requireConfirmation":false,"options":[
        {"type":"collectionItem","query":"item","name":"Your skin","required":true,"itemType":"skin"}]})");
    ServerFormData sent;
    router->Push([&] {
        FormsRoute::Purpose purpose{Assets::Plus, "Purpose", Assets::Plus, Assets::Plus, {}, Assets::Check, "Send"};
        FormsContent content{{form}, {}, ClientOf(app.hosts.server)};
        return New<FormsRoute>(purpose, content)->OnNext([&](const ServerFormData& data) { sent = data; });
    });
    for (auto* text : {"Your skin", "Select", "Cancel"}) WaitAndTap(text);  // Cancel declines an offer of servers
    for (auto* text : {"Mine", "More", "Title of own"}) WaitAndTap(text);
    WaitFor("own");
    Tap(Assets::Undo);
    EXPECT_TRUE(device.Shows("None"));
    for (auto* text : {"Select", "Mine", "More", "Title of own"}) WaitAndTap(text);
    WaitFor("own");
    WaitAndTap("Send");
    ASSERT_TRUE(sent.values.Has("item"));
    EXPECT_EQ(*sent.values.Find("item"), Json::SerializeToString(skin));
    for (auto& hash : skin->GetHashes()) EXPECT_TRUE(sent.files.Has(hash));
}

TEST_F(ListsTest, ARandomListHasEachItemOnce) {
    auto collection = New<Clients::CollectionClient>("mine");
    for (int i = 0; i < 50; ++i) collection->store.Save(SampleItem(ItemType::Post, std::to_string(i)), nullptr);
    Display::SetSize(800, 16'000);  // so high that a whole page is seen
    router->Push([&] { return ItemList({ItemType::Post, collection, {{"random", "1"}}}); });
    std::set<String> titles;
    for (int page = 0; page < 3; ++page) {
        device.Advance(1);
        for (auto& text : device.Texts()) {
            if (text.View().starts_with("Title of ")) titles.insert(text);
        }
        device.TapOn(Assets::AngleDown.Get());
    }
    EXPECT_EQ(titles.size(), 50u);
}

TEST_F(ListsTest, AListThatIsOpenedFurtherOnGrowsAboveWithoutAJump) {
    Testing::ContentServer many(MakeManyLevels());
    router->Push([&] { return ItemList({ItemType::Level, ClientOf(many), {}, Ref(3)}); });
    WaitFor("Item 60");
    auto placeOf = [&](const char* text) { return device.Find(text).Place().Bounds().Center().y; };
    device.Press({400, 700});
    for (int y = 700; y > 500; y -= 20) device.Move({400, float(y)});
    float held = placeOf("Item 60");
    device.WaitFor("Item 59");
    EXPECT_NEAR(placeOf("Item 60"), held, 0.01);
    device.Release();
}

TEST_F(ListsTest, WhatASectionShowsMoreOfHasALastPage) {
    auto content = MakeManyLevels();
    content.Edit("vantrel/levels/info")["sections"][0]["searchValues"] = "";
    Testing::ContentServer many(content);
    router->Push([&] { return ItemInfo(ItemType::Level, ClientOf(many)); });
    WaitFor("Item 1");
    Tap(Assets::More);
    WaitFor("Item 1");
    Tap(Assets::AnglesDown);
    device.WaitFor("Item 80");
}

TEST_F(ListsTest, AListLoadsThePageThatWasAskedForOrItsLast) {
    Testing::ContentServer many(MakeManyLevels());
    ListTarget list{ItemType::Level, ClientOf(many), {}, Ref(7)};
    router->Push([list] { return ItemList(list); });
    WaitFor("Item 80");
    many.Hold("/vantrel/levels/list");
    device.TapOn(Assets::AnglesUp.Get());
    device.WaitUntil([&] { return many.Held() == 1; });
    Display::SetSize(1422, 800);  // the previous page is still shown, and laid out again
    device.Advance(0.1);
    many.Release("/vantrel/levels/list");
    device.WaitFor("Item 0");
    EXPECT_EQ(list.page.Value(), 0);
}

TEST_F(ListsTest, ThePageThatFailedIsAskedForAgainByItsButton) {
    Testing::ContentServer many(MakeManyLevels());
    router->Push([&] { return ItemList({ItemType::Level, ClientOf(many), {}}); });
    WaitFor("Item 0");
    many.ServeNext("/vantrel/levels/list", {500, R"({"message":"Full"})"});
    Tap(Assets::AngleDown);
    WaitAndTap("Cancel");
    Tap(Assets::AngleDown);
    device.WaitFor("Item 20");
}
