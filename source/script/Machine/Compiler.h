// Compiles a callback's nodes to byte code for a stack machine. An instruction is one byte, followed by four-byte operands
// if it has any (Spawn's is one byte), all packed and little-endian.
#pragma once
#include <vector>

#include "Machine/Blocks.h"
#include "Machine/Program.h"

namespace Vantrel::Runtimes::Script {

// An argument that its instruction may read in place instead of from the stack: a constant, or a value in memory that
// nothing changes before the instruction runs.
struct Operand {
    int start, end;   // of the argument's code
    int instruction;  // the place of the instruction that takes it
    int number;       // which of the arguments it is
};

struct Chunk {
    std::vector<uint8_t> bytes;
    std::vector<Operand> operands;  // in the order of their instructions
};

class Compiler {
public:
    Compiler(const Program& program, const ModeInfo& mode);

    // Compiles the callback that begins at a node; with `shouldDiscard`, the code leaves no value. The chunk is empty if
    // there is nothing to do, and good until the next call. Throws an Error if the code could get too long, as nodes with
    // several uses are compiled several times.
    const Chunk& Compile(int root, bool shouldDiscard);

private:
    // The jump loop that is being compiled. A branch that ends with the constant number of the next branch jumps there
    // directly, and so needs no jump table behind it.
    struct JumpLoop {
        int count;  // of the loop's arguments
        std::vector<std::pair<int, int>> jumps = {};  // the place of a jump's distance, and the argument to jump to
        bool isThreaded = false;
    };

    // Each writes code that leaves the node's value on the stack, or nothing with `shouldDiscard`. `isInJumpLoop`: the value
    // chooses the loop's next branch.
    int CompileNode(int index, bool shouldDiscard, bool isInJumpLoop);  // returns where the code begins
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
    bool CompileBlockId(const Node& node, int i, bool shouldDiscard, bool hasShortForm);

    bool NamesBranch(const Node& node) const;
    void JumpToBranch(float value);
    void AddOperand(const Node& node, int i, int start, int end, int number);

    int Length() const { return static_cast<int>(chunk_.bytes.size()); }
    int Write(OpCode opCode);  // returns its place
    void WriteInt(int value);
    void WritePush(float value);
    int WriteJump(OpCode opCode);  // returns the place of its distance, for Aim
    void Aim(int jump, int target);

    const Program& program_;
    const ModeInfo& mode_;
    Chunk chunk_;
    JumpLoop* jumpLoop_ = nullptr;
    int lastMemoryWrite_ = -1;     // the last instruction that may change memory
    std::vector<int> maxLengths_;  // upper bound for each node's code, without the tables of jump loops
    int totalLength_ = 0;          // length of all callbacks so far
};

}  // namespace Vantrel::Runtimes::Script
