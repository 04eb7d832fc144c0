#include "Machine/Compiler.h"

#include "base/Error.h"
#include "base/Limits.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes::Script {

static constexpr int MaxSpawnData = 255;  // the count is stored in one byte

// A node is compiled once for each use, so a few nodes that each use the next one twice could fill any memory. These bounds
// catch that in advance. The tables of jump loops are left to CompileJumpLoop, as most branches need none.
Compiler::Compiler(const Program& program, const ModeInfo& mode)
    : program_(program), mode_(mode), maxLengths_(program.nodes.size()) {
    for (int index : program.Order()) {
        const Node& node = program.nodes[index];
        int64_t length = 20;
        for (int i = 0; i < node.argc; ++i) length += 12 + maxLengths_[program.args[node.argp + i]];
        maxLengths_[index] = static_cast<int>(std::min(length, Limits::CodeBytes.most + 1));
    }
}

const Chunk& Compiler::Compile(int root, bool shouldDiscard) {
    Limits::CodeBytes.Check(totalLength_ + maxLengths_[root]);
    chunk_.bytes.clear();
    chunk_.operands.clear();
    jumpLoop_ = nullptr;
    lastMemoryWrite_ = -1;
    CompileNode(root, shouldDiscard, false);
    totalLength_ += Length();
    return chunk_;
}

int Compiler::CompileNode(int index, bool shouldDiscard, bool isInJumpLoop) {
    int start = Length();
    const Node& node = program_.nodes[index];
    switch (node.func) {
        case Function::Constant: CompileConstant(node.value, shouldDiscard, isInJumpLoop); break;
        case Function::Execute:
            for (int i = 0; i < node.argc; ++i) {
                bool isLast = i == node.argc - 1;
                CompileArg(node, i, shouldDiscard || !isLast, isInJumpLoop && isLast);
            }
            break;
        case Function::Execute0:
            for (int i = 0; i < node.argc; ++i) CompileArg(node, i, true);
            CompileConstant(0, shouldDiscard, isInJumpLoop);
            break;
        case Function::If: CompileIf(node, shouldDiscard, isInJumpLoop); break;
        case Function::Switch: case Function::SwitchWithDefault:
        case Function::SwitchInteger: case Function::SwitchIntegerWithDefault:
            CompileSwitch(node, shouldDiscard, isInJumpLoop);
            break;
        case Function::While: CompileWhile(node, shouldDiscard); break;
        case Function::DoWhile: CompileDoWhile(node, shouldDiscard); break;
        case Function::JumpLoop: CompileJumpLoop(node, shouldDiscard); break;
        case Function::Block: CompileBlock(node, shouldDiscard); break;
        case Function::And: case Function::Or: CompileAndOr(node, shouldDiscard); break;
        default:
            if (Info(node.func).form == Form::Chained) CompileChain(node, shouldDiscard);
            else CompileCall(node, shouldDiscard);
    }
    return start;
}

void Compiler::CompileConstant(float value, bool shouldDiscard, bool isInJumpLoop) {
    if (shouldDiscard) return;
    if (isInJumpLoop && NamesBranch(Node(value))) JumpToBranch(value);
    else WritePush(value);
}

void Compiler::CompileBlock(const Node& node, bool shouldDiscard) {
    int exit = WriteJump(OpCode::BlockEnter);
    CompileArg(node, 0, false);
    Write(OpCode::BlockLeave);
    Aim(exit, shouldDiscard ? Write(OpCode::Pop) : Length());
}

void Compiler::CompileIf(const Node& node, bool shouldDiscard, bool isInJumpLoop) {
    CompileArg(node, 0, false);
    int ifTrue = WriteJump(OpCode::JumpIfTrue);
    Write(OpCode::Pop);
    const Node &consequent = program_.Arg(node, 1), &alternative = program_.Arg(node, 2);
    if (isInJumpLoop && NamesBranch(consequent) && NamesBranch(alternative)) {
        JumpToBranch(alternative.value);
        Aim(ifTrue, Write(OpCode::Pop));
        JumpToBranch(consequent.value);
        return;
    }
    CompileArg(node, 2, shouldDiscard);
    int end = WriteJump(OpCode::Jump);
    Aim(ifTrue, Write(OpCode::Pop));
    CompileArg(node, 1, shouldDiscard);
    Aim(end, Length());
}

void Compiler::CompileAndOr(const Node& node, bool shouldDiscard) {
    std::vector<int> exits;
    for (int i = 0; i < node.argc; ++i) {
        if (i > 0 && node.func == Function::And) exits.push_back(WriteJump(OpCode::JumpIfFalse));
        if (i > 0 && node.func == Function::Or) {
            exits.push_back(WriteJump(OpCode::JumpIfTrue));
            Write(OpCode::Pop);
        }
        CompileArg(node, i, false);
    }
    int end = shouldDiscard ? Write(OpCode::Pop) : Length();
    for (int exit : exits) Aim(exit, end);
}

void Compiler::CompileWhile(const Node& node, bool shouldDiscard) {
    int head = CompileArg(node, 0, false);
    int exit = WriteJump(OpCode::JumpIfFalse);
    CompileArg(node, 1, true);
    Aim(WriteJump(OpCode::Jump), head);
    Aim(exit, shouldDiscard ? Write(OpCode::Pop) : Length());
}

void Compiler::CompileDoWhile(const Node& node, bool shouldDiscard) {
    Write(OpCode::Push0);  // each pass pops the condition of the one before; the first pops this
    int head = Write(OpCode::Pop);
    CompileArg(node, 0, true);
    CompileArg(node, 1, false);
    Aim(WriteJump(OpCode::JumpIfTrue), head);
    if (shouldDiscard) Write(OpCode::Pop);
}

void Compiler::CompileSwitch(const Node& node, bool shouldDiscard, bool isInJumpLoop) {
    bool isInteger = node.func == Function::SwitchInteger || node.func == Function::SwitchIntegerWithDefault;
    bool hasDefault = node.func == Function::SwitchWithDefault || node.func == Function::SwitchIntegerWithDefault;
    int step = isInteger ? 1 : 2, count = (node.argc - 1 - hasDefault) / step;
    auto bodyIndex = [&](int i) { return step * (i + 1); };

    CompileArg(node, 0, false);
    std::vector<int> cases;
    if (isInteger) {
        Write(OpCode::JumpTable);
        WriteInt(count);
    }
    for (int i = 0; i < count; ++i) {
        if (isInteger) {
            cases.push_back(Length());
            WriteInt(0);
        } else {
            CompileArg(node, bodyIndex(i) - 1, false);
            cases.push_back(WriteJump(OpCode::JumpIfEqual));
        }
    }
    if (!isInteger) Write(OpCode::Pop);

    bool isThreaded = isInJumpLoop && hasDefault && NamesBranch(program_.Arg(node, node.argc - 1));
    for (int i = 0; i < count; ++i) isThreaded = isThreaded && NamesBranch(program_.Arg(node, bodyIndex(i)));
    if (isThreaded) {
        JumpToBranch(program_.Arg(node, node.argc - 1).value);
        for (int i = 0; i < count; ++i) {
            jumpLoop_->jumps.emplace_back(cases[i], ToInt(program_.Arg(node, bodyIndex(i)).value));
        }
        return;
    }
    if (hasDefault) CompileArg(node, node.argc - 1, shouldDiscard);
    else CompileConstant(0, shouldDiscard, false);
    std::vector<int> exits{WriteJump(OpCode::Jump)};
    for (int i = 0; i < count; ++i) {
        Aim(cases[i], CompileArg(node, bodyIndex(i), shouldDiscard));
        if (i < count - 1) exits.push_back(WriteJump(OpCode::Jump));
    }
    for (int exit : exits) Aim(exit, Length());
}

void Compiler::CompileJumpLoop(const Node& node, bool shouldDiscard) {
    JumpLoop loop{node.argc}, *outer = std::exchange(jumpLoop_, &loop);
    std::vector<int> starts, exits;
    for (int i = 0; i < node.argc; ++i) {
        bool isResult = i == node.argc - 1;
        loop.isThreaded = false;
        starts.push_back(CompileArg(node, i, isResult && shouldDiscard, !isResult));
        if (isResult || loop.isThreaded) continue;
        Limits::CodeBytes.Check(totalLength_ + Length() + 4LL * node.argc);
        Write(OpCode::JumpTable);
        WriteInt(node.argc);
        for (int target = 0; target < node.argc; ++target) {
            loop.jumps.emplace_back(Length(), target);
            WriteInt(0);
        }
        CompileConstant(0, shouldDiscard, false);
        exits.push_back(WriteJump(OpCode::Jump));
    }
    for (auto [jump, target] : loop.jumps) Aim(jump, starts[target]);
    for (int exit : exits) Aim(exit, Length());
    jumpLoop_ = outer;
}

void Compiler::CompileChain(const Node& node, bool shouldDiscard) {
    OpCode opCode = Info(node.func).opCode;
    int first = CompileArg(node, 0, shouldDiscard), firstEnd = Length();
    for (int i = 1; i < node.argc; ++i) {
        int start = CompileArg(node, i, shouldDiscard);
        if (shouldDiscard) continue;
        if (i == 1) AddOperand(node, 0, first, firstEnd, 0);
        AddOperand(node, i, start, Length(), 1);
        Write(opCode);
    }
}

void Compiler::CompileCall(const Node& node, bool shouldDiscard) {
    const FunctionInfo& info = Info(node.func);
    bool isUnwanted = info.form == Form::Value && shouldDiscard;
    bool usesMemory = info.fold == Fold::Read || info.fold == Fold::Update || info.fold == Fold::Drop;
    auto isBlockId = [&](int i) { return usesMemory && (i == 0 || (i == 2 && node.func == Function::Copy)); };
    bool hasShortForm = node.func == Function::Get || node.func == Function::Set;
    bool isShort = false;
    int count = info.most == Any ? node.argc : std::min<int>(node.argc, info.most);

    std::array<int, 6> starts{};
    for (int i = 0; i < count; ++i) {
        if (i < 6) starts[i] = Length();
        if (isBlockId(i)) {
            isShort = CompileBlockId(node, i, isUnwanted, hasShortForm);
        } else {
            CompileArg(node, i, isUnwanted || i > MaxSpawnData);
        }
    }
    for (int i = count; i < info.most; ++i) Write(OpCode::Push0);
    if (isUnwanted) return;

    if (count < 6) {
        starts[count] = Length();
        for (int i = isShort; i < count; ++i) {
            if (!isBlockId(i) || program_.Arg(node, i).IsConstant()) AddOperand(node, i, starts[i], starts[i + 1], i);
        }
    }
    if (node.func == Function::Get && isShort) {
        Write(OpCode::Get0);
    } else if (info.form == Form::Write) {
        Write(isShort ? shouldDiscard ? OpCode::Set0D : OpCode::Set0 : shouldDiscard ? OpCode::SetD : OpCode::Set);
    } else {
        Write(info.opCode);
    }
    if (node.func == Function::Spawn) chunk_.bytes.push_back(static_cast<uint8_t>(std::min(count - 1, MaxSpawnData)));
    if (info.form == Form::Action && !shouldDiscard) Write(OpCode::Push0);
    if (info.form == Form::Result && shouldDiscard) Write(OpCode::Pop);
}

// Pushes the slot of the block that an argument names. Returns true if that is the temporary memory and its slot was left
// out, as the short instructions have no such argument.
bool Compiler::CompileBlockId(const Node& node, int i, bool shouldDiscard, bool hasShortForm) {
    const Node& id = program_.Arg(node, i);
    if (!id.IsConstant()) {
        CompileArg(node, i, shouldDiscard);
        if (!shouldDiscard) Write(OpCode::MapId);
        return false;
    }
    if (shouldDiscard) return false;
    int slot = mode_.MapId(id.value);
    if (slot == 0 && hasShortForm) return true;
    Write(OpCode::PushInt);
    WriteInt(slot);
    return false;
}

bool Compiler::NamesBranch(const Node& node) const {
    int branch = ToInt(node.value);
    return node.IsConstant() && branch >= 0 && branch < jumpLoop_->count && static_cast<float>(branch) == node.value;
}

void Compiler::JumpToBranch(float value) {
    jumpLoop_->jumps.emplace_back(WriteJump(OpCode::Jump), ToInt(value));
    jumpLoop_->isThreaded = true;
}

// Call this right before the instruction is written: the operand refers to it by the current end of the code.
void Compiler::AddOperand(const Node& node, int i, int start, int end, int number) {
    const Node& arg = program_.Arg(node, i);
    bool isRead = arg.func == Function::Get && program_.Arg(arg, 0).IsConstant() && program_.Arg(arg, 1).IsConstant();
    if (arg.IsConstant() || (isRead && lastMemoryWrite_ < start)) chunk_.operands.push_back({start, end, Length(), number});
}

int Compiler::Write(OpCode opCode) {
    int place = Length();
    if (opCode >= OpCode::Set && opCode <= OpCode::StackSetFramePointer) lastMemoryWrite_ = place;
    chunk_.bytes.push_back(static_cast<uint8_t>(opCode));
    return place;
}

void Compiler::WriteInt(int value) {
    for (int shift = 0; shift < 32; shift += 8) chunk_.bytes.push_back(static_cast<uint8_t>(value >> shift));
}

void Compiler::WritePush(float value) {
    Write(value == 0 ? OpCode::Push0 : OpCode::Push);
    if (value != 0) WriteInt(std::bit_cast<int>(value));
}

int Compiler::WriteJump(OpCode opCode) {
    Write(opCode);
    WriteInt(0);
    return Length() - 4;
}

// The distance of a jump counts from the end of the four bytes that hold it.
void Compiler::Aim(int jump, int target) {
    int distance = target - (jump + 4);
    for (int i = 0; i < 4; ++i) chunk_.bytes[jump + i] = static_cast<uint8_t>(distance >> 8 * i);
}

}  // namespace Vantrel::Runtimes::Script
