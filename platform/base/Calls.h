// Turns a list of return addresses into source lines for the log: "base/String.h:44 < Routing/Router.cpp:131". Calls
// outside of the program's own files are left out.
#pragma once
#include <span>
#include <string>

namespace Vantrel {

std::string DescribeCalls(std::span<void* const> calls);

}  // namespace Vantrel
