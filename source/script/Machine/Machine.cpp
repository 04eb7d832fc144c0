// Each operation is a function that ends by calling the next, which the compiler turns into a jump. To keep this fast,
// nothing may take the address of the four parameters, and anything long or rare is a call into another file.
#include "Machine/Machine.h"

#include "Machine/Operations.h"

namespace Vantrel::Runtimes::Script {

#define OPERATION(Name) \
    float Name([[maybe_unused]] const Cell* at, [[maybe_unused]] float* stack, [[maybe_unused]] Context* context, float top)
#define GO(place) \
    const Cell* next = place; \
    [[clang::musttail]] return next->operation(next, stack, context, top)
// Ends the run if its allowance is used up; Context::Run then throws the error.
#define JUMP(place) \
    if (Allowance::IsUsedUp()) [[unlikely]] return top; \
    GO(place)

// --- Operations that read arguments in place and may store their value or jump by it

template <Source source> static float Load(const Cell& cell, const Context* context) {
    if constexpr (source == Source::Constant) {
        return cell.constant;
    } else if constexpr (source == Source::Temporary) {
        return context->temporary[cell.index];
    } else {
        if (source == Source::Any && cell.view < 0) return cell.constant;
        const BlockView& view = context->ViewAt(cell.view);
        return static_cast<uint32_t>(cell.index) < view.readable ? view.values[cell.index] : 0;
    }
}

template <Target target> static void Store(const Cell& cell, Context* context, float value) {
    if constexpr (target == Target::Temporary) {
        context->temporary[cell.index] = value;
    } else {
        const BlockView& view = context->ViewAt(cell.view);
        if (static_cast<uint32_t>(cell.index) < view.writable) view.values[cell.index] = value;
    }
}

template <Source... sources> struct From {
    static constexpr std::array<Source, sizeof...(sources)> Sources{sources...};
    static constexpr int CountBefore(int end, bool onStack) {
        int count = 0;
        for (int i = 0; i < end; ++i) count += (Sources[i] == Source::Stack) == onStack;
        return count;
    }
    static constexpr int Count = sizeof...(sources), OnStack = CountBefore(Count, true), InCode = Count - OnStack;

    template <int i> static float Argument(const Cell* at, const float* stack, const Context* context, float top) {
        constexpr int place = CountBefore(i, Sources[i] == Source::Stack);
        if constexpr (Sources[i] != Source::Stack) return Load<Sources[i]>(at[1 + place], context);
        else return place == OnStack - 1 ? top : stack[place + 1 - OnStack];
    }
    template <auto Function, size_t... I>
    static float Apply(const Cell* at, const float* stack, const Context* context, float top, std::index_sequence<I...>) {
        return Function(Argument<I>(at, stack, context, top)...);
    }

    template <auto Function, Target target> static OPERATION(Compute) {
        float value = Apply<Function>(at, stack, context, top, std::make_index_sequence<Count>());
        if constexpr (target == Target::Stack) {
            if constexpr (OnStack == 0) *stack = top;
            stack += 1 - OnStack;
            top = value;
            GO(at + 1 + InCode);
        } else {
            stack -= OnStack;
            if constexpr (OnStack > 0) top = *stack;
            const Cell& targetCell = at[1 + InCode];
            if constexpr (target == Target::JumpIfFalse || target == Target::JumpIfTrue) {
                if ((value != 0) == (target == Target::JumpIfTrue)) {
                    JUMP(at + targetCell.jump);
                }
            } else {
                Store<target>(targetCell, context, value);
            }
            GO(at + 2 + InCode);
        }
    }
};

static float Identity(float value) { return value; }

template <Target target> static OPERATION(StoreTop) {
    Store<target>(at[1], context, top);
    GO(at + 2);
}

template <Source indexSource> static OPERATION(LoadItem) {
    const BlockView& view = context->ViewAt(at[1].view);
    float index = top;
    if constexpr (indexSource != Source::Stack) {
        index = Load<indexSource>(at[2], context);
        *stack++ = top;
    }
    auto i = static_cast<uint32_t>(ToInt(index));
    top = i < view.readable ? view.values[i] : 0;
    GO(at + (indexSource == Source::Stack ? 2 : 3));
}

template <Source indexSource, Source valueSource> static OPERATION(StoreItem) {
    constexpr int countOnStack = (indexSource == Source::Stack) + (valueSource == Source::Stack);
    const BlockView& view = context->ViewAt(at[1].view);
    float index = valueSource == Source::Stack ? stack[-1] : top, value = top;
    if constexpr (indexSource != Source::Stack) index = Load<indexSource>(at[2], context);
    if constexpr (valueSource != Source::Stack) value = Load<valueSource>(at[2 + (indexSource != Source::Stack)], context);
    auto i = static_cast<uint32_t>(ToInt(index));
    if (i < view.writable) view.values[i] = value;
    stack -= countOnStack;
    if constexpr (countOnStack > 0) top = *stack;
    GO(at + 4 - countOnStack);
}

// --- Instructions that are functions of values on the stack

template <class T> constexpr int Width = 1;  // how many stack values a parameter takes
template <> constexpr int Width<Context&> = 0;
template <size_t Count> constexpr int Width<std::span<const float, Count>> = Count;

template <class T> static T Convert(float value) {
    if constexpr (std::same_as<T, int>) return ToInt(value);
    else if constexpr (std::same_as<T, Slot>) return {std::bit_cast<int>(value)};
    else return value;
}

template <class Result, class... Parameters> struct Call {
    static constexpr int Count = (Width<Parameters> + ... + 0);
    static constexpr bool TakesArray = ((Width<Parameters> > 1) || ...);
    static constexpr int PlaceOf(int parameter) {
        std::array<int, sizeof...(Parameters) + 1> widths{Width<Parameters>...};
        return std::accumulate(widths.begin(), widths.begin() + parameter, 0);
    }
    template <class T, int place> static T Argument(const float* first, Context* context, float top) {
        if constexpr (std::same_as<T, Context&>) return *context;
        else if constexpr (Width<T> > 1) return T(first + place, Width<T>);
        else return Convert<T>(place == Count - 1 ? top : first[place]);
    }
    template <Result (*Function)(Parameters...), size_t... I>
    static Result Apply(const float* first, Context* context, float top, std::index_sequence<I...>) {
        return Function(Argument<Parameters, PlaceOf(I)>(first, context, top)...);
    }

    template <Result (*Function)(Parameters...)> static OPERATION(Operate) {
        constexpr std::index_sequence_for<Parameters...> all;
        if constexpr (TakesArray || Count == 0) *stack = top;
        if constexpr (std::is_void_v<Result>) {
            Apply<Function>(stack + 1 - Count, context, top, all);
            stack -= Count;
            if constexpr (Count > 0) top = *stack;
        } else {
            top = std::bit_cast<float>(Apply<Function>(stack + 1 - Count, context, top, all));
            stack += 1 - Count;
        }
        GO(at + 1);
    }
};

// Spawn takes as many values as the code says.
using Variadic = void(Context& context, float first, std::span<const float> rest);
template <> struct Call<void, Context&, float, std::span<const float>> {
    template <Variadic* Function> static OPERATION(Operate) {
        int64_t count = at[1].jump;
        *stack = top;
        stack -= count;
        Function(*context, *stack, {stack + 1, static_cast<size_t>(count)});
        top = *--stack;
        GO(at + 2);
    }
};

template <auto Function> static constexpr Operation Plain = []<class Result, class... Parameters>(Result (*)(Parameters...)) {
    if constexpr (std::same_as<decltype(Function), Operation>) return Function;
    else return Call<Result, Parameters...>::template Operate<Function>;
}(Function);

// --- Control flow

namespace Operations {

static constexpr Operation Push = From<Source::Constant>::Compute<Identity, Target::Stack>, Push0 = Push, PushInt = Push;

static OPERATION(Pop) {
    top = *--stack;
    GO(at + 1);
}

static OPERATION(Jump) { JUMP(at + at[1].jump); }

static OPERATION(JumpTable) {  // followed by its size, a jump for each number below that, and the code for all other values
    float value = top;
    int64_t count = at[1].jump, index = ToInt(value);
    bool isListed = index >= 0 && index < count && static_cast<float>(index) == value;
    top = *--stack;
    JUMP(at + (isListed ? at[2 + index].jump : 2 + count));
}

static OPERATION(JumpIfEqual) {
    bool isEqual = top == stack[-1];
    top = *--stack;
    if (isEqual) {
        top = *--stack;
        JUMP(at + at[1].jump);
    }
    GO(at + 2);
}

template <bool ifTrue, bool popsIfJumping, bool popsOtherwise> static OPERATION(JumpIf) {
    if ((top != 0) == ifTrue) {
        if constexpr (popsIfJumping) top = *--stack;
        JUMP(at + at[1].jump);
    }
    if constexpr (popsOtherwise) top = *--stack;
    GO(at + 2);
}
static constexpr Operation JumpIfTrue = JumpIf<true, false, false>, JumpIfFalse = JumpIf<false, false, true>;

static OPERATION(BlockEnter) {
    *stack = top;  // a Break returns to this stack, with its value on top
    *context->openBlocksEnd++ = {stack + 1, at + at[1].jump};
    GO(at + 2);
}

static OPERATION(BlockLeave) {
    --context->openBlocksEnd;
    GO(at + 1);
}

static OPERATION(Break) {  // its value is on top, and stays there
    int count = ToInt(*--stack);
    if (count > 0 && count <= context->openBlocksEnd - context->openBlocks.data()) {
        context->openBlocksEnd -= count;
        stack = context->openBlocksEnd->stack;
        JUMP(context->openBlocksEnd->exit);
    }
    GO(at + 1);
}

}  // namespace Operations

static OPERATION(End) { return top; }

// --- Look-up

#define SCRIPT_PLAIN(Name, ...) Plain<Operations::Name>,
static constexpr std::array<Operation, OpCodeCount> Instructions{
    SCRIPT_FUNCTIONS(SCRIPT_PLAIN, SCRIPT_LEAVE_OUT, SCRIPT_PLAIN)};

Operation Find(OpCode opCode) { return Instructions[static_cast<int>(opCode)]; }

// One operation for each combination of sources and target. Only comparisons can jump, and only calculations can store.
template <auto Function, bool isComparison, int i> constexpr Operation Combination = [] {
    constexpr auto left = static_cast<Source>(i / TargetCount / SourceCount);
    constexpr auto right = static_cast<Source>(i / TargetCount % SourceCount);
    constexpr auto target = static_cast<Target>(i % TargetCount);
    if constexpr (target != Target::Stack && isComparison != (target > Target::Block)) return Operation{};
    else return Operation{From<left, right>::template Compute<Function, target>};
}();
using Combinations = std::array<Operation, SourceCount * SourceCount * TargetCount>;
template <auto Function, bool isComparison>
constexpr Combinations AllCombinations = []<int... i>(std::integer_sequence<int, i...>) {
    return Combinations{Combination<Function, isComparison, i>...};
}(std::make_integer_sequence<int, SourceCount * SourceCount * TargetCount>());

Operation Find(OpCode function, Source left, Source right, Target target) {
    auto find = [&](const Combinations& all) {
        return all[(static_cast<int>(left) * SourceCount + static_cast<int>(right)) * TargetCount +
            static_cast<int>(target)];
    };
    switch (function) {
        case OpCode::Add: return find(AllCombinations<Operations::Add, false>);
        case OpCode::Subtract: return find(AllCombinations<Operations::Subtract, false>);
        case OpCode::Multiply: return find(AllCombinations<Operations::Multiply, false>);
        case OpCode::Divide: return find(AllCombinations<Operations::Divide, false>);
        case OpCode::Min: return find(AllCombinations<Operations::Min, false>);
        case OpCode::Max: return find(AllCombinations<Operations::Max, false>);
        case OpCode::Equal: return find(AllCombinations<Operations::Equal, true>);
        case OpCode::NotEqual: return find(AllCombinations<Operations::NotEqual, true>);
        case OpCode::Greater: return find(AllCombinations<Operations::Greater, true>);
        case OpCode::GreaterOr: return find(AllCombinations<Operations::GreaterOr, true>);
        case OpCode::Less: return find(AllCombinations<Operations::Less, true>);
        case OpCode::LessOr: return find(AllCombinations<Operations::LessOr, true>);
        default: return nullptr;
    }
}

template <class Result, class... Parameters> static constexpr int CountFloats(Result (*)(Parameters...)) {
    constexpr bool isOfFloats = (std::same_as<Parameters, float> && ... && std::same_as<Result, float>);
    return isOfFloats && sizeof...(Parameters) <= 5 ? sizeof...(Parameters) : 0;
}

int CountFloats(OpCode function) {
#define SCRIPT_COUNT(Name, ...) CountFloats(Operations::Name),
    static constexpr int all[] = {SCRIPT_FUNCTIONS(SCRIPT_COUNT, SCRIPT_LEAVE_OUT, SCRIPT_COUNT)};
    return all[static_cast<int>(function)];
}

// One operation for each choice of arguments that are on the stack.
template <auto Function, Target target> struct Choices {
    template <int stackMask, size_t... i> static constexpr Operation Choice(std::index_sequence<i...>) {
        return From<(stackMask >> i & 1 ? Source::Stack : Source::Any)...>::template Compute<Function, target>;
    }
    template <int... stackMask> static Operation Find(int choice, std::integer_sequence<int, stackMask...>) {
        static constexpr Operation all[] = {Choice<stackMask>(std::make_index_sequence<CountFloats(Function)>())...};
        return all[choice];
    }
    static Operation Find(int choice) {
        if constexpr (CountFloats(Function) == 0) return nullptr;
        else return Find(choice, std::make_integer_sequence<int, 1 << CountFloats(Function)>());
    }
};

Operation Find(OpCode function, int stackMask, Target target) {
#define SCRIPT_CHOICE(Name, ...) \
    case OpCode::Name: \
        if (target == Target::Stack) return Choices<Operations::Name, Target::Stack>::Find(stackMask); \
        return target == Target::Temporary ? Choices<Operations::Name, Target::Temporary>::Find(stackMask) : nullptr;
    switch (function) { SCRIPT_FUNCTIONS(SCRIPT_CHOICE, SCRIPT_LEAVE_OUT, SCRIPT_CHOICE) }
    return nullptr;
}

template <Source source> static Operation FindMoveFrom(Target target) {
    using From = From<source>;
    switch (target) {
        case Target::Stack: return From::template Compute<Identity, Target::Stack>;
        case Target::Temporary: return From::template Compute<Identity, Target::Temporary>;
        case Target::Block: return From::template Compute<Identity, Target::Block>;
        case Target::JumpIfFalse: return From::template Compute<Identity, Target::JumpIfFalse>;
        case Target::JumpIfTrue: return From::template Compute<Identity, Target::JumpIfTrue>;
    }
    return nullptr;
}

Operation FindMove(Source source, Target target) {
    switch (source) {
        case Source::Stack: return FindMoveFrom<Source::Stack>(target);
        case Source::Constant: return FindMoveFrom<Source::Constant>(target);
        case Source::Temporary: return FindMoveFrom<Source::Temporary>(target);
        case Source::Block: return FindMoveFrom<Source::Block>(target);
        case Source::Any: return FindMoveFrom<Source::Any>(target);
    }
    return nullptr;
}

Operation FindStore(Target target) {
    return target == Target::Temporary ? StoreTop<Target::Temporary> : StoreTop<Target::Block>;
}

Operation FindLoadItem(bool readsIndex) { return readsIndex ? LoadItem<Source::Any> : LoadItem<Source::Stack>; }

Operation FindStoreItem(bool readsIndex, bool readsValue) {
    if (readsIndex) return readsValue ? StoreItem<Source::Any, Source::Any> : StoreItem<Source::Any, Source::Stack>;
    return readsValue ? StoreItem<Source::Stack, Source::Any> : StoreItem<Source::Stack, Source::Stack>;
}

Operation FindJump(bool ifTrue, bool popsIfJumping, bool popsOtherwise) {
    using namespace Operations;
    static constexpr Operation all[] = {JumpIf<false, false, false>, JumpIf<false, false, true>, JumpIf<false, true, false>,
        JumpIf<false, true, true>, JumpIf<true, false, false>, JumpIf<true, false, true>, JumpIf<true, true, false>,
        JumpIf<true, true, true>};
    return all[ifTrue * 4 + popsIfJumping * 2 + popsOtherwise];
}

Operation FindEnd() { return End; }

}  // namespace Vantrel::Runtimes::Script
