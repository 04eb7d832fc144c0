// The operations that running code is made of. There are more of them than instructions: those that scripts use most take
// their arguments from where they lie and put their value where it goes, so that one does the work of several.
#pragma once
#include "Runtimes/Script/Context.h"

namespace Vantrel::Runtimes::Script {

enum class Source : uint8_t { Stack, Constant, Temporary, Block };
inline constexpr int SourceCount = 4;

enum class Target : uint8_t { Stack, Temporary, Block, JumpIfFalse, JumpIfTrue };
inline constexpr int TargetCount = 5;

// An instruction that takes its arguments from the stack and leaves its value there.
Operation Find(OpCode opCode);

// A function of two arguments, or null where there is no such operation. In the code follow a cell for each argument that is
// not on the stack, and one for the target unless it is the stack.
Operation Find(OpCode function, Source left, Source right, Target target);
// Takes a value from one place to another.
Operation FindMove(Source source, Target target);
// Copies the topmost value to memory.
Operation FindStore(Target target);

// Jumps by the topmost value, and removes it on the ways that do without it.
Operation FindJump(bool ifTrue, bool popsJumping, bool popsOtherwise);

Operation FindEnd();

}  // namespace Vantrel::Runtimes::Script
