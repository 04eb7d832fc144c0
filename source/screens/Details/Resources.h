// The files that an item is made of, which players may take out.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

Handle<Routing::Route> ItemResources(Shared<Core::IItem> item, Source source);

}  // namespace Vantrel::Routes
