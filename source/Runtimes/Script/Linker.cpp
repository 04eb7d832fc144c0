/*
 * Translates a chunk of byte code into cells for the machine: an operation, then cells for its
 * arguments and its target. It marks where jumps land, decides which arguments are read in place,
 * and then writes from front to back, joining a calculation with the store or jump behind it where
 * one operation does both. Both marking passes must come before the writing, which relies on them.
 * Jump distances are filled in last, when the landing places are known.
 */
#include "Runtimes/Script/Linker.h"

#include "Runtimes/Script/Machine.h"

namespace Vantrel::Runtimes::Script {
namespace {

// Stopping early changes nothing in the result: the place reached is itself a jump, which goes on
// when it runs.
constexpr int MaxDetours = 32;  // jumps that lead to jumps; an endless loop has no end of them

// An instruction that replaces a value in memory by a function of it and another.
struct Update {
    OpCode function;
    float other = 0;  // where it is not an argument
    bool yieldsOld = false;
};
std::optional<Update> FindUpdate(OpCode opCode) {
    switch (opCode) {
        case OpCode::SetAdd: return Update{OpCode::Add};
        case OpCode::SetSubtract: return Update{OpCode::Subtract};
        case OpCode::SetMultiply: return Update{OpCode::Multiply};
        case OpCode::SetDivide: return Update{OpCode::Divide};
        case OpCode::IncrementPre: return Update{OpCode::Add, 1, true};
        case OpCode::IncrementPost: return Update{OpCode::Add, 1};
        case OpCode::DecrementPre: return Update{OpCode::Add, -1, true};
        case OpCode::DecrementPost: return Update{OpCode::Add, -1};
        default: return {};
    }
}
// Holds only while the setting opcodes stay side by side in the enum, from Set to Set0D.
bool IsSet(OpCode opCode) { return opCode >= OpCode::Set && opCode <= OpCode::Set0D; }
bool IsGet(OpCode opCode) { return opCode == OpCode::Get || opCode == OpCode::Get0; }

class Linker {
public:
    // Members are made in the order of their declaration, so bytes_ has to stand before size_, and
    // size_ before the vectors it measures. Two of these have one place more, for jumps that aim
    // just behind the last instruction.
    Linker(const Chunk& chunk, const ModeInfo& mode, std::vector<Cell>& code)
        : bytes_(chunk.bytes), operands_(chunk.operands), mode_(mode), code_(code), size_(static_cast<int>(bytes_.size())),
          readInPlace_(size_), isTarget_(size_ + 1), places_(size_ + 1) {}

    Code Link();

private:
    // Where an argument lies, or a value goes.
    struct Location {
        Target AsTarget() const { return source == Source::Temporary ? Target::Temporary : Target::Block; }
        Source source = Source::Stack;
        Cell cell = {};
    };
    static Location Constant(float value) { return {Source::Constant, {.constant = value}}; }
    // A function of two arguments, or one value as it is.
    struct Calculation {
        Operation Find(Target target) const {
            return right ? Script::Find(function, left.source, right->source, target) : FindMove(left.source, target);
        }
        Location left;
        std::optional<Location> right = {};
        OpCode function = OpCode::Push;
    };

    OpCode At(int place) const { return static_cast<OpCode>(bytes_[place]); }
    int ReadInt(int place) const;
    int Length(int place) const;
    // A distance counts from the end of its own four bytes: with the opcode at 10, the distance at
    // 11 and 25 in it, the jump leads to 11 + 4 + 25 = 40.
    int Aim(int jump) const { return jump + 4 + ReadInt(jump); }

    // Where a jump leads in the end.
    int Follow(int target) const;
    // And one that has a value on the stack which is known to be true or false; it may be gone by then.
    struct Way {
        int target;
        bool pops;
    };
    Way Follow(int target, bool isTrue) const;
    void FindTargets();

    void ChooseOperands();
    std::span<const Operand> OperandsOf(int place) const;
    float ReadPushed(int place) const;
    std::optional<Location> FindAddress(int place, std::span<const Operand> operands) const;
    Location Locate(int slot, float index) const;
    Location Argument(int place, int number) const;

    // Each writes one instruction, and whatever the same operation can do of those behind it. Gives back where to go on.
    int Emit(int place);
    int EmitCalculation(const Calculation& calculation, int next);
    int EmitJumpIf(int place, const Calculation& calculation);
    int EmitUpdate(int place, const Update& update, const Location& address);

    void Add(Operation operation, std::initializer_list<Location> locations = {});
    void Add(const Calculation& calculation, Target target) {
        Add(calculation.Find(target), {calculation.left, calculation.right.value_or(Location())});
    }
    void AddJump(int target);

    const std::vector<uint8_t>& bytes_;
    const std::vector<Operand>& operands_;
    const ModeInfo& mode_;
    std::vector<Cell>& code_;
    int size_;
    std::vector<int> readInPlace_;  // where the code of an argument ends that its instruction reads by itself
    std::vector<bool> isTarget_;
    std::vector<int> places_;  // in the code, of each place in the byte code
    struct Jump {
        int cell, operation, target;
    };
    std::vector<Jump> jumps_;
    int operation_ = 0;  // the place of the latest
};

int Linker::ReadInt(int place) const {
    int value;
    std::memcpy(&value, &bytes_[place], sizeof value);
    return value;
}

int Linker::Length(int place) const {
    switch (At(place)) {
        case OpCode::Push: case OpCode::PushInt: case OpCode::Jump: case OpCode::JumpIfTrue: case OpCode::JumpIfFalse:
        case OpCode::JumpIfEqual: case OpCode::BlockEnter: return 5;
        case OpCode::JumpTable: return 5 + 4 * ReadInt(place + 1);
        case OpCode::Spawn: return 2;
        default: return 1;
    }
}

int Linker::Follow(int target) const {
    for (int i = 0; i < MaxDetours && target < size_ && At(target) == OpCode::Jump; ++i) target = Aim(target + 1);
    return target;
}

// JumpIfTrue keeps the value both ways; JumpIfFalse keeps it when it jumps and removes it
// otherwise. A known value thus settles each jump met here, and once it is gone only plain jumps
// are followed. If a JumpIfTrue aims at 40 and a Pop lies there, the way leads to 41 with pops
// set, or further if 41 holds a Jump.
Linker::Way Linker::Follow(int target, bool isTrue) const {
    for (int i = 0; i < MaxDetours && target < size_; ++i) {
        OpCode opCode = At(target);
        if (opCode == OpCode::Pop) return {Follow(target + 1), true};
        if (opCode == OpCode::JumpIfFalse && isTrue) return {Follow(target + 5), true};
        bool jumps = opCode == OpCode::Jump || (opCode == OpCode::JumpIfTrue && isTrue) || opCode == OpCode::JumpIfFalse;
        if (!jumps && opCode != OpCode::JumpIfTrue) break;
        target = jumps ? Aim(target + 1) : target + 5;
    }
    return {target, false};
}

// Marks where jumps end up after their detours, with the same Follow calls that the writing uses.
// If the two differed, an instruction could be joined to the one before it although a jump lands
// there.
void Linker::FindTargets() {
    for (int place = 0; place < size_; place += Length(place)) {
        switch (At(place)) {
            case OpCode::Jump: case OpCode::JumpIfEqual: case OpCode::BlockEnter:
                isTarget_[Follow(Aim(place + 1))] = true;
                break;
            case OpCode::JumpIfTrue: isTarget_[Follow(Aim(place + 1), true).target] = true; break;
            case OpCode::JumpIfFalse: isTarget_[Follow(Aim(place + 1), false).target] = true; break;
            case OpCode::JumpTable:
                for (int i = 0; i < ReadInt(place + 1); ++i) isTarget_[Follow(Aim(place + 5 + 4 * i))] = true;
                break;
            default: break;
        }
    }
}

std::span<const Operand> Linker::OperandsOf(int place) const {
    // Needs operands_ sorted by taker; an instruction without operands gets an empty span.
    auto found = std::ranges::equal_range(operands_, place, {}, &Operand::taker);
    return {found.begin(), found.end()};
}

// An outer instruction comes later than those within its arguments, and so has the last word on them.
void Linker::ChooseOperands() {
    for (auto next = operands_.begin(); next != operands_.end();) {
        std::span<const Operand> operands = OperandsOf(next->taker);
        OpCode opCode = At(next->taker);
        // These cases must match those in which Emit reads arguments in place. Otherwise a value
        // would be both read and pushed, or neither.
        if (Find(opCode, Source::Stack, Source::Stack, Target::Stack) || opCode == OpCode::Not ||
            FindAddress(next->taker, operands)) {
            // With PushInt at 0, Push at 5 and Get at 10, the Get sets entry 0 to 5 and entry 5 to
            // 10. An addition that takes the whole Get then sets entry 0 to 11, and all three are
            // passed over.
            for (const Operand& operand : operands) readInPlace_[operand.start] = operand.end;
        }
        next += static_cast<ptrdiff_t>(operands.size());
    }
}

// The bits of a PushInt go through the float as they are, without conversion; FindAddress casts
// them back.
float Linker::ReadPushed(int place) const { return At(place) == OpCode::Push0 ? 0 : std::bit_cast<float>(ReadInt(place + 1)); }

Linker::Location Linker::Locate(int slot, float index) const {
    int i = ToInt(index);
    // An index outside temporary memory goes the Block way even in slot 0, so Temporary operations
    // get only 0 to TemporaryLength - 1.
    if (slot == 0 && i >= 0 && i < TemporaryLength) return {Source::Temporary, {.index = i, .view = 0}};
    return {Source::Block, {.index = i, .view = Context::ViewOffset(slot)}};
}

// The value in memory that an instruction gets or changes, where it is the same each time.
std::optional<Linker::Location> Linker::FindAddress(int place, std::span<const Operand> operands) const {
    OpCode opCode = At(place);
    if (!IsGet(opCode) && !IsSet(opCode) && !FindUpdate(opCode)) return {};
    bool isTemporary = opCode == OpCode::Get0 || opCode == OpCode::Set0 || opCode == OpCode::Set0D;
    // Operand 0 is the slot, 1 the index and 2 the value; Get0, Set0 and Set0D have no slot but
    // keep the numbering. An operand counts here only if it is a single instruction, a push whose
    // value is known now.
    auto find = [&](int number) {
        auto found = std::ranges::find(operands, number, &Operand::number);
        return found != operands.end() && Length(found->start) == found->end - found->start ? &*found : nullptr;
    };
    const Operand *slot = find(0), *index = find(1);
    if (!index || (!slot && !isTemporary)) return {};
    int number = isTemporary ? 0 : std::bit_cast<int>(ReadPushed(slot->start));
    if (!IsGet(opCode) && number == mode_.DespawnSlot()) return {};  // a write there asks for more
    return Locate(number, ReadPushed(index->start));
}

// An argument that is not listed has been left on the stack by the code before. A single
// instruction is a constant. The rest are gets at a known address: an index push and Get0, or a
// slot push of five bytes, an index push and Get.
Linker::Location Linker::Argument(int place, int number) const {
    std::span<const Operand> operands = OperandsOf(place);
    auto operand = std::ranges::find(operands, number, &Operand::number);
    if (operand == operands.end()) return {};
    int start = operand->start, last = operand->end - 1;
    if (Length(start) == operand->end - start) return Constant(ReadPushed(start));
    bool isTemporary = At(last) == OpCode::Get0;
    return Locate(isTemporary ? 0 : ReadInt(start + 1), ReadPushed(isTemporary ? start : start + 5));
}

// Stack arguments take no cell: a Temporary and a Constant make three cells with the operation,
// two from the stack only one. The operation's place is kept as the origin of jump distances.
void Linker::Add(Operation operation, std::initializer_list<Location> locations) {
    operation_ = static_cast<int>(code_.size());
    code_.push_back({.operation = operation});
    for (const Location& location : locations) {
        if (location.source != Source::Stack) code_.push_back(location.cell);
    }
}

void Linker::AddJump(int target) {
    jumps_.push_back({static_cast<int>(code_.size()), operation_, target});
    code_.emplace_back();
}

int Linker::EmitCalculation(const Calculation& calculation, int next) {
    // Push stands for nothing to join. An instruction on which a jump lands has to keep a place of
    // its own.
    OpCode after = next < size_ && !isTarget_[next] ? At(next) : OpCode::Push;
    if (IsSet(after)) {
        auto address = FindAddress(next, OperandsOf(next));
        // Only these two sets leave nothing on the stack; after the others the value is still
        // needed there.
        if (address && calculation.Find(address->AsTarget()) && (after == OpCode::SetD || after == OpCode::Set0D)) {
            Add(calculation, address->AsTarget());
            code_.push_back(address->cell);
            return next + 1;
        }
    }
    if (after == OpCode::JumpIfTrue || after == OpCode::JumpIfFalse) return EmitJumpIf(next, calculation);
    Add(calculation, Target::Stack);
    return next;
}

int Linker::EmitJumpIf(int place, const Calculation& calculation) {
    bool ifTrue = At(place) == OpCode::JumpIfTrue;
    Way jump = Follow(Aim(place + 1), ifTrue);
    int next = place + 5;
    // Whether the value goes where it does not jump: JumpIfFalse removes it, JumpIfTrue keeps it
    // unless a Pop follows, which is then taken in here.
    bool pops = !ifTrue;
    if (ifTrue && next < size_ && At(next) == OpCode::Pop && !isTarget_[next]) {
        pops = true;
        ++next;
    }
    Target target = ifTrue ? Target::JumpIfTrue : Target::JumpIfFalse;
    // The joined operation leaves no value on the stack, so it fits only if both ways do without
    // it.
    if (jump.pops && pops && calculation.Find(target)) {
        Add(calculation, target);
    } else {
        if (calculation.right || calculation.left.source != Source::Stack) Add(calculation, Target::Stack);
        Add(FindJump(ifTrue, jump.pops, pops));
    }
    AddJump(jump.target);
    return next;
}

int Linker::EmitUpdate(int place, const Update& update, const Location& address) {
    bool isStep = update.other != 0;
    Calculation calculation{address, isStep ? Constant(update.other) : Argument(place, 2), update.function};
    if (place + 1 < size_ && At(place + 1) == OpCode::Pop && !isTarget_[place + 1]) {
        Add(calculation, address.AsTarget());
        code_.push_back(address.cell);
        return place + 2;
    }
    if (update.yieldsOld) {
        // The old value is pushed before memory changes. Only steps come here, and their other
        // argument is a constant, so the push cannot hide an argument on the stack.
        Add({address}, Target::Stack);
        Add(calculation, address.AsTarget());
        code_.push_back(address.cell);
    } else {
        Add(calculation, Target::Stack);
        Add(FindStore(address.AsTarget()), {address});
    }
    return place + 1;
}

int Linker::Emit(int place) {
    OpCode opCode = At(place);
    int next = place + Length(place);
    auto address = FindAddress(place, OperandsOf(place));
    if (Find(opCode, Source::Stack, Source::Stack, Target::Stack)) {
        return EmitCalculation({Argument(place, 0), Argument(place, 1), opCode}, next);
    }
    if (opCode == OpCode::Not) return EmitCalculation({Argument(place, 0), Constant(0), OpCode::Equal}, next);
    if (opCode == OpCode::Push || opCode == OpCode::Push0 || opCode == OpCode::PushInt) {
        return EmitCalculation({Constant(ReadPushed(place))}, next);
    }
    if (address && IsGet(opCode)) return EmitCalculation({*address}, next);
    if (address && IsSet(opCode)) {
        Calculation value{Argument(place, 2)};
        if (opCode == OpCode::SetD || opCode == OpCode::Set0D) {
            Add(value, address->AsTarget());
            code_.push_back(address->cell);
        } else {
            if (value.left.source != Source::Stack) Add(value, Target::Stack);
            Add(FindStore(address->AsTarget()), {*address});
        }
        return next;
    }
    // FindAddress has an answer only for gets, sets and updates, and the first two have returned
    // by now, so FindUpdate yields a value.
    if (address) return EmitUpdate(place, *FindUpdate(opCode), *address);
    if (opCode == OpCode::JumpIfTrue || opCode == OpCode::JumpIfFalse) return EmitJumpIf(place, {});

    Add(Find(opCode));
    if (opCode == OpCode::Jump || opCode == OpCode::JumpIfEqual || opCode == OpCode::BlockEnter) {
        AddJump(Follow(Aim(place + 1)));
    } else if (opCode == OpCode::JumpTable) {
        int count = ReadInt(place + 1);
        code_.push_back({.jump = count});
        for (int i = 0; i < count; ++i) AddJump(Follow(Aim(place + 5 + 4 * i)));
    } else if (opCode == OpCode::Spawn) {
        code_.push_back({.jump = bytes_[place + 1]});
    }
    return next;
}

Code Linker::Link() {
    Code start{static_cast<int>(code_.size())};
    FindTargets();
    ChooseOperands();
    for (int place = 0; place < size_;) {
        places_[place] = static_cast<int>(code_.size());
        // 0 means that nothing is read in place here, since an end lies behind its start.
        place = readInPlace_[place] ? readInPlace_[place] : Emit(place);
    }
    // Jumps behind the last instruction land on the end operation.
    places_[size_] = static_cast<int>(code_.size());
    Add(FindEnd());
    // Counted from the operation, not from the jump's own cell: from an operation at 100 to a
    // target at 120 it is 20, and backwards it is negative.
    for (const Jump& jump : jumps_) code_[jump.cell].jump = places_[jump.target] - jump.operation;
    return start;
}

}  // namespace

Code Link(const Chunk& chunk, const ModeInfo& mode, std::vector<Cell>& code) {
    return Linker(chunk, mode, code).Link();
}

}  // namespace Vantrel::Runtimes::Script
