// All that users can choose for the whole program.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routes {

Handle<Routing::Route> SettingsPage();

}  // namespace Vantrel::Routes
