// The operations that running code is made of. There are more of them than instructions: those that scripts use most take
// their arguments from where they lie and put their value where it goes, so that one does the work of several.
#pragma once
#include "Machine/Context.h"

namespace Vantrel::Runtimes::Script {

// Any is whatever the cell says.
enum class Source : uint8_t { Stack, Constant, Temporary, Block, Any };
inline constexpr int SourceCount = 4;

enum class Target : uint8_t { Stack, Temporary, Block, JumpIfFalse, JumpIfTrue };
inline constexpr int TargetCount = 5;

// An instruction that takes its arguments from the stack and leaves its value there.
Operation Find(OpCode opCode);

// In the code behind the following stand a cell for each argument that is not on the stack, and one for the target unless it is
// the stack. They are null where there is no such operation.

// A function of two arguments.
Operation Find(OpCode function, Source left, Source right, Target target);
// A function of floats alone, and how many it takes (0: it is none, or takes too many). `onStack` has a bit for each argument;
// the others are read from Any.
Operation Find(OpCode function, int onStack, Target target);
int CountFloats(OpCode function);
// Takes a value from one place to another.
Operation FindMove(Source source, Target target);
// Copies the topmost value to memory.
Operation FindStore(Target target);
// Read and write a value of a block, given first, by an index and with a value that are on the stack or read from Any.
Operation FindLoadItem(bool readsIndex);
Operation FindStoreItem(bool readsIndex, bool readsValue);

// Jumps by the topmost value, and removes it on the ways that do without it.
Operation FindJump(bool ifTrue, bool popsJumping, bool popsOtherwise);

Operation FindEnd();

}  // namespace Vantrel::Runtimes::Script
