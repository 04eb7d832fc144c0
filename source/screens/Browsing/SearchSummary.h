// Says in words what a list was searched for: "Keywords: abc", or the form's title and the options that were chosen.
#pragma once
#include "Browsing/Browsing.h"

namespace Vantrel::Routes {

// In the current language; null if there is nothing to summarize.
String SummarizeSearch(const Array<Shared<ServerForm>>& forms, const Clients::Queries& queries);

}  // namespace Vantrel::Routes
