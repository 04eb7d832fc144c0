// What the shell opens and starts by itself although it lies on upper floors. Those fill this in before the start; tests put
// small screens here.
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
    // For the end of a run: gets an advertisement ready at once, and gives what shows it if one is due.
    std::function<std::function<Task<>()>()> prepareAd;
    std::function<void()> startTitle;  // the end of the program's start
    // Opens a link from a text to a server, or something on it, inside the app; in the browser when there turns out to be no
    // server. The client is where the text comes from, and may be null.
    std::function<void(const Handle<DeepLink::IDeepLinkHandler>& link, const String& url, const DeepLink::Router& router,
        const Handle<Counted>& client)> openServerLink;
    // The first screen of each tab of a room.
    ForEachTab<std::function<Handle<Route>(const Handle<Clients::Multiplayer::RoundMultiplayerClient>& client)>> roomTabs;
};
inline Screens& GetScreens() {
    [[clang::no_destroy]] static Screens screens;
    return screens;
}

}  // namespace Vantrel::Routing
