// Turns byte code into the operations that run. Byte code pushes every argument and pops it again; here most operations read
// their arguments in place, store their value where it belongs, or jump by it at once.
#pragma once
#include "Machine/Compiler.h"
#include "Machine/Context.h"

namespace Vantrel::Runtimes::Script {

// Appends the operations to the code and returns where they begin.
Code Link(const Chunk& chunk, const ModeInfo& mode, std::vector<Cell>& code);

}  // namespace Vantrel::Runtimes::Script
