// What the account service tells about users.
#pragma once
#include "Json/Record.h"
#include "base/Geometry.h"

namespace Vantrel::Core::Service {

// What everybody may see of a user. A theme is written as "theme-" and its name; an unknown one counts as none.
struct ServiceUserProfile {
    RECORD(ServiceUserProfile,
        (String, id, Needed),
        (String, handle, Needed),                // unique; shown behind a "#"
        (String, name, Needed),
        (String, avatarType, Needed),            // "default", or the theme whose picture is the whole avatar
        (String, avatarForegroundType, Needed),  // the shape: "player", "heart", "hat", "fish" or "paw"
        (String, avatarForegroundColor, Needed),
        (String, avatarBackgroundType, Needed),  // "default" for the plain colour, or a theme
        (String, avatarBackgroundColor, Needed),
        (String, bannerType, Needed),            // "none", or a theme
        (String, aboutMe, Needed),
        (Array<String>, favorites, Needed))      // links to items

    String FullName() const { return Join(name, "#", handle); }
    Color ParsedAvatarForegroundColor() const;
    Color ParsedAvatarBackgroundColor() const;

    // Handles have 1 to 16 characters. The service need not be asked about any other text.
    static bool IsHandle(const String& handle);
    static String GetUrl(const String& handle);
};

// What only the user's own program is told.
struct ServiceUserInfo {
    RECORD(ServiceUserInfo, (Shared<ServiceUserProfile>, profile, Needed))
    static String GetUrl() { return "/user/info"; }
};

}  // namespace Vantrel::Core::Service
