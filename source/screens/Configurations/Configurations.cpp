#include "Configurations/Configurations.h"

namespace Vantrel::Routes {

Handle<Routing::Route> ItemConfiguration(Shared<Core::IItem>, Source) { return nullptr; }

}  // namespace Vantrel::Routes
