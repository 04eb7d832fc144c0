#include <gtest/gtest.h>
#include <xmmintrin.h>

#include "Machine/Operations.h"
#include "ScriptRun.h"
#include "support/Errors.h"

namespace Vantrel::Tests {
namespace {

constexpr float Inf = std::numeric_limits<float>::infinity(), NaN = std::numeric_limits<float>::quiet_NaN();

std::string Bytes(std::string_view text, bool shouldDiscard = false, Mode mode = Mode::Play) {
    Program program = ScriptText(text).Build();
    std::string bytes;
    for (uint8_t byte : Compiler(program, ModeInfo::Of(mode)).Compile(0, shouldDiscard).bytes) {
        bytes += "0123456789ABCDEF"[byte >> 4];
        bytes += "0123456789ABCDEF"[byte & 15];
        bytes += ' ';
    }
    if (!bytes.empty()) bytes.pop_back();
    return bytes;
}

TEST(ScriptCompiler, WritesByteCode) {
    EXPECT_EQ(Bytes("Set(10000, 0, Add(Get(10000, 1), 2.5))", true), "01 00 00 00 80 3F 3C 00 00 00 20 40 0C 42");
    EXPECT_EQ(Bytes("If(Get(10000, 0), 7, 8)"),
        "01 3C 06 0B 00 00 00 03 00 00 00 00 41 04 06 00 00 00 03 00 00 00 E0 40");
    // Branches that name the next one jump there directly, so the loop needs no table.
    EXPECT_EQ(Bytes("JumpLoop(If(Get(10000, 0), 1, 2), 2, 9)"),
        "01 3C 06 06 00 00 00 03 04 0B 00 00 00 03 04 00 00 00 00 04 00 00 00 00 00 00 00 10 41");
    EXPECT_EQ(Bytes("JumpLoop(Get(10000, 0), 9)", true), "01 3C 05 02 00 00 00 F5 FF FF FF 05 00 00 00 04 00 00 00 00");

    // A missing optional argument is 0; further ones are never run.
    EXPECT_EQ(Bytes("Draw(1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0)").substr(15 + 30), "01 01 01 83 01");
    EXPECT_EQ(Bytes("Abs(Get(10000, 0), Set(10000, 1, 1))"), "01 3C 1C");
    // Unwanted values are not computed, but side effects remain.
    EXPECT_EQ(Bytes("Add(Random(0, 1), Get(10000, 0), Set(10000, 0, 0))", true), "01 01 42");
    EXPECT_EQ(Bytes("PlayLooped(0)", true), "01 8C 03");
    EXPECT_EQ(Bytes("Spawn(0, 5)"), "01 00 00 00 A0 40 90 01 01");

    // The code refers to blocks by their slots, which differ between the modes.
    EXPECT_EQ(Bytes("Get(4000, 0)"), "02 10 00 00 00 01 3B");
    EXPECT_EQ(Bytes("Get(4000, 0)", false, Mode::Tutorial), "02 FF FF FF FF 01 3B");
    EXPECT_EQ(Bytes("Get(Get(10000, 0), 0)"), "01 3C 3A 01 3B");
}

// Runs every function in every mode, with its result used and discarded, on constants and on values known only at run time.
// Values that lie beneath it on the stack must not change.
TEST(ScriptMachine, RunsEveryFunction) {
    for (int mode = 0; mode < ModeCount; ++mode) {
        for (const FunctionInfo& info : Functions) {
            if (info.name == "Constant") continue;
            for (const char* argument : {"1", "Get(10000, 1)"}) {
                bool isLoop = info.name == "While" || info.name == "DoWhile";  // that must end
                int count = info.name == "JumpLoop" ? 2 : std::max<int>(info.least, 3);
                std::string call(info.name);
                for (int i = 0; i < count; ++i) {
                    call += (i ? ", " : "(") + std::string(isLoop ? "Get(10000, 2)" : argument);
                }
                call += ")";
                for (bool isWanted : {true, false}) {
                    std::string last = isWanted ? "And(" + call + ", 0)" : "Execute(" + call + ", 0)";
                    ScriptRun run("Subtract(Add(Get(10000, 3), 1000), " + last + ")", static_cast<Mode>(mode), 2);
                    run.context.temporary[1] = 1;
                    run.context.temporary[3] = 5;
                    ASSERT_EQ(run.Run(), 1005) << call;
                    run.context.temporary[3] = 5;
                    ASSERT_EQ(run.RunOptimized(), 1005) << call;
                }
            }
        }
    }
}

// A folded call must have exactly the value that it would have at run time.
TEST(ScriptOptimizer, FoldsToWhatWouldRun) {
    const std::array values{0.0f, 0.5f, -0.5f, 1.0f, 2.5f, -7.0f, 3.0f, 1e-45f, 3e9f, Inf, -Inf, NaN};
    for (int number = 0; number < FunctionCount; ++number) {
        auto function = static_cast<Function>(number);
        const FunctionInfo& info = Info(function);
        if (info.fold != Fold::Run) continue;
        int count = info.form == Form::Chained ? 2 : info.most;
        std::string constants(info.name), reads(info.name);
        for (int i = 0; i < count; ++i) {
            constants += (i ? ", " : "(") + std::string("0");
            reads += (i ? ", " : "(") + std::string("Get(10000, ") + std::to_string(i) + ")";
        }
        ScriptRun folded(constants + ")"), run(reads + ")");
        const std::vector<Node> unfolded = folded.state.program.nodes;
        Code code = run.state.Compile(0, false);
        auto all = static_cast<int>(std::pow(values.size(), std::min(count, 3)));
        for (int choice = 0; choice < all; ++choice) {
            folded.state.program.nodes = unfolded;
            for (int i = 0, rest = choice; i < count; ++i, rest = i % 3 ? rest / values.size() : choice + i) {
                float value = values[rest % values.size()];
                folded.state.program.nodes[1 + i].value = run.context.temporary[i] = value;
            }
            Optimize(folded.context);
            ASSERT_TRUE(folded.state.program.nodes[0].IsConstant()) << info.name;
            ASSERT_THAT(folded.state.program.nodes[0].value, SameBits(run.context.Run(code))) << info.name << " " << choice;
        }
    }
}

TEST(ScriptMachine, KnowsTheSmallestNumbersWhateverTheThreadDidBefore) {
    ScriptRun run("Sign(Get(10000, 0))");
    run.context.temporary[0] = 1e-45f;
    _mm_setcsr(_mm_getcsr() | 0x8040);  // makes the processor treat them as 0
    run.context.Begin(PlayInitialize);
    EXPECT_EQ(run.Run(), 1);
}

TEST(ScriptMachine, DividesWithTheExactRest) {
    auto random = [state = 1u]() mutable { return state = state * 1664525 + 1013904223; };
    for (int i = 0; i < 300000; ++i) {
        float a = std::bit_cast<float>(random()), b = std::bit_cast<float>(random());
        if (i % 2) b = a / static_cast<float>(random() >> 16);  // next to a whole quotient
        if (i % 4 == 1) a = std::nextafter(a, 0.0f);
        ASSERT_THAT(Operations::Rem(a, b), SameBits(std::fmod(a, b))) << a << " " << b;
    }
}

TEST(ScriptOptimizer, LeavesTheSimplest) {
    const std::pair<const char*, const char*> cases[] = {
        {"Execute(1, Get(10000, 0), 2, 3)", "Execute(Get(10000, 0), 3)"}, {"Execute0(1, 2)", "0"}, {"Execute()", "0"},
        {"And(Get(10000, 0), 1, Get(10000, 1))", "And(Get(10000, 0), Get(10000, 1))"},
        {"And(Get(10000, 0), 0, Get(10000, 1))", "And(Get(10000, 0), 0)"}, {"And(1, Get(10000, 0))", "Execute(Get(10000, 0))"},
        {"Or(Get(10000, 0), nan, Get(10000, 1))", "Or(Get(10000, 0), nan)"}, {"Or(3, Get(10000, 0))", "3"},
        {"Add(1, 2, Get(10000, 0))", "Add(1, 2, Get(10000, 0))"}, {"Max(1, 2, Get(10000, 0))", "2"},
        {"Switch(2, Get(10000, 0), 5, 2, 6)", "Switch(2, Get(10000, 0), 5, 2, 6)"}, {"Random(0, 1)", "Random(0, 1)"},
        {"Block(Break(1, Get(10000, 0)))", "Execute(Get(10000, 0))"},
        {"Block(Execute(Break(1, Get(10000, 0)), Get(10000, 1)))", "Execute(Get(10000, 0))"},
        {"Block(Execute(Get(10000, 0), Break(1, 2)))", "Block(Execute(Get(10000, 0), Break(1, 2)))"},
        {"Break(nan, Get(10000, 0), 7)", "Execute(Get(10000, 0))"}, {"DoWhile(Get(10000, 0), 0)", "Execute0(Get(10000, 0))"},
        {"JumpLoop(1, 0, 5)", "JumpLoop(1, 0, 5)"},  // endless, which is allowed
        {"Get(7, 7)", "0"}, {"IncrementPost(7, 7)", "1"}, {"Get(10000, 7)", "Get(10000, 7)"}, {"Get(1001, 0)", "Get(1001, 0)"},
        {"SetAddPointed(1001, 0, 0, 5)", "SetAddPointed(1001, 0, 0, 5)"},
        // Forbidden writes, with a surplus argument that never runs.
        {"Set(2001, Get(10000, 0), Get(10000, 1), 9)", "Execute(Get(10000, 0), Get(10000, 1))"},
        {"Copy(Get(10000, 0), Get(10000, 1), 3000, Get(10000, 2), Get(10000, 3))",
            "Execute0(Get(10000, 0), Get(10000, 1), Get(10000, 2), Get(10000, 3))"},
        {"Draw(7, 0, Get(10000, 0))", "Execute0(Get(10000, 0))"}, {"PlayLooped(7)", "0"}, {"HasEffectClip(7)", "0"},
        {"Spawn(2, Get(10000, 0))", "Execute0(Get(10000, 0))"}, {"Spawn()", "0"},
        {"DebugLog(Set(10000, 0, 1))", "Execute0(Set(10000, 0, 1))"}, {"DebugPause()", "0"},
    };
    for (const auto& [text, simplest] : cases) {
        ScriptRun run(text, Mode::Play, 0);
        Optimize(run.context);
        std::string optimized = ToText(run.state.program);
        EXPECT_EQ(optimized, simplest) << text;
    }
}

// If two nodes share a body, dropping an argument of one must not change the other.
TEST(ScriptOptimizer, KeepsSharedNodesApart) {
    ScriptText text("Execute(Block(Execute(Get(2001, 0), IncrementPost(10000, 0))), Get(10000, 0))");
    text.nodes.push_back(Node(Function::Execute, static_cast<int>(text.args.size()), 2));
    text.args.insert(text.args.end(), {1, 2});  // the block, and its body once more
    int both = static_cast<int>(text.nodes.size()) - 1;
    ScriptRun run(text, Mode::Play, Preprocess);
    Optimize(run.context);
    run.context.Begin(0);
    run.RunOptimized(both);
    EXPECT_EQ(run.context.temporary[0], 2);
}

TEST(Script, RefusesWhatCannotRun) {
    auto explain = [](const ScriptText& text) { return ErrorOf([&] { ScriptRun(text).Run(); }); };
    auto refuses = [&](const ScriptText& text) { return explain(text) != ""; };
    ScriptText itself("Add(1, 2)"), unknown("Add(1, 2)"), far("Add(3, 2)"), few("If(1)"), doubling("Get(10000, 0)");
    itself.args[1] = 0;
    unknown.nodes[1].func = static_cast<Function>(500);
    far.args[1] = std::numeric_limits<int>::max();
    EXPECT_EQ(explain(itself), "Invalid script: node 0 uses itself");
    EXPECT_EQ(explain(unknown), "Invalid script: node 1 has func=500");
    EXPECT_EQ(explain(far), "Invalid script: node 0 uses node 2147483647 of 3");
    EXPECT_EQ(ScriptRun(few).Run(), 0);

    auto nest = [](std::string inner, const std::string& call, int levels) {
        std::string text;
        for (int i = 0; i < levels; ++i) text += call;
        return text + inner + std::string(levels, ')');
    };
    EXPECT_EQ(ScriptRun(nest("Get(10000, 0)", "Max(1, ", 300)).Run(), 1);
    EXPECT_EQ(ScriptRun(nest("Add(1, Break(Get(10000, 0), 5))", "Block(", 200)).Run(), 6);
    for (const char* call : {"Max(0, ", "Add(0, ", "Switch(", "SwitchInteger(", "JumpLoop(1, ", "If(1, ", "And(1, ", "Block("}) {
        EXPECT_EQ(ScriptRun(nest("Get(10000, 0)", call, 9990)).Run(), 0) << call;
    }
    EXPECT_TRUE(refuses(ScriptText(nest("Get(10000, 0)", "Abs(", 20000))));

    for (int i = 0; i < 40; ++i) {  // each adds the one before to itself
        int last = static_cast<int>(doubling.nodes.size()) - 1;
        doubling.nodes.push_back(Node(Function::Add, static_cast<int>(doubling.args.size()), 2));
        doubling.args.insert(doubling.args.end(), {i ? last : 0, i ? last : 0});
    }
    ScriptRun run(doubling);
    EXPECT_THROW(run.Run(static_cast<int>(doubling.nodes.size()) - 1), Error);

    // Each branch without a known successor needs a table of all branches.
    std::string known = "JumpLoop(", computed = "JumpLoop(";
    for (int i = 1; i <= 5000; ++i) {
        known += std::to_string(i) + ", ";
        computed += "Get(10000, 0), ";
    }
    EXPECT_EQ(ScriptRun(known + "7)").Run(), 7);
    EXPECT_TRUE(refuses(ScriptText(computed + "7)")));
}

// Endless loops end when the scripts' time is up.
TEST(Script, MayNotGoOnForEver) {
    Allowance::twentieth = std::chrono::microseconds(100);
    for (const char* text : {"While(1, 0)", "While(1, Block(Break(1, 0)))", "DoWhile(0, 1)", "JumpLoop(0, 5)", "JumpLoop(1, 0, 5)",
             "JumpLoop(Get(10000, 0), 5)", "JumpLoop(Switch(0, 0, Get(10000, 0)), 5)", "While(If(Get(10000, 0), 0, 1), 0)"}) {
        ScriptRun run(text);
        Allowance allowance;
        EXPECT_EQ(ErrorOf([&] { run.Run(); }), "The engine's scripts take more than twenty seconds") << text;
        EXPECT_THROW(run.RunOptimized(), Overuse) << text;
    }
    // Copies may take hours without a jump. Those that are left when the time is up do nothing.
    std::string copies = "Copy(4000, 0, 4000, 1, 4000000)";
    for (int i = 0; i < 8; ++i) copies = "Execute(" + copies + ", " + copies + ")";
    ScriptRun run("Execute(Set(2000, 0, 1), " + copies + ", Copy(2000, 0, 2000, 1, 1))", Mode::Play, PlayUpdateSequential,
        {.entities = 1, .archetypes = 1, .entityMemory = 4'000'001});
    run.context.Enter({.index = 0, .archetype = 0});
    {
        Allowance allowance;
        EXPECT_THROW(run.Run(), Overuse);
        EXPECT_EQ(run.state[Block::Memory][0], 1);
        EXPECT_EQ(run.state[Block::Memory][1], 0);
    }
    Allowance::twentieth = std::chrono::seconds(1);
    Allowance::mostBytes = 1 << 20;
    for (const char* text : {"While(1, DebugLog(0))", "While(1, Spawn(0))"}) {
        ScriptRun run(text, Mode::Play, PlayInitialize, {.archetypes = 1, .entityMemory = 1000});
        run.state.isDebug = true;
        Allowance allowance;
        EXPECT_EQ(ErrorOf([&] { run.Run(); }), "The engine's scripts draw, spawn or play without end") << text;
    }
    Allowance::mostBytes = 256 << 20;
    EXPECT_EQ(ScriptRun("7").Run(), 7);
}

// Computes each value as written, with every constant read from memory instead, and after folding.
TEST(ScriptMachine, Calculates) {
    const struct {
        const char* text;
        float value;
    } cases[] = {
        {"Mod(-7, 3)", 2}, {"Mod(7, -3)", -2}, {"Mod(-1e-10, 1)", 0}, {"Rem(5, inf)", 5}, {"Mod(5, inf)", NaN},
        {"Rem(-7, 3)", -1}, {"Subtract(5, 2, 1)", 2}, {"Power(2, 3, 2)", 64},
        {"Power(1, nan)", NaN}, {"Power(-1, inf)", NaN}, {"Power(-2, 3)", -8}, {"Power(nan, 0)", NaN},
        {"Divide(1, Power(-1e-20, 3))", -Inf}, {"Divide(1, Power(Negate(0), 3))", Inf},
        {"Round(2.5)", 2}, {"Round(-1.5)", -2}, {"Divide(1, Round(-0.3))", -Inf}, {"Frac(-1e-10)", 1}, {"Trunc(3e9)", 3e9f},
        {"Sign(1e-45)", 1}, {"Sign(nan)", 0}, {"Degree(3.1415927)", 180}, {"Sin(3.1415927)", -8.742278e-08f},
        {"Tanh(9)", 0.99999994f}, {"Arctan2(Negate(0), -1)", -3.1415927f}, {"Sinh(90)", Inf},
        {"Cos(0.5)", 0.87758255f}, {"Tan(0.5)", 0.5463025f}, {"Cosh(0.5)", 1.1276259f}, {"Arcsin(0.5)", 0.5235988f},
        {"Arccos(0.5)", 1.0471976f}, {"Arctan(0.5)", 0.46364761f}, {"Radian(90)", 1.5707964f},
        {"Abs(-2.5)", 2.5f}, {"Ceil(1.25)", 2}, {"Floor(-1.25)", -2}, {"Log(10)", 2.3025851f}, {"Unlerp(10, 20, 15)", 0.5f},
        {"RemapClamped(0, 1, 10, 0, 2)", 0}, {"EaseOutQuad(0.25)", 0.4375f}, {"JudgeSimple(0.5, 1, 0.25, 0.5, 1)", 2},
        {"NotEqual(2, 2)", 0}, {"Greater(2, 2)", 0}, {"Greater(3, 2)", 1}, {"LessOr(2, 2)", 1}, {"LessOr(3, 2)", 0},
        {"Lerp(0.1, 0.2, 0.3)", 0.13f}, {"Remap(0, 3, 0, 7, 1)", 2.3333335f}, {"RemapClamped(0, 0, 5, 1, 0)", 5},
        {"Clamp(5, 10, 0)", 10}, {"Clamp(nan, 0, 1)", 1}, {"LerpClamped(10, 20, nan)", 20}, {"UnlerpClamped(0, 0, -1)", 0},
        {"Max(1, 2, 5)", 2}, {"Min(nan, 3)", 3}, {"Divide(1, Max(0, Negate(0)))", -Inf}, {"Equal(nan, nan)", 0},
        {"Not(nan)", 0}, {"EaseInElastic(0.5)", -0.015625013f}, {"EaseOutInExpo(0.5)", 0.50048828125f},
        {"Divide(1, EaseInOutSine(-3))", -Inf}, {"EaseOutBack(nan)", 1},
        {"Judge(0.15, 0.1, -0.05, 0.05, -0.1, 0.1, -0.15, 0.15)", 2}, {"JudgeSimple(1.1, 1, 0.05, 0.1, 0.15)", 3},
        {"JudgeSimple(nan, 0, 1, 2, 3)", 0}, {"JudgeSimple(0.5, 0, nan, 1, 2)", 2},
        {"And(2, 3)", 3}, {"And(2, 0, 3)", 0}, {"And(nan, 3)", 3}, {"Or(0, 5)", 5}, {"Or(0, 0)", 0}, {"If(nan, 1, 2)", 1},
        {"Switch(2, 1, 10, 2, 20, 2, 30)", 20}, {"Switch(nan, nan, 10)", 0}, {"Switch(5, 1, 10, 7)", 0},
        {"SwitchWithDefault(3, 1, 10, 40)", 40}, {"SwitchInteger(1, 10, 20)", 20}, {"SwitchInteger(1.5, 10, 20)", 0},
        {"SwitchIntegerWithDefault(-1, 10, 20, 30)", 30}, {"SwitchIntegerWithDefault(Negate(0), 10, 20, 30)", 10},
        {"SwitchIntegerWithDefault(inf, 10, 20, 30)", 30},
        {"JumpLoop(1, 3, 0, 7)", 7}, {"JumpLoop(2, 7, 5, 8)", 0}, {"JumpLoop(1, 1.5, 8)", 0},
        {"JumpLoop(SwitchWithDefault(3, 1, 1, 3, 2, 0), 9, 3, 8)", 8},
        {"JumpLoop(SwitchIntegerWithDefault(1, 0, 2, 1), 9, Execute(JumpLoop(1, 2), 3), 8)", 8},
        {"Break(9, 4)", 4}, {"Add(Block(Add(2, Break(1, 5))), 1)", 6}, {"Block(Block(Break(2, 3)))", 3},
        {"Add(1, Block(Add(2, Block(Add(3, Break(2, 5))))))", 6}, {"Block(Add(1, Break(0.5, 5)))", 6},
        {"Block(Add(10, Block(Break(1, Break(1, 5)))))", 15}, {"Block(While(1, Break(1, 7)))", 7},
        {"DoWhile(5, 0)", 0}, {"While(0, 5)", 0},
    };
    for (const auto& [text, value] : cases) {
        for (bool hasCallersLast : {false, true}) {
            ScriptText script;
            script.hasCallersLast = hasCallersLast;
            int root = script.Add(text);
            ScriptRun run(script);
            EXPECT_THAT(run.Run(root), SameBits(value)) << text;
            EXPECT_THAT(run.RunOptimized(root), SameBits(value)) << text;
            EXPECT_TRUE(run.state.program.nodes[root].IsConstant() || std::string_view(text).contains("Break")) << text;

            ScriptText reads = script;
            for (size_t i = 0, count = script.nodes.size(); i < count; ++i) {
                if (!script.nodes[i].IsConstant()) continue;
                int first = static_cast<int>(reads.args.size()), block = static_cast<int>(reads.nodes.size());
                reads.args.insert(reads.args.end(), {block, block + 1});
                reads.nodes.emplace_back(10000.0f);
                reads.nodes.emplace_back(static_cast<float>(i));
                reads.nodes[i] = Node(Function::Get, first, 2);
            }
            ScriptRun computed(reads);
            for (size_t i = 0; i < script.nodes.size(); ++i) computed.context.temporary[i] = script.nodes[i].value;
            EXPECT_THAT(computed.Run(root), SameBits(value)) << text;
            EXPECT_THAT(computed.RunOptimized(root), SameBits(value)) << text;
        }
    }
}

}  // namespace
}  // namespace Vantrel::Tests
