// Replaces a program's nodes by simpler ones that do the same, until none is left to replace.
#pragma once
#include "Machine/Context.h"

namespace Vantrel::Runtimes::Script {

// For callbacks that may do what the context's current one may. The values of blocks, the resources and the options of this
// very run go into the nodes, so an optimised program serves no other run.
void Optimize(Context& context);

}  // namespace Vantrel::Runtimes::Script
