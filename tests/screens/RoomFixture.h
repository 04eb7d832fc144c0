// What the tests of rooms share: Ann enters a room of the test's own server, alone or after Ben.
#pragma once
#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Details/Details.h"
#include "Rooms/TabScreen.h"
#include "shell/Routing/RoutingFixture.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

namespace Vantrel {

class RoomFixture : public testing::Test {
protected:
    StartedApp app;
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> home;
    Routes::Room room;  // once the player has entered it
    Shared<Core::LevelItem> level = SampleGame().Levels()[0];

    explicit RoomFixture(int width = 1422, int height = 800) : app(width, height) {
        Routing::GetScreens().roomTabs[0] = [this](const Routes::Room& joined) { return Routes::PlayTab(room = joined); };
        app.hosts.SignIn();
        home = New<Routing::MainRouter>()->Activate()->Push([] { return New<Routing::SmallRoute>("home"); });
    }
    ~RoomFixture() override {
        if (room) room->Leave();  // or no other test in this process could enter one
        device.Advance(1);
    }
    void Enter() {
        device.WaitFor("Body home");
        device.Advance(1);
        Handle<Clients::ServerClient> source = New<Clients::CustomServerClient>(nullptr, server.Address());
        Routes::OpenItem(home, source, {Core::ItemType::Room, "r1", "Ours"});
    }
    // Enters a room, and waits until its server has sent its state: before that, the screens and commands do nothing, although
    // the chat says "Connected." already.
    void Arrive() {
        Enter();
        device.WaitUntil([this] { return room && room->HasUpdate(); });
        device.Advance(1);
    }
    // Enters a room whose server sends nothing from then on, so that its speed has no influence on what is shown.
    void EnterInSilence() {
        Arrive();
        server.rooms.isQuiet = true;
        Tap(Assets::Chat.Get());
    }
    // Enters a room as its master and lead, opens the Play tab, and selects a level of the sample game.
    void EnterToPlay(const Testing::ContentServer& game) {
        Arrive();
        room->SendUpdateLevel(Core::Vil{game.Address(), level->name});
        WaitUntilRoom([&](auto& now) { return now["level"].is_object(); });
        device.WaitFor(level->title);  // if the server answers late, the title disappears for a while
    }
    Testing::Json AwaitCommand(const char* type) {
        Testing::Json found;
        device.WaitUntil([&] { return !(found = server.rooms.TakeCommand(type)).is_null(); });
        return found;
    }
    // Waits until the server has accepted a command and the client has received all events that follow, then until the
    // screen has come to rest.
    void WaitUntilRoom(const std::function<bool(const Testing::Json&)>& condition) {
        device.WaitUntil([&] { return condition(server.rooms.Snapshot("r1")); });
        std::string marker = std::to_string(device.Time());
        server.rooms.Say({{"type", "updateScoreboardDescription"}, {"scoreboardDescription", marker}});
        device.WaitUntil([&] { return room->ScoreboardDescription().Get() == marker; });
        device.Advance(1.1);
    }
    // Breaks the connection. It does not come back before Reconnect.
    void Disconnect() {
        server.Hold("/room");
        server.rooms.Break();
        device.WaitUntil([this] { return server.Held() == 1; });
    }
    void Reconnect() {
        server.Release("/room");
        device.WaitUntil([this] { return room->State().Get() == Clients::Multiplayer::MultiplayerClientState::Connected; });
    }
    // What tells the others in the room who Ben is.
    Testing::Json SignForBen() {
        return app.hosts.account.SignStatement({{"type", "authenticateMultiplayer"}, {"address", server.Address()},
            {"room", "r1"}, {"time", Testing::Now()}, {"userProfile", app.hosts.account.Profile("0043")}});
    }
    // Lets Ben in, who is master and lead if nobody was there before. The test sends the commands of Ben.
    void LetBenIn() { server.rooms.Admit("r1", app.hosts.account.Profile("0043"), SignForBen()); }
    void Ben(const Testing::Json& command) { server.rooms.Do("8", command); }
    void Tap(const auto& shown) {
        device.TapOn(shown);
        device.Advance(1);
    }
    void TapTwice(const auto& shown) {
        Vector2 place = device.Find(shown).Place().Bounds().Center();
        device.Tap(place);
        device.Tap(place);
        device.Advance(1);
    }
    void WaitAndTap(const String& text) {
        device.WaitAndTap(text);
        device.Advance(1);
    }
};

}  // namespace Vantrel
