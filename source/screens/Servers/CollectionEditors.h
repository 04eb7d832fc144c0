// Screens to edit a collection's name, description and banner.
#pragma once
#include "AppData/Collections.h"
#include "Routing/Steps.h"

namespace Vantrel::Routes {

Handle<Routing::StepRoute<AppData::Collection>> CreateCollection();
// Saves the changes to the user's list when the screen is left.
Handle<Routing::Route> EditCollection(Shared<AppData::Collection> collection);

}  // namespace Vantrel::Routes
