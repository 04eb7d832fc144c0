// Where users look after what the program has fetched: the index of addresses, and the files themselves.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routes {

Handle<Routing::Route> ManageCache();
Handle<Routing::Route> ManageRepository();

}  // namespace Vantrel::Routes
