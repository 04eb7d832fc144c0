// Turns byte code into the operations that run. Byte code pushes every argument and pops it again; here most operations read
// theirs in place, write their value where it belongs, or jump at once.
#pragma once
#include "Machine/Compiler.h"
#include "Machine/Context.h"

namespace Vantrel::Runtimes::Script {

// Adds the operations to the end of the code and gives back where they begin.
Code Link(const Chunk& chunk, const ModeInfo& mode, std::vector<Cell>& code);

}  // namespace Vantrel::Runtimes::Script
