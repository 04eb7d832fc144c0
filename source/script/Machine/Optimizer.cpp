#include "Machine/Optimizer.h"

#include "Machine/Operations.h"

namespace Vantrel::Runtimes::Script {
namespace {

class Optimizer {
public:
    explicit Optimizer(Context& context)
        : context_(context), mode_(context.state->mode), program_(context.state->program),
          breakDepths_(program_.nodes.size()), firsts_(program_.nodes.size()) {}

    // Arguments come before what uses them, so one pass is enough.
    void Run() {
        for (int index : program_.Order()) {
            Node& node = program_.nodes[index];
            while (Simplify(node)) {}
            breakDepths_[index] = FindBreakDepth(node);
            bool isSequence = node.func == Function::Execute || node.func == Function::Execute0;
            firsts_[index] = isSequence && node.argc > 0 ? firsts_[program_.args[node.argp]] : index;
        }
    }

private:
    // Each returns whether it has changed the node.
    bool Simplify(Node& node);
    bool RunNow(Node& node, const FunctionInfo& info);
    bool UseFixedMemory(Node& node, const FunctionInfo& info);
    bool DropWrite(Node& node, const FunctionInfo& info);
    bool DropMissing(Node& node, bool exists) {
        if (exists) return false;
        int rest = node.func == Function::PlayLooped ? 0 : node.argc - 1;
        return Become(node, Node(Function::Execute0, node.argp + 1, rest));
    }
    bool SimplifyControl(Node& node);
    bool SimplifyExecute(Node& node);
    bool SimplifyAndOr(Node& node);
    bool SimplifySwitch(Node& node);
    bool SimplifyJumpLoop(Node& node);
    bool SimplifyBlock(Node& node);

    const Node& Arg(const Node& node, int i) const { return program_.Arg(node, i); }
    static bool Become(Node& node, Node other) {
        node = other;
        return true;
    }
    static bool BecomeArg(Node& node, int i) { return Become(node, Node(Function::Execute, node.argp + i, 1)); }
    // Drops all arguments for which `keep` returns false.
    template <class Keep> bool Filter(Node& node, Keep keep) {
        int kept = 0;
        for (int i = 0; i < node.argc; ++i) {
            int arg = program_.args[node.argp + i];
            if (keep(program_.nodes[arg], i)) program_.args[node.argp + kept++] = arg;
        }
        return std::exchange(node.argc, kept) != kept;
    }

    // How many of the blocks around a node its breaks may leave, at most.
    int FindBreakDepth(const Node& node) const;
    int BreakDepth(const Node& node, int i) const { return breakDepths_[program_.args[node.argp + i]]; }

    Context& context_;
    const ModeInfo& mode_;
    Program& program_;
    std::vector<int> breakDepths_;
    std::vector<int> firsts_;  // the node that runs first within each node, looking only into sequences
};

bool Optimizer::Simplify(Node& node) {
    const FunctionInfo& info = Info(node.func);
    bool isIdConstant = node.argc > 0 && Arg(node, 0).IsConstant();
    float id = isIdConstant ? Arg(node, 0).value : 0;
    const State& state = *context_.state;
    switch (info.fold) {
        case Fold::Never: return false;
        case Fold::Control: return SimplifyControl(node);
        case Fold::Run: return RunNow(node, info);
        case Fold::Read: case Fold::Update: return UseFixedMemory(node, info);
        case Fold::Drop: return DropWrite(node, info);
        case Fold::Sprite: return isIdConstant && DropMissing(node, state.skinSprites.contains(id));
        case Fold::Clip: return isIdConstant && DropMissing(node, state.effectClips.contains(id));
        case Fold::Effect: return isIdConstant && DropMissing(node, state.particleEffects.contains(id));
        case Fold::Archetype: return isIdConstant && DropMissing(node, Operations::CanSpawn(state, id));
        case Fold::Debug: return !state.isDebug && Become(node, Node(Function::Execute0, node.argp, info.most ? node.argc : 0));
    }
    return false;
}

bool Optimizer::RunNow(Node& node, const FunctionInfo& info) {
    std::array<float, 8> values;
    int count = info.form == Form::Chained ? node.argc : info.most;
    for (int i = 0; i < count; ++i) {
        if (!Arg(node, i).IsConstant()) return false;
    }
    if (info.form == Form::Chained) {
        values[0] = Arg(node, 0).value;
        for (int i = 1; i < count; ++i) {
            values[1] = Arg(node, i).value;
            values[0] = context_.Execute(info.opCode, {values.data(), 2});
        }
        return Become(node, Node(values[0]));
    }
    for (int i = 0; i < count; ++i) values[i] = Arg(node, i).value;
    return Become(node, Node(context_.Execute(info.opCode, {values.data(), static_cast<size_t>(count)})));
}

// An instruction on a block that never changes has the same result now as later. Its write, if any, is ignored now as well.
bool Optimizer::UseFixedMemory(Node& node, const FunctionInfo& info) {
    std::array<float, 5> values;
    for (int i = 0; i < info.most; ++i) {
        if (!Arg(node, i).IsConstant()) return false;
        values[i] = Arg(node, i).value;
    }
    int slot = mode_.MapId(values[0]), target = slot;
    if (!mode_.IsFixed(slot, context_.permissions)) return false;
    if (info.name.ends_with("Pointed")) target = mode_.MapId(context_.Read(slot, ToInt(values[1])));
    if (!mode_.IsFixed(target, context_.permissions)) return false;
    if (info.fold == Fold::Update && !mode_.IsReadOnly(target, context_.permissions)) return false;
    values[0] = std::bit_cast<float>(slot);
    return Become(node, Node(context_.Execute(info.opCode, {values.data(), static_cast<size_t>(info.most)})));
}

bool Optimizer::DropWrite(Node& node, const FunctionInfo& info) {
    const Node& id = Arg(node, node.func == Function::Copy ? 2 : 0);
    if (!id.IsConstant()) return false;
    int slot = mode_.MapId(id.value), first = 1;
    if (node.func == Function::SetPointed) {
        const Node& index = Arg(node, 1);
        if (!index.IsConstant() || !mode_.IsFixed(slot, context_.permissions)) return false;
        slot = mode_.MapId(context_.Read(slot, ToInt(index.value)));
        first = 2;
    }
    if (!mode_.IsReadOnly(slot, context_.permissions)) return false;
    if (node.func != Function::Copy) return Become(node, Node(Function::Execute, node.argp + first, info.most - first));
    program_.args[node.argp + 2] = program_.args[node.argp + 3];
    program_.args[node.argp + 3] = program_.args[node.argp + 4];
    return Become(node, Node(Function::Execute0, node.argp, 4));
}

bool Optimizer::SimplifyControl(Node& node) {
    auto isZero = [&](int i) { return Arg(node, i).IsConstant() && Arg(node, i).value == 0; };
    switch (node.func) {
        case Function::Execute: case Function::Execute0: return SimplifyExecute(node);
        case Function::If: return Arg(node, 0).IsConstant() && BecomeArg(node, isZero(0) ? 2 : 1);
        case Function::And: case Function::Or: return SimplifyAndOr(node);
        case Function::While: return isZero(0) && Become(node, Node(0));
        case Function::DoWhile: return isZero(1) && Become(node, Node(Function::Execute0, node.argp, 1));
        case Function::JumpLoop: return SimplifyJumpLoop(node);
        case Function::Block: return SimplifyBlock(node);
        case Function::Break: return Arg(node, 0).IsConstant() && !(Arg(node, 0).value > 0) && BecomeArg(node, 1);
        case Function::Constant: return false;
        default: return SimplifySwitch(node);
    }
}

bool Optimizer::SimplifyExecute(Node& node) {
    int last = node.func == Function::Execute ? node.argc - 1 : -1;
    bool hasChanged = Filter(node, [&](const Node& arg, int i) { return i == last || !arg.IsConstant(); });
    if (node.argc == 0) return Become(node, Node(0));
    if (last >= 0 && node.argc == 1 && Arg(node, 0).IsConstant()) return Become(node, Arg(node, 0));
    return hasChanged;
}

// A constant that does not decide the result is dropped. After one that does, nothing is evaluated.
bool Optimizer::SimplifyAndOr(Node& node) {
    int last = node.argc - 1;
    bool isDecided = false;
    bool hasChanged = Filter(node, [&](const Node& arg, int i) {
        if (isDecided) return false;
        if (i == last || !arg.IsConstant()) return true;
        return isDecided = (arg.value == 0) == (node.func == Function::And);
    });
    return node.argc == 1 ? BecomeArg(node, 0) : hasChanged;
}

bool Optimizer::SimplifySwitch(Node& node) {
    const Node& value = Arg(node, 0);
    if (!value.IsConstant()) return false;
    bool hasDefault = node.func == Function::SwitchWithDefault || node.func == Function::SwitchIntegerWithDefault;
    int end = node.argc - hasDefault;
    if (node.func == Function::SwitchInteger || node.func == Function::SwitchIntegerWithDefault) {
        int number = ToInt(value.value);
        if (number >= 0 && number < end - 1 && static_cast<float>(number) == value.value) return BecomeArg(node, number + 1);
    } else {
        for (int i = 1; i + 1 < end; i += 2) {
            if (!Arg(node, i).IsConstant()) return false;
            if (Arg(node, i).value == value.value) return BecomeArg(node, i + 1);
        }
    }
    return hasDefault ? BecomeArg(node, end) : Become(node, Node(0));
}

// Follows branches that are only the constant number of the next one. If they form a circle, the loop stays, and is endless.
bool Optimizer::SimplifyJumpLoop(Node& node) {
    int branch = 0;
    for (int steps = 0; steps < node.argc; ++steps) {
        if (branch == node.argc - 1) return BecomeArg(node, branch);
        const Node& arg = Arg(node, branch);
        if (!arg.IsConstant()) return false;
        branch = ToInt(arg.value);
        if (branch < 0 || branch >= node.argc || static_cast<float>(branch) != arg.value) return Become(node, Node(0));
    }
    return false;
}

bool Optimizer::SimplifyBlock(Node& node) {
    const Node& first = program_.nodes[firsts_[program_.args[node.argp]]];
    if (first.func == Function::Break && BreakDepth(first, 1) < 1) {
        const Node& count = Arg(first, 0);
        if (count.IsConstant() && count.value == 1) return Become(node, Node(Function::Execute, first.argp + 1, 1));
    }
    return BreakDepth(node, 0) < 1 && BecomeArg(node, 0);
}

int Optimizer::FindBreakDepth(const Node& node) const {
    if (node.func == Function::Block) return BreakDepth(node, 0) - 1;
    if (node.func == Function::Break) {
        const Node& count = Arg(node, 0);
        return count.IsConstant() ? std::max(ToInt(count.value), BreakDepth(node, 1)) : std::numeric_limits<int>::max();
    }
    int depth = 0;
    for (int i = 0; i < node.argc; ++i) depth = std::max(depth, BreakDepth(node, i));
    return depth;
}

}  // namespace

void Optimize(Context& context) { Optimizer(context).Run(); }

}  // namespace Vantrel::Runtimes::Script
