#include <gtest/gtest.h>

#include "Account/Account.h"
#include "AppData/Blacklist.h"
#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "AppData/UserState.h"
#include "Assets/Assets.h"
#include "Clients/ServiceClient.h"
#include "Routing/MainRouter.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "Theme/ContentSystem.h"
#include "loop/FrameLoop.h"
#include "support/FullDisk.h"
#include "support/Rows.h"
#include "support/SampleItems.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

class AccountTest : public testing::Test {
protected:
    StartedApp app{800, 3000};  // so high that nothing has to be scrolled
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Testing::AccountService& service = app.hosts.account;
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Main(true)->Activate()->Push(Account);

    ~AccountTest() override {
        router->RemoveAll();
        device.Advance(1);
    }

    void WaitAndTap(const String& text) {
        device.WaitAndTap(text);
        device.Advance(1);
    }
    // Replaces the text of a field.
    void Write(const String& before, const std::string& text) {
        device.TapOn(before);
        device.PressKey(Loop::Key::A, true);
        device.Type(text);
        device.Advance(0.5);
    }
    void WaitForScreens(int count) {
        device.WaitUntil([&] { return router->Routes().Value().Size() == count && !router->IsInTransition(); });
    }
    std::vector<Testing::Request> Asked(const std::string& path) {
        auto asked = server.Requests();
        std::erase_if(asked, [&](auto& request) { return request.path != path; });
        return asked;
    }

    // Signs in as a browser does: the first link on the page leads back into the program.
    std::string SignInOutside() {
        auto page = Web::HttpRequest::Get(Loop::OpenedOutside());
        page.Send();
        device.WaitUntil([&] { return page.IsDone(); });
        std::string link = Testing::AccountService::LinkOn(*page.Body());
        Loop::SendMessage("ReceiveDeepLink", link);
        return link;
    }
};

}  // namespace

TEST_F(AccountTest, TheBrowserSignsInOnceAndTheProfileFollows) {
    auto isKept = [](const char* what) { return Files::ReadLatest(Files::DataFolder::Path("AppData", what)).has_value(); };
    for (auto [provider, page] : {std::pair("Apple", "/login/apple/"), {"WeChat", "/login/wechat/"}, {"Google", "/login/google/"}}) {
        WaitAndTap(Join("Sign in with ", provider));
        device.WaitUntil([&] { return Loop::OpenedOutside().contains(page); });
    }
    EXPECT_TRUE(isKept("Login"));
    server.Hold("/user/login/google");
    std::string link = SignInOutside();
    device.WaitUntil([&] { return server.Held() == 1; });
    device.Advance(1);
    device.TapOn(Assets::VantrelLeft.Get());
    device.Advance(1);
    EXPECT_FALSE(device.Shows("Refresh")) << "a second time, the link would count for nothing";
    server.Release("/user/login/google");
    device.WaitFor("Edit Name");
    WaitForScreens(2);
    EXPECT_FALSE(isKept("Login"));
    EXPECT_TRUE(isKept("User"));
    EXPECT_EQ(Asked("/user/login/google").size(), 1u);

    Loop::SendMessage("ReceiveDeepLink", link);
    WaitAndTap("Cancel");
    WaitForScreens(2);
    EXPECT_EQ(Asked("/user/login/google").size(), 1u) << "nobody waits for this answer any more";

    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Sign out");
    EXPECT_TRUE(device.Shows("#0042")) << "the screen below has followed";
    WaitAndTap("Sign out");
    device.WaitFor("Sign in with Apple");
    EXPECT_FALSE(isKept("User"));
    EXPECT_EQ(Asked("/user/logout").size(), 1u);
}

TEST_F(AccountTest, WhomTheServiceDoesNotKnowIsSignedOut) {
    app.hosts.SignIn();
    server.ServeNext("/user/info", {401, R"({"message":"Sign in"})"});
    router->Push(Account);
    WaitAndTap("Cancel");  // closes the message that the sign-in has expired
    EXPECT_TRUE(device.Shows("Sign in with Apple"));
    WaitAndTap("Retry");
    device.WaitUntil([&] { return Asked("/user/info").size() == 2; });
    EXPECT_NE(Asked("/user/info")[0].Header("vantrel-user-token"), "");
    EXPECT_EQ(Asked("/user/info")[1].Header("vantrel-user-token"), "");
    WaitAndTap("Cancel");
    WaitAndTap("Cancel");
}

TEST_F(AccountTest, IsDeletedOnlyWhileItsScreenIsThereAndOnceTheUserHasAgreed) {
    app.hosts.SignIn();
    for (bool isLeft : {true, false}) {
        router->Push(Account);
        WaitAndTap("Delete");
        if (isLeft) router->BackToHome();
        else for (auto* text : {"Cancel", "Delete", "Confirm"}) WaitAndTap(text);
        device.Advance(1);
        if (isLeft) EXPECT_FALSE(device.Shows("Confirm"));
    }
    device.WaitFor("Sign in with Apple");
    EXPECT_EQ(Asked("/user/delete").size(), 1u);
}

TEST_F(AccountTest, AWebPageLearnsWhoTheUserIsOnceTheUserHasSignedInAndAgreed) {
    server.ServeNext("/door", {500, "{}"});
    Loop::SendMessage("ReceiveDeepLink", "vantrel://external-login" + server.Address().substr(6) + "/door");
    WaitAndTap("Account");
    WaitAndTap("Sign in with Apple");
    SignInOutside();
    device.WaitFor("Edit Name");
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);  // closes the profile

    device.WaitFor(Join("You are signing in to external service:\n", server.Address(), "/door\n\nSign in as \"Ann#0042\"?"));
    WaitAndTap("Confirm");
    WaitAndTap("Retry");
    device.WaitFor("Server response: Welcome, Ann!");
    auto posts = Asked("/door");
    ASSERT_EQ(posts.size(), 2u);
    EXPECT_EQ(posts[0].body, posts[1].body);
    EXPECT_EQ(Asked("/user/authenticate/external").size(), 1u);
    WaitAndTap("Ok");
    WaitForScreens(1);
}

TEST_F(AccountTest, AWebPageThatTheUserHasLeftAsksNothing) {
    Loop::SendMessage("ReceiveDeepLink", "vantrel://external-login" + server.Address().substr(6) + "/door");
    device.WaitFor("Cancel");
    device.Advance(1);
    router->BackToHome();  // the popup stays
    WaitAndTap("Account");
    device.WaitFor("Sign in with Apple");
    app.hosts.SignIn();
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.Advance(2);
    EXPECT_FALSE(device.Shows("Confirm"));
}

TEST_F(AccountTest, OnesOwnProfileIsEditedAndTheServiceKeepsIt) {
    app.hosts.ServeInfo("1.0.0", {"Red"}, "1");
    auto update = Content::ContentSystem::UpdateContent({});
    device.WaitUntil([&] { return update.IsDone(); });
    app.hosts.SignIn();
    AppData::Blacklist::Add("0042");  // must not hide one's own profile
    OpenProfile(router, "Ann", "0042");
    auto confirm = [&](int edits) {
        WaitAndTap("Confirm");
        device.WaitFor("Edit Avatar");  // the profile again
        WaitForScreens(2);
        auto isEdit = [](auto& request) { return request.path.starts_with("/user/edit"); };
        EXPECT_EQ(std::ranges::count_if(server.Requests(), isEdit), edits);
    };
    WaitAndTap("Edit Name");
    Write("Ann", " Ann ");
    device.TapOn("Confirm");
    device.Advance(1);
    Write(" Ann ", " Anna ");
    confirm(1);

    WaitAndTap("Edit Avatar");
    WaitAndTap("Foreground");
    WaitAndTap("Heart");
    WaitAndTap("Foreground Color");
    Write("#FF8800", "#123456");
    WaitAndTap("Background Color");
    Write("#FFFFFF", "#654321");
    confirm(2);
    WaitAndTap("Edit Avatar");
    WaitAndTap("Foreground");
    WaitAndTap("Avatar");
    WaitAndTap("Red");
    device.TapOn("Fish");  // can't be seen in a theme's picture
    confirm(3);
    WaitAndTap("Edit Banner");
    WaitAndTap("Red");
    confirm(4);
    WaitAndTap("Edit");
    WaitAndTap("Enter about me...");
    device.Type("I play at night.");
    confirm(5);

    EXPECT_EQ(service.Profile(), Testing::Json::parse(R"({"id":"7","handle":"0042","name":"Anna","avatarType":"theme-Red",
        "avatarForegroundType":"heart","avatarForegroundColor":"#123456","avatarBackgroundType":"default",
        "avatarBackgroundColor":"#654321","bannerType":"theme-Red","aboutMe":"I play at night.","favorites":[]})"));
    TapBeside(device, "About Me", Assets::Copy);
    EXPECT_EQ(Loop::GetClipboard(), "I play at night.");
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Anna");
}

TEST_F(AccountTest, FavoritesAreFoundOnServersAndPutInOrder) {
    app.hosts.SignIn();
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    AppData::CustomServers::Add(AppData::CustomServer{server.Address(), "Test", nullptr, nullptr});
    OpenProfile(router, "Ann", "0042");
    std::string place = "vantrel" + server.Address().substr(4), level = place + "/levels/test-level", skin = place + "/skins/test-skin";
    auto expect = [&](const std::vector<String>& favorites) {
        device.WaitUntil([&] { return AppData::UserState::Profile().Value()->favorites.Items() == favorites; });
        device.Advance(1);
    };
    auto add = [&](const char* kind, const char* title) {
        WaitAndTap("Add");
        WaitAndTap("Test");
        WaitAndTap(kind);
        WaitAndTap(title);
        WaitForScreens(2);
    };
    auto content = Testing::Content::Sample();
    content.SetSource(server.Address().substr(strlen("http://")));  // as some servers name themselves
    server.Serve("/vantrel/skins/info", {200, content.documents["vantrel/skins/info"].dump()});
    add("Levels", "Title of test-level");
    expect({level});
    add("Skins", "Title of test-skin");
    expect({level, skin});
    auto tapBeside = [&](const char* title, const Handle<Draw::Texture>& button) {
        device.WaitFor(title);  // each change loads the cards anew
        device.Advance(1);
        TapBeside(device, title, button);
    };
    tapBeside("Title of test-skin", Assets::AngleUp);
    expect({skin, level});
    tapBeside("Title of test-skin", Assets::AngleDown);
    expect({level, skin});
    tapBeside("Title of test-skin", Assets::XMark);
    expect({level});

    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Storage::CollectionDataStore("mine").Save(SampleItem(Core::ItemType::Skin, "own-skin"), nullptr);
    WaitAndTap("Add");
    WaitAndTap("Mine");
    WaitAndTap("Skins");
    WaitAndTap("Title of own-skin");  // nobody else could open it
    WaitAndTap("Cancel");
    router->BackToHome();
    device.Advance(1);
    expect({level});
    OpenProfile(router, "Ann", "0042");
    device.WaitFor("Title of test-level");
    Spawn(Clients::ServiceClient::EditFavorites(Array<String>{level, "a", "b", "c", "d"}, {}));  // those without a link count as well
    device.WaitUntil([&] { return AppData::UserState::Profile().Value()->favorites.Size() == 5; });
    device.Advance(1);
    device.TapOn("Add");
    device.Advance(1);
    WaitForScreens(2);
    EXPECT_TRUE(device.Shows("Add")) << "there is no room for a sixth";
}

TEST_F(AccountTest, OnesOwnProfileShowsWhatWasChangedOnAnotherScreen) {
    app.hosts.SignIn();
    OpenProfile(router, "Ann", "0042");
    device.WaitFor("Edit Avatar");
    Spawn(Clients::ServiceClient::EditAboutMe("I play at night.", {}));
    device.WaitFor("I play at night.");
}

TEST_F(AccountTest, ABlockedPlayerShowsNothingAndComesBackWithoutARequest) {
    auto ben = service.Profile("0043");
    ben["aboutMe"] = "Play with me!";
    ben["favorites"] = {"vantrel" + server.Address().substr(4) + "/levels/test-level"};
    server.Serve("/users/handle/0043", {200, ben.dump()});
    OpenProfile(router, "Ben", "0043");
    auto expectShown = [&](bool isShown) {
        for (const char* text : {"Ben", "#0043", "Play with me!", "Title of test-level"}) {
            EXPECT_EQ(device.Shows(text), isShown) << text;
        }
        EXPECT_EQ(device.Shows("No favorites."), !isShown);
        if (isShown) device.Find(Assets::AvatarFish);
        else EXPECT_THROW(device.Find(Assets::AvatarFish), Error);
    };
    device.WaitFor("Title of test-level");
    expectShown(true);
    for (const char* own : {"Edit", "Add", "Edit Name"}) EXPECT_FALSE(device.Shows(own));
    EXPECT_THROW(device.Find(Assets::AngleUp), Error);
    device.Advance(1);
    Vector2 button = device.Find("Block").Place().Bounds().Center();
    for (int tap = 0; tap < 2; ++tap) device.Tap(button);  // the second one must not hit "Unblock"
    device.Advance(1);
    expectShown(false);
    server.TakeLines();
    WaitAndTap("Unblock");
    device.WaitFor("Title of test-level");
    expectShown(true);
    for (auto& line : server.TakeLines()) EXPECT_FALSE(line.contains("/users/")) << line;
}

TEST_F(AccountTest, APlayerIsBlockedOnceThereIsRoomOnTheDisk) {
    OpenProfile(router, "Ben", "0043");
    device.WaitFor("Block");
    Files::FinishWrites();  // or there would be two errors
    {
        FullDisk full;
        WaitAndTap("Block");
        device.WaitFor("Retry");
        Files::FinishWrites();  // an attempt that began on the full disk could fail after the retry
    }
    WaitAndTap("Retry");
    device.WaitUntil([&] { return !device.Shows("Retry"); });
    EXPECT_FALSE(device.Shows("Ben"));
    EXPECT_TRUE(device.Shows("No favorites."));
}
