#include <gtest/gtest.h>

#include "Machine/Parallel.h"
#include "ScriptRun.h"

namespace Vantrel::Tests {
namespace {

constexpr float Inf = std::numeric_limits<float>::infinity(), NaN = std::numeric_limits<float>::quiet_NaN();

TEST(ScriptMemory, NumbersBlocksByTheKindOfRun) {
    const std::pair<float, std::array<int, ModeCount>> cases[] = {
        {10000, {0, 0, 0, 0}}, {1006, {7, 7, -1, 7}}, {2002, {11, 10, -1, 10}}, {4000, {16, 15, 9, -1}},
        {4107, {28, -1, -1, -1}},
        {5001, {30, 28, -1, -1}}, {3000, {15, 14, 8, 11}}, {1000.5, {-1, -1, -1, -1}}, {NaN, {-1, -1, -1, -1}},
        {-1, {-1, -1, -1, -1}}, {1e9f, {-1, -1, -1, -1}}};
    for (const auto& [id, slots] : cases) {
        for (int mode = 0; mode < ModeCount; ++mode) {
            EXPECT_EQ(ModeInfo::Of(static_cast<Mode>(mode)).MapId(id), slots[mode]) << id << " " << mode;
        }
    }
}

// Reads and writes each block in every callback of a play, and checks when constants may replace the calls.
TEST(ScriptMemory, OpensTheBlocksOfAPlay) {
    enum When { Never, Late, Always };  // once preprocessing is over, or from the start
    // The callbacks that may write, by their first letters: Preprocess, SpawnOrder, ShouldSpawn, Initialize, UpdateSequential,
    // Touch, UpdateParallel and Terminate.
    constexpr const char *None = "--------", *First = "P-------", *OneAtATime = "P---UT--", *All = "PSSIUTUT";
    const struct {
        int id, length;
        const char* writers;
        When readsStandStill, writesAreLost;
    } blocks[] = {
        {10000, 4096, All, Never, Never}, {1000, 9, First, Late, Late}, {1001, 5, None, Never, Always},
        {1002, 30, None, Never, Always}, {1003, 16, OneAtATime, Never, Never}, {1004, 16, OneAtATime, Never, Never},
        {1005, 8, OneAtATime, Never, Never}, {1006, 80, First, Late, Late}, {1007, 10, First, Late, Late},
        {2000, 4096, OneAtATime, Never, Never}, {2001, 4096, First, Late, Late}, {2002, 4, None, Always, Always},
        {2003, 12, First, Late, Late}, {2004, 12, First, Late, Late}, {2005, 8, First, Late, Late},
        {3000, 5, None, Always, Always}, {4000, 6, All, Never, Never}, {4001, 7, First, Never, Late},
        {4002, 8, OneAtATime, Never, Never}, {4003, 3, None, Never, Always}, {4004, 1, All, Never, Never},
        {4005, 5, All, Never, Never}, {4006, 1, First, Never, Late}, {4007, 4, First, Never, Late},
        {4101, 14, First, Late, Late}, {4102, 16, OneAtATime, Never, Never}, {4103, 6, None, Never, Always},
        {4106, 2, First, Late, Late}, {4107, 8, First, Late, Late}, {5000, 12, First, Late, Late}, {5001, 3, First, Late, Late},
    };
    constexpr Sizes Level{.entities = 2, .archetypes = 3, .buckets = 2, .options = 4, .rom = 5, .entityMemory = 6,
        .entityData = 7, .entitySharedMemory = 8};
    auto isReplaced = [&](const std::string& call, int callback) {
        ScriptRun run(call, Mode::Play, callback, Level);
        Optimize(run.context);
        return run.state.program.nodes[0].IsConstant();
    };
    auto whenReplaced = [&](const std::string& call) {
        return isReplaced(call, Preprocess) ? Always : isReplaced(call, 0) ? Late : Never;
    };

    ScriptText text("Get(Get(10000, 0), Get(10000, 1))");
    int write = text.Add("Set(Get(10000, 0), Get(10000, 1), Get(10000, 2))");
    ScriptRun run(text, Mode::Play, 0, Level);
    run.state[Block::Touches].resize(30);
    for (int block = 0; block < BlockCount; ++block) std::ranges::fill(run.state[static_cast<Block>(block)], 1.0f);
    run.context.temporary[TemporaryLength - 1] = 1;
    Code get = run.state.Compile(0, false), set = run.state.Compile(write, true);
    auto at = [&](int id, int index, Code code, int value = 0) {
        std::ranges::copy(std::array{id, index, value}, run.context.temporary);
        return run.context.Run(code);
    };
    for (const auto& [id, length, writers, readsStandStill, writesAreLost] : blocks) {
        std::string found;
        for (int callback = Preprocess; callback < std::ssize(run.state.mode.Callbacks()); ++callback) {
            run.context.Begin(callback);
            run.context.Enter({.index = 0});
            EXPECT_EQ(at(id, length - 1, get), 1) << id;
            EXPECT_EQ(at(id, length, get), 0) << id;
            at(id, length - 1, set, 2);
            found += at(id, length - 1, get) == 2 ? run.state.mode.Callbacks()[callback].name[0] : '-';
            at(id, length - 1, set, 1);
        }
        EXPECT_EQ(found, writers) << id;
        EXPECT_EQ(whenReplaced("Get(" + std::to_string(id) + ", 0)"), readsStandStill) << id;
        EXPECT_EQ(whenReplaced("Set(" + std::to_string(id) + ", 0, 9)"), writesAreLost) << id;
    }
}

// Preprocessing writes the level's data, which is constant from then on.
TEST(ScriptMemory, FoldsWhatPreprocessingLeft) {
    ScriptText text;
    int preprocess = text.Add("Execute(Set(2001, 3, Add(0.1, 0.2)), Set(2001, 4, 2000))");
    int initialize = text.Add("Set(4000, 0, Get(2001, 3))"), pointed = text.Add("GetPointed(2001, 4, 0)");
    int update = text.Add("Set(2001, 3, 9)"), touch = text.Add("Set(2000, 0, Get(2001, 3))");
    ScriptRun run(text, Mode::Play, Preprocess, {.entities = 2, .entityMemory = 4});
    Optimize(run.context);
    run.context.Run(run.state.Compile(preprocess, true));

    run.context.Begin(0);
    run.state.ForgetCode();
    Optimize(run.context);
    EXPECT_EQ(ToText(run.state.program, initialize), "Set(4000, 0, 0.3)");
    EXPECT_EQ(ToText(run.state.program, pointed), "GetPointed(2001, 4, 0)") << "the level's memory still changes";
    EXPECT_FALSE(run.state.Compile(update, true));
    run.context.Begin(PlayInitialize);
    run.context.Enter({.index = 1});
    run.context.Run(run.state.Compile(initialize, true));
    run.context.Run(run.state.Compile(touch, true));
    EXPECT_EQ(run.state[Block::EntityMemory][4], 0.1f + 0.2f);
    EXPECT_EQ(run.state[Block::Memory][0], 0);  // only sequential callbacks may write here
    run.context.Begin(PlayUpdateSequential);
    run.context.Run(run.state.Compile(touch, true));
    EXPECT_EQ(run.state[Block::Memory][0], 0.1f + 0.2f);
}

TEST(ScriptMemory, BelongsToTheCurrentEntity) {
    ScriptRun run("Add(Get(4001, 0), Multiply(10, Get(4000, 0)), Multiply(100, Get(4101, 3)))", Mode::Play, PlayInitialize,
        {.entities = 2, .entityMemory = 1, .entityData = 2});
    run.state[Block::EntityData] = {1, 2, 3, 4};
    run.state[Block::EntityMemory] = {5, 6};
    EXPECT_EQ(run.Run(), 400);  // no entity
    run.context.Enter({.index = 1});
    EXPECT_EQ(run.Run(), 463);
    float memory = 7, despawn = 0;
    run.context.Enter({.memory = &memory, .despawn = &despawn});  // one that a script has spawned
    EXPECT_EQ(run.Run(), 470);

    ScriptRun leave("Execute(Set(4004, 0, 0), Set(4004, 0, 0.5))");
    leave.context.Enter({.despawn = &despawn});
    leave.Run();
    EXPECT_EQ(despawn, 0.5f);
    EXPECT_TRUE(leave.state.commands.needDespawn);
}

// Each case starts from temporary memory 0, 1, 2 ... and looks at one place of it afterwards.
TEST(ScriptMemory, ReadsAndWrites) {
    const struct {
        const char* text;
        float value;
        int place;
        float left;
    } cases[] = {
        {"Get(10000, 2.7)", 2, 0, 0}, {"Get(10000, -0.5)", 0, 0, 0}, {"Get(10000, -1)", 0, 0, 0}, {"Get(10000, inf)", 0, 0, 0},
        {"Get(10000, Add(1, Get(10000, 1)))", 2, 0, 0}, {"Get(Get(10000, 0), 0)", 0, 0, 0},
        {"Set(10000, 5, 9)", 9, 5, 9}, {"Set(10000, 4096, 9)", 9, 5, 5}, {"Set(Multiply(10000, Get(10000, 1)), 5, 9)", 9, 5, 9},
        {"Execute(Set(10000, 5, Get(10000, 6)), 1)", 1, 5, 6},
        {"GetShifted(10000, 2.9, 1.9, 4)", 6, 0, 0}, {"SetAddShifted(10000, 3, 65536, 65536, 1)", 4, 3, 4},
        {"SetShifted(10000, 0, -1, 1, 5)", 5, 0, 0},
        {"Execute(Set(10000, 3, 10000), Set(10000, 4, 7.9), SetAddPointed(10000, 3.6, 2.5, 1))", 10, 9, 10},
        {"GetPointed(10000, 3, 0)", 0, 0, 0}, {"IncrementPostPointed(10000, 3, 0)", 1, 3, 3},
        {"IncrementPre(10000, 5)", 5, 5, 6}, {"IncrementPost(10000, 5)", 6, 5, 6}, {"DecrementPre(10000, 5)", 5, 5, 4},
        {"DecrementPostShifted(10000, 5, 0, 0)", 4, 5, 4}, {"IncrementPost(7, 5)", 1, 5, 5},
        {"DecrementPost(10000, 5)", 4, 5, 4}, {"SetMultiply(10000, 5, 3)", 15, 5, 15}, {"SetRem(10000, 5, -3)", 2, 5, 2},
        {"SetSubtract(10000, 5, 3)", 2, 5, 2}, {"SetDivide(10000, 1, 4)", 0.25, 1, 0.25}, {"SetMod(10000, 5, -3)", -1, 5, -1},
        {"SetPower(10000, 2, 10)", 1024, 2, 1024}, {"SetAdd(10000, 5, IncrementPost(10000, 5))", 12, 5, 12},
        {"Add(Get(10000, 5), SetAdd(10000, 5, 1))", 11, 5, 6},  // the left side is read first
        {"Less(Get(10000, 5), If(1, Set(10000, 5, 5), 0))", 0, 5, 5},
        {"Copy(10000, 0, 10000, 1, 3)", 0, 3, 2}, {"Copy(10000, 1, 10000, 0, 3)", 0, 0, 1},
        {"Copy(10000, 0, 10000, -2, 5)", 0, 2, 4},
        {"Copy(10000, -2, 10000, 5, 3)", 0, 6, 0}, {"Copy(10000, -2, 10000, 1, 6)", 0, 6, 3}, {"Copy(10000, 0, 10000, 4094, 9)", 0, 4095, 1},
        {"Copy(10000, 9, 10000, 5, nan)", 0, 5, 5}, {"Copy(10000, 0, 10000, -2147483648, 0)", 0, 5, 5},
        // The end of the range exceeds every integer.
        {"Copy(10000, 0, 10000, 5, 2147483647)", 0, 5, 5}, {"Copy(10000, 0, 10000, -2147483648, -1)", 0, 5, 5},
    };
    for (const auto& [text, value, place, left] : cases) {
        for (bool isOptimized : {false, true}) {
            ScriptRun run(text);
            std::iota(run.context.temporary, run.context.temporary + 100, 0.0f);
            EXPECT_EQ(isOptimized ? run.RunOptimized() : run.Run(), value) << text;
            EXPECT_EQ(run.context.temporary[place], left) << text;
        }
    }
}

TEST(ScriptMemory, KeepsTheScriptsOwnStack) {
    const std::pair<const char*, float> cases[] = {
        {"StackPush(5)", 1}, {"Execute(StackInit(), StackPush(5))", 0},
        {"Execute(StackInit(), StackPush(5), Get(10000, 4093))", 5},
        {"Execute(StackInit(), StackPop())", -1}, {"Execute(StackInit(), StackPop(), StackPush(7), StackGetFramePointer())", 7},
        {"Execute(StackInit(), StackEnter(3), StackSetFrame(2, 8), StackGet(-1))", 8},
        {"Execute(StackInit(), StackPush(6), StackEnter(3), StackLeave(), StackPop())", 6},
        {"Execute(StackSetPointer(2.7), StackGetPointer())", 2}, {"StackSetPointer(2.7)", 2.7f},
        {"Execute(StackInit(), StackGrow(3), StackGrow(-2))", 0}, {"Execute(StackSetPointer(4093), StackGet(0))", 3},
        {"Execute(StackSetPointer(4093), StackSet(1, 9), StackGet(1))", 0}, {"Execute(StackSetPointer(5000), StackGet(0))", 0},
        {"Execute(StackInit(), StackGet(inf))", 0}};
    for (const auto& [text, value] : cases) {
        ScriptRun run(text);
        run.context.temporary[0] = 3;
        EXPECT_EQ(run.RunOptimized(), value) << text;
    }
}

TEST(ScriptTime, FollowsTempoAndTimeScale) {
    const struct {
        const char* function;
        float argument, value;
    } cases[] = {
        {"BeatToTime", 2, 1}, {"BeatToTime", 4, 2}, {"BeatToTime", 6, 4}, {"BeatToTime", -1, -Inf}, {"BeatToTime", NaN, NaN},
        {"BeatToBPM", 4, 60}, {"BeatToBPM", -1, 0}, {"BeatToStartingBeat", 5, 4}, {"BeatToStartingTime", 5, 2},
        {"TimeToScaledTime", 0.5, 0.5}, {"TimeToScaledTime", 2, 3}, {"TimeToScaledTime", 4, 5.5}, {"TimeToTimeScale", 3, 0.5},
        {"TimeToTimeScale", 0, 1}, {"TimeToStartingTime", 3.5, 3}, {"TimeToStartingScaledTime", 3.5, 5},
        {"TimeToScaledTime", NaN, NaN},
    };
    for (const auto& [function, argument, value] : cases) {
        ScriptRun run(std::string(function) + "(Get(10000, 0))");
        run.state.bpmChanges = BPMUtils::CreateBPMChanges({{4, 60}, {0, 100}, {0, 120}});
        // At beats 2 and 5 are the times 1 and 3.
        run.state.timeScaleChanges = TimeScaleUtils::CreateTimeScaleChanges({{2, 2}, {5, 0.5}}, run.state.bpmChanges);
        run.context.temporary[0] = argument;
        EXPECT_THAT(run.Run(), SameBits(value)) << function << " " << argument;
    }
}

TEST(ScriptStreams, AreWrittenInPlayAndReadInWatching) {
    ScriptRun play("Execute(StreamSet(1, 2, 3), StreamGetValue(1, 2))");
    EXPECT_EQ(play.Run(), 0);
    EXPECT_EQ(play.state.commands.Of<Commands::StreamSetCommand>().size(), 1u);

    const struct {
        float key, has, value, next, previous;
    } cases[] = {{0, 0, 10, 1, 0}, {1, 1, 10, 2, 1}, {1.5, 0, 15, 2, 1}, {3, 0, 30, 4, 2}, {4, 1, 40, 4, 2}, {5, 0, 40, 5, 4},
        {NaN, 0, 10, 1, NaN}};
    for (const auto& [key, has, value, next, previous] : cases) {
        ScriptText text;
        for (const char* function : {"StreamHas", "StreamGetValue", "StreamGetNextKey", "StreamGetPreviousKey"}) {
            text.Add(std::string(function) + "(1, Get(10000, 0))");
        }
        ScriptRun watch(text, Mode::Watch);
        watch.state.streams[1] = {{1, 10}, {2, 20}, {4, 40}};
        watch.context.temporary[0] = key;
        int node = 0;
        for (float expected : {has, value, next, previous}) {
            EXPECT_THAT(watch.Run(node), SameBits(expected)) << key << " " << node;
            node += 5;
        }
    }
}

TEST(ScriptRandom, DrawsFromTheWorkersGenerator) {
    ScriptRun run("Execute(Random(0, 1), RandomInteger(0, 1000))");  // the first is not wanted, and not drawn
    run.context.random = 1;
    for (float value : {0, 0, 15, 616, 71}) EXPECT_EQ(run.Run(), value);
    ScriptRun same("Random(2, 2)");
    EXPECT_EQ(same.Run(), 2);
}

// Many games choose something once, when a play begins.
TEST(ScriptRandom, DrawsFromTheWholeRangeAtOnce) {
    int heads = 0;
    for (int i = 0; i < 100; ++i) heads += ScriptRun("RandomInteger(0, 2)").Run() == 1;
    EXPECT_GT(heads, 10);
    EXPECT_LT(heads, 90);
}

// Each entity has its own stack, whichever worker runs it. All entities together give the same commands each time.
TEST(ScriptParallel, GivesTheSameOnAnyNumberOfCores) {
    ScriptText text(R"(Execute(StackInit(), StackPush(Get(4003, 0)), Set(10000, 0, 0),
        While(Less(IncrementPost(10000, 0), 100), 0),
        StreamSet(Random(0, 1), Get(4003, 0), 0), Set(4000, 0, StackPop())))");
    std::vector<float> drawn;
    for (int cores : {8, 1}) {
        ScriptRun run(text, Mode::Play, 0, {.entities = 200, .entityMemory = 1});
        for (int i = 0; i < 200; ++i) run.state[Block::EntityInfo][3 * i] = static_cast<float>(i);
        run.state.seed = 5;
        run.context.random = 77;
        Code code = run.state.Compile(0, true);
        auto work = [&] {
            RunParallel(run.state, PlayUpdateParallel, 200, [&](Context& context, int i) {
                context.Enter({.index = i});
                context.Run(code);
            });
        };
        if (cores == 1) Jobs::ParallelFor(1, [&](int) { work(); });  // a loop within a loop stays on its worker
        else work();
        std::vector<float> now;
        for (const auto& set : run.state.commands.Of<Commands::StreamSetCommand>()) now.push_back(set.id + set.key);
        ASSERT_EQ(now.size(), 200u);
        if (cores == 1) EXPECT_EQ(now, drawn);
        drawn = now;
        for (int i = 0; i < 200; ++i) ASSERT_EQ(run.state[Block::EntityMemory][i], i);
        EXPECT_EQ(run.context.random, 77u);
    }
}

}  // namespace
}  // namespace Vantrel::Tests
