// Says in words what a list was searched for: "Keywords: abc", or the form's title and the options that were chosen.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

// In the language of the moment; null when there is nothing to say.
String SummarizeSearch(const Array<Shared<ServerForm>>& forms, const Clients::Queries& queries);

}  // namespace Vantrel::Routes
