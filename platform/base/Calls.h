// Where in the program's text a list of calls stands, for logs: "base/String.h:44 < Routing/Router.cpp:131". Calls outside of
// the program's own files are left out.
#pragma once
#include <span>
#include <string>

namespace Vantrel {

std::string DescribeCalls(std::span<void* const> calls);

}  // namespace Vantrel
