// The five tabs of a room. Each has a router, and so a stack of screens of its own; one of them is active. Beside every
// screen are the buttons that switch tabs, and above it is a line with the latest news.
//
// Clients/Multiplayer/RoundMultiplayerClient.h creates the five routers, which share one MultiplayerTabs.
#pragma once
#include <array>
#include <limits>

#include "Routing/Layout.h"

namespace Vantrel::Routing {

enum class RoomTab { Play, Chat, Suggestions, Scoreboard, Room };
template <class T> using PerTab = std::array<T, 5>;

// The latest event in the room, and its time on the frame clock.
struct News {
    double time = -std::numeric_limits<double>::infinity();
    String text{""};
    friend bool operator==(const News&, const News&) = default;
};

struct MultiplayerTabs : Counted {
    PerTab<Handle<Router>> routers;
    PerTab<Dep<float>> highlights;  // from 0 to 1: how bright a tab's button is
    Dep<News> news;

    const Handle<Router>& operator[](RoomTab tab) const { return routers[static_cast<size_t>(tab)]; }
};

class MultiplayerRouter : public Router {
public:
    explicit MultiplayerRouter(Handle<MultiplayerTabs> tabs) : tabs_(std::move(tabs)) {}

protected:
    Handle<Layout> CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) override;

private:
    Handle<MultiplayerTabs> tabs_;
};

}  // namespace Vantrel::Routing
