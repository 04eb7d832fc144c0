// How a server finds items: every query that it knows narrows the list, all others change nothing.
#pragma once
#include <map>
#include <string>

#include "support/Content.h"

namespace Vantrel::Testing {

void Search(Json& items, const std::map<std::string, std::string>& queries);

}  // namespace Vantrel::Testing
