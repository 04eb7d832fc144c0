// Where users find out how much later than it should this device is heard, and how much later it takes touches.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routes {

Handle<Routing::Route> CalibrateAudio();
Handle<Routing::Route> CalibrateInput();

}  // namespace Vantrel::Routes
