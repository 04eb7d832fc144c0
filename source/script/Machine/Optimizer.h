// Replaces a program's nodes by simpler ones that do the same, until none is left to replace.
#pragma once
#include "Machine/Context.h"

namespace Vantrel::Runtimes::Script {

// For callbacks with the permissions of the context's current one. The values of this run's blocks, resources and options
// become part of the nodes, so the optimised program cannot serve another run.
void Optimize(Context& context);

}  // namespace Vantrel::Runtimes::Script
