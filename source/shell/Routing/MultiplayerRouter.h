// The five tabs of a room. Each has a router, and so a stack of screens of its own; one of them is active. Beside every screen
// stand the buttons that lead from tab to tab, and above it runs a line with the latest news.
//
// Whoever opens a room (Clients/Multiplayer/RoundMultiplayerClient.h) makes the five routers on one set of tabs.
#pragma once
#include <array>
#include <limits>

#include "Routing/Layout.h"

namespace Vantrel::Routing {

enum class RoomTab { Play, Chat, Suggestions, Scoreboard, Room };
template <class T> using ForEachTab = std::array<T, 5>;

// What has just happened, and when.
struct News {
    double time = -std::numeric_limits<double>::infinity();
    String text{""};
    friend bool operator==(const News&, const News&) = default;
};

struct MultiplayerTabs : Counted {
    ForEachTab<Handle<Router>> routers;
    ForEachTab<Dep<float>> highlights;  // from 0 to 1: how much a button draws the eye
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
