// All about one item.
#pragma once
#include "Browsing/Browsing.h"
#include "Clients/CustomServerClient.h"

namespace Vantrel::Routes {

// Offers the item to who wants one, and else opens its screen. An item that is known by name alone is fetched there.
void OpenItem(const Handle<Routing::Router>& router, Source source, Clients::ItemTarget item, const OnItem& onItem = nullptr);
// The same where an answer leads from a page to an item. Whoever has gone on from there meanwhile is led when he is back.
Task<> LeadToItem(Handle<Routing::Route> page, Source source, Clients::ItemTarget item, OnItem onItem);

struct RoomTarget {
    Handle<Clients::CustomServerClient> server;
    String name, title;
    String key;                 // of who has created the room
    Clients::Queries options;   // its form
    bool isInvitation = false;  // by a link, which anybody can have made
};
// What items lead to beyond the screens of their source. Whoever has it puts it here before the start; what nobody has is not
// offered.
struct Destinations {
    // Enters a room, which takes the place of the app's other screens until it is left.
    std::function<Handle<Routing::StepRoute<>>(RoomTarget room)> joinRoom;
    // Of a player, whom texts write as Alice#1234.
    std::function<void(const Handle<Routing::Router>& router, String name, String handle)> openProfile;
};
inline Destinations& GetDestinations() {
    [[clang::no_destroy]] static Destinations destinations;
    return destinations;
}
void EnterRoom(const Handle<Routing::Router>& router, const RoomTarget& room);

}  // namespace Vantrel::Routes
