// Collections as files that players can share.
#pragma once
#include "Clients/Collection/CollectionClient.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

// Each leads through its screens, and back to `from`.
void ExportPackage(const Handle<Routing::Router>& router, Routing::RouteId from, Handle<Clients::CollectionClient> collection);
void ImportPackage(const Handle<Routing::Router>& router, Routing::RouteId from);

}  // namespace Vantrel::Routes
