// The screens that the shell opens by itself. They lie on upper floors, which fill this in at start; tests put small screens
// here.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routing {

struct Screens {
    MakeRoute settings;
    MakeRoute account;
};
inline Screens& GetScreens() {
    [[clang::no_destroy]] static Screens screens;
    return screens;
}

}  // namespace Vantrel::Routing
