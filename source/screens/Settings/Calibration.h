// Screens that measure how late this device plays sounds, and how late it reports touches.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routes {

Handle<Routing::Route> CalibrateAudio();
Handle<Routing::Route> CalibrateInput();

}  // namespace Vantrel::Routes
