// What a server says about itself: the first response of every source of items.
#pragma once
#include "Core/Server/ServerForm.h"

namespace Vantrel::Core::Server {

// A button of the source's home screen.
struct ServerInfoButton {
    RECORD_WITH_KINDS(ServerInfoButton)
};

// Logs in and out.
struct ServerInfoAuthenticationButton : ServerInfoButton {
    RECORD_KIND(ServerInfoAuthenticationButton)
};

// Opens the settings that the server offers.
struct ServerInfoConfigurationButton : ServerInfoButton {
    RECORD_KIND(ServerInfoConfigurationButton)
};

// Opens the items of a kind, or one of them.
struct ServerInfoItemButton : ServerInfoButton {
    RECORD_KIND(ServerInfoItemButton,
        (ItemType, type, Needed.Decisive()),
        (String, title, Optional),  // the kind's name if null or empty
        (String, icon, Optional),
        (int32_t, badgeCount, Optional),
        (String, infoType, Optional),  // which of the server's pages for this kind
        (String, itemName, Optional))
};

struct ServerConfiguration {
    RECORD(ServerConfiguration, (Array<Shared<ServerOption>>, options, Needed))
};

struct ServerInfo {
    RECORD(ServerInfo,
        (String, title, Needed),
        (String, description, Optional),
        (Array<Shared<ServerInfoButton>>, buttons, Needed),
        (Shared<ServerConfiguration>, configuration, Needed),
        (Shared<Vrl>, banner, Optional))

    static String GetUrl() { return "/vantrel/info"; }
};

}  // namespace Vantrel::Core::Server
