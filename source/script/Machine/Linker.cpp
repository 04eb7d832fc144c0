#include "Machine/Linker.h"

#include "Machine/Machine.h"

namespace Vantrel::Runtimes::Script {
namespace {

constexpr int MaxDetours = 32;  // how many jumps to jumps are followed; in an endless loop they never end

// Where an argument is read, or a value is stored.
struct Location {
    static Location Constant(float value) { return {Source::Constant, {.constant = value, .view = -1}}; }
    static Location Memory(int slot, float index) {
        int i = ToInt(index);
        bool isTemporary = slot == 0 && i >= 0 && i < TemporaryLength;
        return {isTemporary ? Source::Temporary : Source::Block, {.index = i, .view = Context::ViewOffset(slot)}};
    }
    bool IsConstant() const { return source == Source::Constant; }
    Target AsTarget() const { return source == Source::Temporary ? Target::Temporary : Target::Block; }

    Source source = Source::Stack;
    Cell cell = {};
};

// A function and its arguments. Push stands for a single value, unchanged.
struct Calculation {
    Operation FindOperation(Target target) const;
    OpCode function;
    std::vector<Location> arguments;
};

Operation Calculation::FindOperation(Target target) const {
    if (function == OpCode::Push) return FindMove(arguments[0].source, target);
    if (arguments.size() == 2) {
        if (Operation found = Script::Find(function, arguments[0].source, arguments[1].source, target)) return found;
    }
    int stackMask = 0;
    for (size_t i = 0; i < arguments.size(); ++i) stackMask |= (arguments[i].source == Source::Stack) << i;
    return Script::Find(function, stackMask, target);
}

// How an instruction updates a value in memory: by a function of the old value and another one.
struct Update {
    OpCode function = OpCode::Push;
    float other = 0;  // the other value, if it is not an argument
    bool yieldsOld = false;
    explicit operator bool() const { return function != OpCode::Push; }
};
constexpr Update FindUpdate(OpCode opCode) {
    switch (opCode) {
        case OpCode::SetAdd: return {OpCode::Add};
        case OpCode::SetSubtract: return {OpCode::Subtract};
        case OpCode::SetMultiply: return {OpCode::Multiply};
        case OpCode::SetDivide: return {OpCode::Divide};
        case OpCode::IncrementPre: return {OpCode::Add, 1, true};
        case OpCode::IncrementPost: return {OpCode::Add, 1};
        case OpCode::DecrementPre: return {OpCode::Add, -1, true};
        case OpCode::DecrementPost: return {OpCode::Add, -1};
        default: return {};
    }
}

class Linker {
public:
    Linker(const Chunk& chunk, const ModeInfo& mode, std::vector<Cell>& code)
        : bytes_(chunk.bytes), operands_(chunk.operands), mode_(mode), code_(code), size_(static_cast<int>(bytes_.size())),
          skipTo_(size_), isTarget_(size_ + 1), linkedPlaces_(size_ + 1) {}

    Code Link();

private:
    OpCode At(int place) const { return static_cast<OpCode>(bytes_[place]); }
    int ReadInt(int place) const;
    float ReadPushed(int place) const { return At(place) == OpCode::Push0 ? 0 : std::bit_cast<float>(ReadInt(place + 1)); }
    int Length(int place) const;
    int TargetOf(int jump) const { return jump + 4 + ReadInt(jump); }
    // The instruction at a place, if it can be merged into the one before. If a jump leads there, it must stay by itself.
    std::optional<OpCode> Mergeable(int place) const {
        return place < size_ && !isTarget_[place] ? std::optional(At(place)) : std::nullopt;
    }

    // Where a jump leads in the end, if there are more jumps at its target.
    int Follow(int target) const;
    // The same for a jump that leaves a value on the stack which is known to be true or false. It may be popped on the way.
    struct JumpEnd {
        int target;
        bool pops;
    };
    JumpEnd Follow(int target, bool isTrue) const;
    void FindTargets();

    // An instruction with those of its arguments that can be read in place.
    struct Call {
        OpCode opCode;
        std::array<Location, 5> arguments;
    };
    std::span<const Operand> OperandsOf(int place) const;
    Call Decode(int place) const;
    Location ReadOperand(const Operand& operand) const;
    Calculation AsCalculation(const Call& call) const;    // its function is Push if the call is no calculation
    std::optional<int> FindSlot(const Call& call) const;  // the slot, if an operation can access its block directly
    void ChooseOperands();

    // Each writes one instruction, merged with those behind it that the same operation can do. Returns where to continue.
    int Emit(int place);
    int EmitCalculation(const Calculation& calculation, int next);
    int EmitJumpIf(int place, const Calculation& calculation);
    int EmitMemory(const Call& call, int slot, int next);
    int EmitUpdate(const Update& update, const Location& memory, const Location& value, int next);

    void Add(Operation operation, std::span<const Location> locations = {});
    void Add(const Calculation& calculation, Target target) {
        Add(calculation.FindOperation(target), calculation.arguments);
    }
    void AddTo(const Calculation& calculation, const Location& target) {
        Add(calculation, target.AsTarget());
        code_.push_back(target.cell);
    }
    void AddJump(int target);

    const std::vector<uint8_t>& bytes_;
    const std::vector<Operand>& operands_;
    const ModeInfo& mode_;
    std::vector<Cell>& code_;
    int size_;
    std::vector<int> skipTo_;  // by the start of an argument's code: its end, if the argument is read in place
    std::vector<bool> isTarget_;
    std::vector<int> linkedPlaces_;  // the place in the linked code for each place in the byte code
    struct Jump {
        int cell, operation, target;
    };
    std::vector<Jump> jumps_;
    int operation_ = 0;  // the place of the latest operation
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
    for (int i = 0; i < MaxDetours && target < size_ && At(target) == OpCode::Jump; ++i) target = TargetOf(target + 1);
    return target;
}

Linker::JumpEnd Linker::Follow(int target, bool isTrue) const {
    for (int i = 0; i < MaxDetours && target < size_; ++i) {
        OpCode opCode = At(target);
        if (opCode == OpCode::Pop) return {Follow(target + 1), true};
        if (opCode == OpCode::JumpIfFalse && isTrue) return {Follow(target + 5), true};
        bool jumps = opCode == OpCode::Jump || (opCode == OpCode::JumpIfTrue && isTrue) || opCode == OpCode::JumpIfFalse;
        if (!jumps && opCode != OpCode::JumpIfTrue) break;
        target = jumps ? TargetOf(target + 1) : target + 5;
    }
    return {target, false};
}

void Linker::FindTargets() {
    for (int place = 0; place < size_; place += Length(place)) {
        switch (At(place)) {
            case OpCode::Jump: case OpCode::JumpIfEqual: case OpCode::BlockEnter:
                isTarget_[Follow(TargetOf(place + 1))] = true;
                break;
            case OpCode::JumpIfTrue: isTarget_[Follow(TargetOf(place + 1), true).target] = true; break;
            case OpCode::JumpIfFalse: isTarget_[Follow(TargetOf(place + 1), false).target] = true; break;
            case OpCode::JumpTable:
                for (int i = 0; i < ReadInt(place + 1); ++i) isTarget_[Follow(TargetOf(place + 5 + 4 * i))] = true;
                break;
            default: break;
        }
    }
}

std::span<const Operand> Linker::OperandsOf(int place) const {
    auto found = std::ranges::equal_range(operands_, place, {}, &Operand::instruction);
    return {found.begin(), found.end()};
}

// The argument's code is a push, or the two or three instructions that read a value from memory.
Location Linker::ReadOperand(const Operand& operand) const {
    int start = operand.start;
    if (start + Length(start) == operand.end) return Location::Constant(ReadPushed(start));
    if (At(operand.end - 1) == OpCode::Get0) return Location::Memory(0, ReadPushed(start));
    return Location::Memory(ReadInt(start + 1), ReadPushed(start + 5));
}

Linker::Call Linker::Decode(int place) const {
    Call call{At(place), {}};
    for (const Operand& operand : OperandsOf(place)) call.arguments[operand.number] = ReadOperand(operand);
    bool isTemporary = call.opCode == OpCode::Get0 || call.opCode == OpCode::Set0 || call.opCode == OpCode::Set0D;
    if (isTemporary) call.arguments[0] = Location::Constant(std::bit_cast<float>(0));
    return call;
}

Calculation Linker::AsCalculation(const Call& call) const {
    if (call.opCode == OpCode::Not) return {OpCode::Equal, {call.arguments[0], Location::Constant(0)}};
    int count = CountFloats(call.opCode);
    return {count ? call.opCode : OpCode::Push, {call.arguments.begin(), call.arguments.begin() + count}};
}

std::optional<int> Linker::FindSlot(const Call& call) const {
    bool isGet = call.opCode == OpCode::Get || call.opCode == OpCode::Get0;
    bool isSet = call.opCode >= OpCode::Set && call.opCode <= OpCode::Set0D;
    if ((!isGet && !isSet && !FindUpdate(call.opCode)) || !call.arguments[0].IsConstant()) return {};
    int slot = std::bit_cast<int>(call.arguments[0].cell.constant);
    if (!isGet && slot == mode_.DespawnSlot()) return {};  // a write there also sets needDespawn
    bool needsIndex = call.opCode == OpCode::Set || call.opCode == OpCode::Set0 || FindUpdate(call.opCode);
    if (needsIndex && !call.arguments[1].IsConstant()) return {};
    return slot;
}

// An outer instruction comes later than those within its arguments, so its choice replaces theirs.
void Linker::ChooseOperands() {
    for (auto next = operands_.begin(); next != operands_.end();) {
        std::span<const Operand> operands = OperandsOf(next->instruction);
        Call call = Decode(next->instruction);
        if (AsCalculation(call).function != OpCode::Push || FindSlot(call)) {
            for (const Operand& operand : operands) skipTo_[operand.start] = operand.end;
        }
        next += static_cast<ptrdiff_t>(operands.size());
    }
}

void Linker::Add(Operation operation, std::span<const Location> locations) {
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
    std::optional<OpCode> after = Mergeable(next);
    if (after == OpCode::JumpIfTrue || after == OpCode::JumpIfFalse) return EmitJumpIf(next, calculation);
    if (after == OpCode::SetD || after == OpCode::Set0D) {
        Call set = Decode(next);
        auto slot = FindSlot(set);
        if (slot && set.arguments[1].IsConstant()) {
            Location memory = Location::Memory(*slot, set.arguments[1].cell.constant);
            if (calculation.FindOperation(memory.AsTarget())) {
                AddTo(calculation, memory);
                return next + 1;
            }
        }
    }
    Add(calculation, Target::Stack);
    return next;
}

int Linker::EmitJumpIf(int place, const Calculation& calculation) {
    bool ifTrue = At(place) == OpCode::JumpIfTrue;
    JumpEnd jump = Follow(TargetOf(place + 1), ifTrue);
    int next = place + 5;
    bool pops = !ifTrue;
    if (ifTrue && Mergeable(next) == OpCode::Pop) {
        pops = true;
        ++next;
    }
    Target target = ifTrue ? Target::JumpIfTrue : Target::JumpIfFalse;
    if (jump.pops && pops && calculation.FindOperation(target)) {
        Add(calculation, target);
    } else {
        if (calculation.function != OpCode::Push || calculation.arguments[0].source != Source::Stack) {
            Add(calculation, Target::Stack);
        }
        Add(FindJump(ifTrue, jump.pops, pops));
    }
    AddJump(jump.target);
    return next;
}

int Linker::EmitUpdate(const Update& update, const Location& memory, const Location& value, int next) {
    Calculation calculation{update.function, {memory, update.other != 0 ? Location::Constant(update.other) : value}};
    if (Mergeable(next) == OpCode::Pop) {
        AddTo(calculation, memory);
        return next + 1;
    }
    if (update.yieldsOld) {
        Add({OpCode::Push, {memory}}, Target::Stack);
        AddTo(calculation, memory);
    } else {
        Add(calculation, Target::Stack);
        Add(FindStore(memory.AsTarget()), {{memory}});
    }
    return next;
}

int Linker::EmitMemory(const Call& call, int slot, int next) {
    const Location &index = call.arguments[1], &value = call.arguments[2];
    bool isGet = call.opCode == OpCode::Get || call.opCode == OpCode::Get0;
    if (!index.IsConstant()) {
        Location block{Source::Block, {.index = 0, .view = Context::ViewOffset(slot)}};
        if (isGet) Add(FindLoadItem(index.source != Source::Stack), {{block, index}});
        else Add(FindStoreItem(index.source != Source::Stack, value.source != Source::Stack), {{block, index, value}});
        return next;
    }
    Location memory = Location::Memory(slot, index.cell.constant);
    if (isGet) return EmitCalculation({OpCode::Push, {memory}}, next);
    if (Update update = FindUpdate(call.opCode)) return EmitUpdate(update, memory, value, next);
    Calculation written{OpCode::Push, {value}};
    if (call.opCode == OpCode::SetD || call.opCode == OpCode::Set0D) {
        AddTo(written, memory);
    } else {
        if (value.source != Source::Stack) Add(written, Target::Stack);
        Add(FindStore(memory.AsTarget()), {{memory}});
    }
    return next;
}

int Linker::Emit(int place) {
    Call call = Decode(place);
    int next = place + Length(place);
    if (Calculation calculation = AsCalculation(call); calculation.function != OpCode::Push) {
        return EmitCalculation(calculation, next);
    }
    if (auto slot = FindSlot(call)) return EmitMemory(call, *slot, next);

    switch (call.opCode) {
        case OpCode::Push: case OpCode::Push0: case OpCode::PushInt:
            return EmitCalculation({OpCode::Push, {Location::Constant(ReadPushed(place))}}, next);
        case OpCode::JumpIfTrue: case OpCode::JumpIfFalse: return EmitJumpIf(place, {OpCode::Push, {Location()}});
        default: break;
    }
    Add(Find(call.opCode));
    switch (call.opCode) {
        case OpCode::Jump: case OpCode::JumpIfEqual: case OpCode::BlockEnter: AddJump(Follow(TargetOf(place + 1))); break;
        case OpCode::JumpTable: {
            int count = ReadInt(place + 1);
            code_.push_back({.jump = count});
            for (int i = 0; i < count; ++i) AddJump(Follow(TargetOf(place + 5 + 4 * i)));
            break;
        }
        case OpCode::Spawn: code_.push_back({.jump = bytes_[place + 1]}); break;
        default: break;
    }
    return next;
}

Code Linker::Link() {
    Code start{static_cast<int>(code_.size())};
    FindTargets();
    ChooseOperands();
    for (int place = 0; place < size_;) {
        linkedPlaces_[place] = static_cast<int>(code_.size());
        place = skipTo_[place] ? skipTo_[place] : Emit(place);
    }
    linkedPlaces_[size_] = static_cast<int>(code_.size());
    Add(FindEnd());
    for (const Jump& jump : jumps_) code_[jump.cell].jump = linkedPlaces_[jump.target] - jump.operation;
    return start;
}

}  // namespace

Code Link(const Chunk& chunk, const ModeInfo& mode, std::vector<Cell>& code) {
    return Linker(chunk, mode, code).Link();
}

}  // namespace Vantrel::Runtimes::Script
