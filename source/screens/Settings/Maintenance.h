// Screens to manage what the program has fetched: the cache, which is an index of addresses, and the repository of files.
#pragma once
#include "Routing/Route.h"

namespace Vantrel::Routes {

Handle<Routing::Route> ManageCache();
Handle<Routing::Route> ManageRepository();

}  // namespace Vantrel::Routes
