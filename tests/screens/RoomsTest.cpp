#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Details/Details.h"
#include "Rooms/TabScreen.h"
#include "shell/Routing/RoutingFixture.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using testing::Contains;

namespace {

class RoomsTest : public testing::Test {
protected:
    StartedApp app;
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> home;

    RoomsTest() {
        app.hosts.SignIn();
        home = New<Routing::MainRouter>()->Activate()->Push([] { return New<Routing::SmallRoute>("home"); });
    }
    void Enter() {
        device.WaitFor("Body home");
        device.Advance(1);
        Handle<Clients::ServerClient> source = New<Clients::CustomServerClient>(nullptr, server.Address());
        Routes::OpenItem(home, source, {Core::ItemType::Room, "r1", "Ours"});
    }
    // What was sent counts only once the server has agreed, and a screen must have come to rest before it is tapped on.
    void WaitUntilRoom(const std::function<bool(const Testing::Json&)>& isSo) {
        device.WaitUntil([&] { return isSo(server.rooms.Snapshot("r1")); });
        device.Advance(1.1);
    }
    void Tap(const auto& shown) {
        device.TapOn(shown);
        device.Advance(1);
    }
    void WaitAndTap(const char* text) {
        device.WaitFor(text);
        device.Advance(1);
        Tap(text);
    }
};

}  // namespace

TEST_F(RoomsTest, ARoomTakesThePlaceOfTheOtherScreensUntilItIsLeft) {
    Enter();
    device.WaitFor("You are selecting...");
    device.WaitFor("Connected.");
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([] { return !Clients::IsInRoom(); });

    // Whoever turns back on the way in is in no room.
    server.Hold("/vantrel/rooms/r1");
    Enter();
    device.WaitUntil([&] { return server.Held() == 1; });
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Body home");
    server.Release("/vantrel/rooms/r1");
    device.WaitUntil([] { return !Clients::IsInRoom(); });
    Enter();
    device.WaitFor("You are selecting...");
}

TEST_F(RoomsTest, ARoundIsPlayedAndItsResultIsAmongTheScores) {
    Testing::ContentServer game(Testing::Content::FromPackage(SampleGame::File()));
    auto level = SampleGame().Levels()[0];
    Routes::Room room;
    Routing::GetScreens().roomTabs[0] = [&](const Routes::Room& joined) {
        room = joined;
        return Routes::PlayTab(joined);
    };
    Enter();
    device.WaitFor("Connected.");
    device.Advance(1);
    Tap(Assets::Chat.Get());  // there are other tabs, as the tip says that covers this one
    Tap(Assets::Play.Get());
    room->SendUpdateLevel(Core::Vil{game.Address(), level->name});
    device.WaitFor(level->title);
    WaitUntilRoom([&](auto& now) { return now["level"].is_object(); });
    WaitAndTap("Confirm");
    WaitUntilRoom([&](auto& now) { return now["status"] == "preparing"; });
    WaitAndTap("Ready");
    WaitAndTap("Cancel");  // nothing to configure before the first play
    WaitUntilRoom([&](auto& now) { return now["userStatuses"][0]["status"] == "ready"; });
    device.WaitFor("0 preparing, 1 ready, 0 skipped...");
    WaitAndTap("Start");
    device.WaitUntil([&] { return room->State().Get() == Clients::Multiplayer::MultiplayerClientState::Suspended; });
    device.Advance(3);
    device.TapOn(Assets::Menu.Get());
    device.Advance(0.5);
    Tap(Assets::XMark.Get());  // there is no pause in a room
    device.WaitFor("Grade");
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([this] { return std::ranges::count(device.Texts(), "Grade") == 0; });  // it shows zeros of its own

    WaitAndTap("0");
    EXPECT_THAT(device.Texts(), Contains("Arc Score"));
    auto commands = server.rooms.TakeCommands();
    auto find = [&](const char* type) {
        return std::ranges::find_if(commands, [&](auto& command) { return command["type"] == type; });
    };
    ASSERT_NE(find("startGameplay"), commands.end());
    ASSERT_NE(find("finishGameplay"), commands.end());
    EXPECT_EQ((*find("startGameplay"))["state"], (*find("finishGameplay"))["state"]);
    EXPECT_EQ((*find("startGameplay"))["level"]["name"], level->name.ToStd());
}

TEST_F(RoomsTest, EachTabShowsTheRoomAndChangesIt) {
    Enter();
    device.WaitFor("Tip: switch between tabs");
    device.Advance(1);
    Tap(Assets::Chat.Get());
    WaitAndTap("Glhf");
    device.WaitFor("Good luck, have fun!");
    Tap(Assets::Suggestions.Get());
    WaitAndTap("Lock");
    device.WaitFor("Unlock");
    Tap(Assets::Scoreboard.Get());
    device.WaitFor("Reset");
    Tap(Assets::Room.Get());
    device.WaitFor("Players");
    Tap(Assets::Play.Get());
    EXPECT_THAT(device.Texts(), testing::Not(Contains("Tip: switch between tabs")));
}
