// How other screens open an item or a room.
#pragma once
#include "Browsing/Browsing.h"
#include "Clients/CustomServerClient.h"

namespace Vantrel::Routes {

// Offers the item to onItem, and opens its screen unless that takes it. That screen fetches items of which only the name is
// known.
void OpenItem(const Handle<Routing::Router>& router, Source source, Clients::ItemTarget item, const OnItem& onItem = nullptr);
// The same for a server's answer that leads from a page to an item. If another screen covers the page by now, it waits until
// the user is back.
Task<> OpenItemLater(Handle<Routing::Route> page, Source source, Clients::ItemTarget item, OnItem onItem);

// Copies a link to the item. `address` is its server's, in any spelling.
void ShareItem(Routing::Router& router, Core::ItemType kind, const String& address, const String& name);

struct RoomTarget {
    Handle<Clients::CustomServerClient> server;
    String name, title;
    String key;                 // only the room's creator has it
    Clients::Queries options;   // from the creator's form
    bool isInvitation = false;  // opened by a link, which anybody could have made
};
// Screens outside a source to which its items lead. These functions are set during the program's start; without them, the
// buttons that need them are disabled or hidden.
struct Destinations {
    // Joins a room, which replaces the app's other screens until the player leaves it.
    std::function<Handle<Routing::StepRoute<>>(RoomTarget room)> joinRoom;
    // Opens the profile of a player. Alice#1234 has the name "Alice" and the handle "1234".
    std::function<void(const Handle<Routing::Router>& router, String name, String handle)> openProfile;
};
inline Destinations& GetDestinations() {
    [[clang::no_destroy]] static Destinations destinations;
    return destinations;
}
void EnterRoom(const Handle<Routing::Router>& router, const RoomTarget& room);

}  // namespace Vantrel::Routes
