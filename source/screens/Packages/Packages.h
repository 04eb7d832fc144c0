// Collections as files that players give each other.
#pragma once
#include "Clients/Collection/CollectionClient.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

// Each goes through its screens and ends on the one that it was called from.
void ExportPackage(const Handle<Routing::Router>& router, Routing::RouteId from, Handle<Clients::CollectionClient> collection);
void ImportPackage(const Handle<Routing::Router>& router, Routing::RouteId from);

}  // namespace Vantrel::Routes
