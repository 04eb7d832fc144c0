// Turns a callback's nodes into byte code for a machine with a stack: instructions of one byte, some with operands of four,
// all packed and with the least byte first.
#pragma once
#include <vector>

#include "Machine/Blocks.h"
#include "Machine/Program.h"

namespace Vantrel::Runtimes::Script {

// An argument that may as well be read when its instruction runs: a constant, or a value in memory that nothing changes
// until then.
struct Operand {
    int start, end;  // of its code
    int taker;       // where its instruction lies
    int number;      // which of the arguments it is
};

struct Chunk {
    std::vector<uint8_t> bytes;
    std::vector<Operand> operands;  // in the order of their instructions
};

class Compiler {
public:
    Compiler(const Program& program, const ModeInfo& mode);

    // The callback that begins at a node, with its value or without. Empty when nothing is left to do. Raises an Error when
    // the program's shared parts multiply beyond measure.
    const Chunk& Compile(int root, bool shouldDiscard);

private:
    // While a branch of a jump loop compiles. One that ends by naming the next branch jumps there itself, and so needs no
    // table behind it.
    struct JumpLoop {
        int count;  // of the loop's arguments
        std::vector<std::pair<int, int>> jumps = {};  // the place of a jump's target, and the argument it leads to
        bool isThreaded = false;
    };

    // Each writes code that leaves the node's value on the stack, or nothing when that is to be discarded. `isInJumpLoop`: the
    // value would choose the next branch.
    int CompileNode(int index, bool shouldDiscard, bool isInJumpLoop);  // gives back where the code begins
    int CompileArg(const Node& node, int i, bool shouldDiscard, bool isInJumpLoop = false) {
        return CompileNode(program_.args[node.argp + i], shouldDiscard, isInJumpLoop);
    }
    void CompileConstant(float value, bool shouldDiscard, bool isInJumpLoop);
    void CompileBlock(const Node& node, bool shouldDiscard);
    void CompileIf(const Node& node, bool shouldDiscard, bool isInJumpLoop);
    void CompileAndOr(const Node& node, bool shouldDiscard);
    void CompileWhile(const Node& node, bool shouldDiscard);
    void CompileDoWhile(const Node& node, bool shouldDiscard);
    void CompileSwitch(const Node& node, bool shouldDiscard, bool isInJumpLoop);
    void CompileJumpLoop(const Node& node, bool shouldDiscard);
    void CompileChain(const Node& node, bool shouldDiscard);
    void CompileCall(const Node& node, bool shouldDiscard);
    bool CompileBlockId(const Node& node, int i, bool shouldDiscard, bool leavesOutFirst);

    bool NamesBranch(const Node& node) const;
    void JumpToBranch(float value);
    void AddOperand(const Node& node, int i, int start, int end, int number);

    int Length() const { return static_cast<int>(chunk_.bytes.size()); }
    int Write(OpCode opCode);  // gives back its place
    void WriteInt(int value);
    void WritePush(float value);
    int WriteJump(OpCode opCode);  // gives back the place of its target
    void Aim(int jump, int target);

    const Program& program_;
    const ModeInfo& mode_;
    Chunk chunk_;
    JumpLoop* jumpLoop_ = nullptr;
    int lastWrite_ = -1;  // the last instruction that may change memory
    std::vector<int> lengths_;  // at most, of each node's code, but for the tables of jump loops
    int total_ = 0;             // of all callbacks so far
};

}  // namespace Vantrel::Runtimes::Script
