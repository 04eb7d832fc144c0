#include "Details/Resources.h"

namespace Vantrel::Routes {

Handle<Routing::Route> ItemResources(Shared<Core::IItem>, Source) { return nullptr; }

}  // namespace Vantrel::Routes
