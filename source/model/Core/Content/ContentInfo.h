// What the maker's content host provides: the latest version of the program, and themes beyond the built-in ones.
#pragma once
#include "Core/References.h"

namespace Vantrel::Core::Content {

// Colours are HTML texts; pictures lie on the content host, or anywhere else.
struct ContentTheme {
    RECORD(ContentTheme,
        (String, name, Needed),
        (String, title, Needed),
        (String, mainSurface, Needed),
        (String, mainBackground, Needed),
        (String, mainBackgroundAltFirst, Needed),
        (String, mainBackgroundAltSecond, Needed),
        (String, mainSuccess, Needed),
        (String, mainWarning, Needed),
        (String, textNormal, Needed),
        (String, textDisabled, Needed),
        (String, buttonNormal, Needed),
        (String, buttonHighlighted, Needed),
        (String, buttonPressed, Needed),
        (String, buttonDisabled, Needed),
        (Shared<Vrl>, thumbnail, Needed),
        (Shared<Vrl>, background, Needed),
        (Shared<Vrl>, avatar, Needed),
        (Shared<Vrl>, avatarBackground, Needed),
        (Shared<Vrl>, banner, Needed),
        (Shared<Vrl>, multiplayerBanner, Needed))
};

struct ContentInfo {
    RECORD(ContentInfo,
        (String, version, Needed),
        (Array<Shared<ContentTheme>>, themes, Needed))
};

}  // namespace Vantrel::Core::Content
