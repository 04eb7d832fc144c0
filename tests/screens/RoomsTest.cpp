#include <gtest/gtest.h>

#include "Details/Details.h"
#include "Rooms/Rooms.h"
#include "shell/Routing/RoutingFixture.h"
#include "support/StartedApp.h"

using namespace Vantrel;

TEST(RoomsTest, ARoomTakesThePlaceOfTheOtherScreensUntilItIsLeft) {
    StartedApp app;
    auto& [hosts, device] = app;
    Routing::GetScreens().roomTabs.fill([](auto&) { return New<Routing::SmallRoute>("tab"); });
    Routes::TakeRooms();
    hosts.SignIn();
    auto home = New<Routing::MainRouter>()->Activate()->Push([] { return New<Routing::SmallRoute>("home"); });
    auto open = [&] {
        device.WaitFor("Body home");
        device.Advance(1);
        Handle<Clients::ServerClient> server = New<Clients::CustomServerClient>(nullptr, hosts.server.Address());
        Routes::OpenItem(home, server, {Core::ItemType::Room, "r1", "Ours"});
    };
    open();
    device.WaitFor("Body tab");
    device.WaitFor("Connected.");
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.WaitUntil([] { return !Clients::IsInRoom(); });

    // Whoever turns back on the way in is in no room.
    hosts.server.Hold("/vantrel/rooms/r1");
    open();
    device.WaitUntil([&] { return hosts.server.Held() == 1; });
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Body home");
    hosts.server.Release("/vantrel/rooms/r1");
    device.WaitUntil([] { return !Clients::IsInRoom(); });
    open();
    device.WaitFor("Body tab");
}
