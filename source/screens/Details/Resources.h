// The files that an item consists of, which players can export.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

Handle<Routing::Route> ItemResources(Shared<Core::IItem> item, Source source);

}  // namespace Vantrel::Routes
