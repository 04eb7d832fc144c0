// What the shell opens and starts by itself although it lies on upper floors. Those fill this in before the start; tests put
// small screens here.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routing {

struct Screens {
    MakeRoute settings;
    MakeRoute account;
    std::function<void()> initializeAds;
    std::function<void()> startTitle;  // the end of the program's start
};
inline Screens& GetScreens() {
    [[clang::no_destroy]] static Screens screens;
    return screens;
}

}  // namespace Vantrel::Routing
