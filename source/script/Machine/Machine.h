// The operations that linked code consists of. There are more of them than instructions: the ones that scripts use most also
// come in forms that read their arguments in place and store the value directly, and so do the work of several.
#pragma once
#include "Machine/Context.h"

namespace Vantrel::Runtimes::Script {

// Where an argument comes from. With Any, its cell says so at run time: a constant, or a value in a block.
enum class Source : uint8_t { Stack, Constant, Temporary, Block, Any };
inline constexpr int SourceCount = 4;

enum class Target : uint8_t { Stack, Temporary, Block, JumpIfFalse, JumpIfTrue };
inline constexpr int TargetCount = 5;

// The plain form of an instruction: it takes its arguments from the stack and leaves its value there.
Operation Find(OpCode opCode);

// In the code, each operation below is followed by a cell for each argument that is not on the stack, and by one for the
// target unless that is the stack. The functions return null if there is no such operation.

// A function of two arguments.
Operation Find(OpCode function, Source left, Source right, Target target);
// A function that takes and returns only floats. `stackMask` has a bit for each argument that is on the stack; the others
// are read as Source::Any. CountFloats returns how many it takes; 0 for other functions and for more than five.
Operation Find(OpCode function, int stackMask, Target target);
int CountFloats(OpCode function);
// Takes a value from one place to another.
Operation FindMove(Source source, Target target);
// Copies the topmost value to memory.
Operation FindStore(Target target);
// Read or write one value of a block. The block's cell comes first; index and value are on the stack or read as Source::Any.
Operation FindLoadItem(bool readsIndex);
Operation FindStoreItem(bool readsIndex, bool readsValue);

// Jumps if the topmost value is true, or, without `ifTrue`, if it is false. The value may be popped when it jumps, when it
// does not, or both.
Operation FindJump(bool ifTrue, bool popsIfJumping, bool popsOtherwise);

Operation FindEnd();

}  // namespace Vantrel::Runtimes::Script
