// Where a collection gets its name, a description and a banner.
#pragma once
#include "AppData/Collections.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

Handle<Routing::StepRoute<AppData::Collection>> CreateCollection();
// Changes the collection in the user's list when it is left.
Handle<Routing::Route> EditCollection(Shared<AppData::Collection> collection);

}  // namespace Vantrel::Routes
