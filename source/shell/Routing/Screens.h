// Screens and functions of the upper layers that the shell itself has to open or call. The upper layers fill in this table
// when the program starts; tests put small screens here.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "Routing/MultiplayerRouter.h"

namespace Vantrel::Clients::Multiplayer {
class RoundMultiplayerClient;
}

namespace Vantrel::Routing {

struct Screens {
    MakeRoute settings;
    MakeRoute account;
    // For the end of a run: starts to load an advertisement, and returns a function that shows it if one is due.
    std::function<std::function<Task<>()>()> prepareAd;
    std::function<void()> startTitle;  // called at the end of the program's start
    // Opens a link in a text that seems to lead to a server, or to something on it: inside the app, or in the browser if
    // there is no server at that address. The client is the source of the text, and may be null.
    std::function<void(const Handle<DeepLink::IDeepLinkHandler>& link, const String& url, const DeepLink::Router& router,
        const Handle<Counted>& client)> openServerLink;
    // The first screen of each tab of a room.
    PerTab<std::function<Handle<Route>(const Handle<Clients::Multiplayer::RoundMultiplayerClient>& client)>> roomTabs;
};
inline Screens& GetScreens() {
    [[clang::no_destroy]] static Screens screens;
    return screens;
}

}  // namespace Vantrel::Routing
