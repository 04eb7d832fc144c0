// Runs random programs twice: node by node, in the simplest way, and by the machine. Both must have the same outcome.
#include <cstdio>
#include <cstdlib>

#include "Machine/Operations.h"
#include "Machine/Optimizer.h"
#include "base/Error.h"
#include "support/ScriptText.h"

namespace {

using namespace Vantrel;
using namespace Vantrel::Runtimes::Script;

struct Endless {};  // a program may well run for ever

class Oracle {
public:
    explicit Oracle(State& state) : program_(state.program), state_(state), context_(state.GetContext()) {}

    // Returns the value if it is wanted. Otherwise, functions without side effects are skipped.
    float Run(int index, bool isWanted) {
        if (++steps_ > 2000 || state_.commands.Of<Runtimes::Commands::RenderCommand>().size() > 20000) throw Endless();
        const Node& node = program_.nodes[index];
        auto arg = [&](int i, bool isArgWanted = true) { return Run(program_.args[node.argp + i], isArgWanted); };
        int last = node.argc - 1;
        float value = 0;
        switch (node.func) {
            case Function::Constant: return node.value == 0 ? 0 : node.value;
            case Function::Execute: case Function::Execute0:
                for (int i = 0; i < last; ++i) arg(i, false);
                if (last >= 0) value = arg(last, isWanted && node.func == Function::Execute);
                return node.func == Function::Execute ? value : 0;
            case Function::If: return arg(arg(0) != 0 ? 1 : 2, isWanted);
            case Function::And: case Function::Or:
                for (int i = 0; i <= last; ++i) {
                    value = arg(i);
                    if ((value == 0) == (node.func == Function::And)) break;
                }
                return value;
            case Function::While:
                while ((value = arg(0)) != 0) arg(1, false);
                return value;
            case Function::DoWhile:
                do arg(0, false);
                while ((value = arg(1)) != 0);
                return value;
            case Function::Switch: case Function::SwitchWithDefault: {
                bool hasDefault = node.func == Function::SwitchWithDefault;
                value = arg(0);
                for (int i = 1; i + 1 <= last - hasDefault; i += 2) {
                    if (arg(i) == value) return arg(i + 1, isWanted);
                }
                return hasDefault ? arg(last, isWanted) : 0;
            }
            case Function::SwitchInteger: case Function::SwitchIntegerWithDefault: {
                bool hasDefault = node.func == Function::SwitchIntegerWithDefault;
                value = arg(0);
                for (int i = 0; i < last - hasDefault; ++i) {
                    if (value == static_cast<float>(i)) return arg(i + 1, isWanted);
                }
                return hasDefault ? arg(last, isWanted) : 0;
            }
            case Function::JumpLoop:
                for (int branch = 0; branch < last;) {
                    value = arg(branch);
                    for (branch = 0; branch <= last && value != static_cast<float>(branch);) ++branch;
                    if (branch > last) return 0;
                }
                return arg(last, isWanted);
            case Function::Block: {
                ++open_;
                try {
                    value = arg(0);
                } catch (Leave& leave) {
                    --open_;
                    if (--leave.blocks > 0) throw;
                    return leave.value;
                }
                --open_;
                return value;
            }
            case Function::Break: {
                int blocks = ToInt(arg(0));
                value = arg(1);
                if (blocks < 1 || blocks > open_) return value;
                steps_ += 50;
                throw Leave{blocks, value};
            }
            default: return Call(node, isWanted);
        }
    }

private:
    struct Leave {
        int blocks;
        float value;
    };

    float Call(const Node& node, bool isWanted) {
        const FunctionInfo& info = Info(node.func);
        int count = info.most == Any ? node.argc : std::min<int>(node.argc, info.most);
        bool isLeftOut = !isWanted && (info.form == Form::Value || info.form == Form::Chained);
        bool usesMemory = info.fold == Fold::Read || info.fold == Fold::Update || info.fold == Fold::Drop;
        std::vector<float> values;
        for (int i = 0; i < count; ++i) {
            float value = Run(program_.args[node.argp + i], !isLeftOut);
            if (usesMemory && (i == 0 || (i == 2 && node.func == Function::Copy))) {
                value = std::bit_cast<float>(state_.mode.MapId(value));
            }
            if (info.form == Form::Chained && i > 0 && !isLeftOut) {
                value = context_.Execute(info.opCode, {{values.back(), value}});
                values.pop_back();
            }
            values.push_back(value);
        }
        if (isLeftOut || info.form == Form::Chained) return values.front();
        values.resize(std::max<size_t>(values.size(), std::max<int>(info.most, 0)));
        if (node.func == Function::Spawn) {
            Operations::Spawn(context_, values[0], std::span(values).subspan(1));
            return 0;
        }
        float value = context_.Execute(info.opCode, values);
        return info.form == Form::Action ? 0 : value;
    }

    const Program& program_;
    State& state_;
    Context& context_;
    int steps_ = 0, open_ = 0;
};

class Chance {
public:
    Chance(const uint8_t* data, size_t size) : data_(data), end_(data + size) {}
    bool IsOver() const { return data_ == end_; }
    int Next(int count) { return (data_ < end_ ? *data_++ : 0) % count; }

private:
    const uint8_t *data_, *end_;
};

// What a run leaves: the first and last values of each memory block, and something of each command.
struct Outcome {
    explicit Outcome(State& state) {
        Add(state.GetContext().temporary);
        for (int i = 1; i < BlockCount; ++i) Add(state[static_cast<Block>(i)]);
        for (const auto& drawn : state.commands.Of<Runtimes::Commands::RenderCommand>()) Add(drawn.z1);
        for (const auto& played : state.commands.Of<Runtimes::Commands::PlayLoopedCommand>()) Add(played.loopId);
        for (const auto& set : state.commands.Of<Runtimes::Commands::StreamSetCommand>()) Add(set.value);
        for (const auto& spawned : state.commands.Of<Runtimes::Commands::SpawnCommand>()) Add(spawned.memory[0]);
        bits.push_back(state.GetContext().random);
    }
    void Add(float value) { bits.push_back(value == value ? std::bit_cast<uint32_t>(value) : 0x7FC00000); }
    void Add(std::span<const float> block) {
        for (size_t i = 0; i < block.size(); i = i == 39 ? std::max<size_t>(40, block.size() - 40) : i + 1) Add(block[i]);
    }
    bool operator==(const Outcome&) const = default;
    std::vector<uint32_t> bits;
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    static constexpr float constants[] = {0, 1, 2, 3, 4, 5, -1, 0.5f, 1.5f, 10, -3, 1e-45f, 3e9f,
        std::numeric_limits<float>::infinity(),
        std::numeric_limits<float>::quiet_NaN(), 4093, 4095, 10000, 10000, 1000, 1001, 1002, 2000, 2001, 3000, 4000, 4001, 4002,
        4004, 4101, 4102};
    static constexpr Function common[] = {Function::Execute, Function::If, Function::SwitchWithDefault,
        Function::SwitchIntegerWithDefault, Function::While, Function::JumpLoop, Function::Block, Function::Break, Function::Add,
        Function::Subtract, Function::Less, Function::And, Function::Or, Function::Not, Function::Get, Function::Set,
        Function::SetAdd, Function::IncrementPre, Function::IncrementPost, Function::StackPush, Function::Random};
    Chance chance(data, size);
    auto mode = static_cast<Mode>(chance.Next(ModeCount));
    int callback = 1 + chance.Next(static_cast<int>(ModeInfo::Of(mode).Callbacks().size()) - 1);

    std::vector<Node> nodes;
    std::vector<int> args;
    while (!chance.IsOver() && nodes.size() < 100) {
        int kind = chance.Next(8), index = static_cast<int>(nodes.size());
        if (kind < 3) {
            nodes.emplace_back(constants[chance.Next(std::size(constants))]);
            continue;
        }
        auto function = static_cast<Function>(chance.Next(FunctionCount + 1));  // or an invalid one
        if (kind < 7) function = common[static_cast<int>(function) % std::size(common)];
        const FunctionInfo info = IsFunction(function) ? Info(function) : FunctionInfo{};
        int count = info.most > 0 ? info.most : chance.Next(6);
        nodes.emplace_back(function, static_cast<int>(args.size()), count);
        for (int i = 0; i < count; ++i) args.push_back(index - 1 - chance.Next(8) + 2 * (chance.Next(64) == 0));
    }
    try {
        Program program(nodes, args);
        auto run = [&](auto&& work) {
            State state(mode, {.entities = 2, .archetypes = 2, .options = 3, .rom = 3, .entityMemory = 5, .entityData = 3,
                .entitySharedMemory = 2}, program);
            state.skinSprites.emplace(1, Runtimes::Sprite({}, {}));
            state.effectClips = state.particleEffects = {1, 2};
            state[Block::Rom] = {1, 2000, 3};
            Context& context = state.GetContext();
            context.random = 1;
            std::iota(context.temporary, context.temporary + 20, -1.0f);
            context.Begin(callback);
            if (mode != Mode::Tutorial) context.Enter({.index = 1});
            float value = work(state, context);
            Outcome outcome(state);
            outcome.Add(value);
            return outcome;
        };
        int root = static_cast<int>(nodes.size()) - 1;
        if (root < 0) return 0;
        for (bool isWanted : {true, false}) {
            Outcome expected = run([&](State& state, Context&) { 
                float value = Oracle(state).Run(root, isWanted);
                return isWanted ? value : 0;
            });
            auto execute = [&](State& state, Context& context) {
                Code code = state.Compile(root, !isWanted);
                float value = code ? context.Run(code) : 0;
                return isWanted ? value : 0;
            };
            // Two things may differ in an optimised program: a folded -0 runs as 0, unlike one that is computed, and a random
            // number that turns out not to be wanted is not drawn.
            bool mayDiffer = false;
            Outcome actual = run(execute), optimized = run([&](State& state, Context& context) {
                Optimize(context);
                for (const Node& node : state.program.nodes) {
                    mayDiffer |= node.value == 0 && std::signbit(node.value);
                    mayDiffer |= node.func == Function::Random || node.func == Function::RandomInteger;
                }
                return mayDiffer ? 0 : execute(state, context);
            });
            if (expected == actual && (mayDiffer || expected == optimized)) continue;
            std::fprintf(stderr, "%s\n", Tests::ToText(program, root).c_str());
            std::abort();
        }
    } catch (const Error&) {  // the program has been refused
    } catch (const Endless&) {}
    return 0;
}
