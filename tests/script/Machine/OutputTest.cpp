#include <gtest/gtest.h>
#include <malloc.h>

#include "Machine/Parallel.h"
#include "ScriptRun.h"

namespace Vantrel::Tests {
namespace {

using namespace Runtimes::Commands;
using testing::ElementsAre;
using testing::FloatNear;

constexpr int PlayShouldSpawn = 3, WatchInitialize = 4, TutorialUpdate = 3, PreviewRender = 2;

// A sprite that keeps its corners in place, or swaps the first and the third.
Sprite TestSprite(bool isSwapped = false) {
    std::array<CornerMatrix, 8> factors{};
    for (int i = 0; i < 8; ++i) {
        std::array<float, 8> row{};
        row[isSwapped && i / 2 % 2 == 0 ? (i + 4) % 8 : i] = 1;
        factors[i] = CornerMatrix::Of(row[0], row[1], row[2], row[3], row[4], row[5], row[6], row[7]);
    }
    return {{0.1f, 0.4f, 0.7f, 0.9f}, factors};
}

struct OutputRun : ScriptRun {
    OutputRun(std::string_view text, Mode mode, int callback)
        : ScriptRun(text, mode, callback, {.entities = 1, .archetypes = 3, .entityMemory = 4}) {
        state.skinSprites = {{1, TestSprite()}, {2, TestSprite(true)}};
        state.effectClips = state.particleEffects = {5};
        state.instructionIcons.emplace(1, Icon(1, {0, 0}));
        context.Enter({.index = mode == Mode::Tutorial ? -1 : 0});
    }
    // Returns whether there are commands: one of each kind, or none at all.
    template <class... Command> bool HasLeft() {
        size_t count = (state.commands.Of<Command>().size() + ...);
        EXPECT_TRUE(count == 0 || count == sizeof...(Command));
        return count;
    }
    template <class Command> std::vector<Command> Take() { return std::exchange(state.commands.Of<Command>(), {}); }
};

TEST(ScriptOutput, DrawsSprites) {
    OutputRun run("Draw(1, 0, 0, 0, 2, 2, 2, 2, 0, 5, 0.5)", Mode::Play, PlayInitialize);
    EXPECT_EQ(run.RunOptimized(), 0);
    auto drawn = run.Take<RenderCommand>();
    ASSERT_EQ(drawn.size(), 1u);
    EXPECT_EQ(drawn[0].uv, (Vector4{0.1f, 0.4f, 0.7f, 0.9f}));
    EXPECT_EQ(drawn[0].matrix, (CornerMatrix{{0, 0, 0, 2}, {2, 0, 2, 2}}));
    EXPECT_THAT((std::array{drawn[0].z1, drawn[0].z2, drawn[0].a}), ElementsAre(5, 0, 0.5f));
    run.context.Begin(Preprocess);
    run.Run();
    EXPECT_EQ(run.Take<RenderCommand>().size(), 0u);

    OutputRun swapped("Draw(2, 0, 0, 0, 2, 2, 2, 2, 0, 5, 0.5, 6, 7, 8)", Mode::Preview, PreviewRender);
    swapped.Run();
    drawn = swapped.Take<RenderCommand>();
    EXPECT_EQ(drawn[0].matrix, (CornerMatrix{{2, 2, 0, 2}, {2, 0, 0, 0}}));
    EXPECT_THAT((std::array{drawn[0].z1, drawn[0].z2, drawn[0].z3, drawn[0].z4}), ElementsAre(5, 6, 7, 8));
}

TEST(ScriptOutput, KnowsWhatThereIs) {
    for (auto [text, isThere] : {std::pair("HasSkinSprite(2)", 1), {"HasSkinSprite(5)", 0}, {"HasEffectClip(5)", 1},
             {"HasEffectClip(2)", 0}, {"HasParticleEffect(5)", 1}, {"HasParticleEffect(2)", 0}}) {
        EXPECT_EQ(OutputRun(text, Mode::Play, PlayInitialize).Run(), isThere) << text;
    }
}

TEST(ScriptOutput, BendsQuadsInStrips) {
    auto draw = [](const std::string& function, const std::string& rest) {
        OutputRun run(function + "(1, 0, 0, 0, 2, 2, 2, 2, 0, 5, 1, " + rest + ")", Mode::Play, PlayInitialize);
        run.Run();
        return run.Take<RenderCommand>();
    };
    // The middle of an edge comes half the way to the control point, which lies a quarter of the quad inside.
    auto strips = draw("DrawCurvedL", "2.9, -0.5, 0, 7");
    ASSERT_EQ(strips.size(), 2u);
    EXPECT_EQ(strips[0].matrix, (CornerMatrix{{0, 0, 0.25f, 1}, {2, 0, 2, 1}}));
    EXPECT_EQ(strips[1].matrix, (CornerMatrix{{0.25f, 1, 0, 2}, {2, 1, 2, 2}}));
    EXPECT_EQ(strips[0].uv, (Vector4{0.1f, 0.4f, 0.7f, 0.7f + 0.5f * (0.9f - 0.7f)}));
    EXPECT_EQ(strips[1].z2, 7);
    strips = draw("DrawCurvedBT", "2, 0, -0.5, 0, 0.5");
    EXPECT_EQ(strips[0].matrix, (CornerMatrix{{0, 0, 0, 2}, {1, 0.25f, 1, 1.75f}}));
    EXPECT_EQ(strips[1].uv, (Vector4{0.1f + 0.5f * (0.4f - 0.1f), 0.1f + 1 * (0.4f - 0.1f), 0.7f, 0.9f}));
    for (auto& [function, rest, first] : {
             std::tuple("DrawCurvedR", "2, 0.5, 0", CornerMatrix{{0, 0, 0, 1}, {2, 0, 1.75f, 1}}),
             {"DrawCurvedLR", "2, -0.5, 0, 0.5, 0", CornerMatrix{{0, 0, 0.25f, 1}, {2, 0, 1.75f, 1}}},
             {"DrawCurvedB", "2, 0, -0.5", CornerMatrix{{0, 0, 0, 2}, {1, 0.25f, 1, 2}}},
             {"DrawCurvedT", "2, 0, 0.5", CornerMatrix{{0, 0, 0, 2}, {1, 0, 1, 1.75f}}},
         }) {
        EXPECT_EQ(draw(function, rest).at(0).matrix, first) << function;
    }
    for (const char* count : {"0.5", "-3", "nan", "inf"}) {
        EXPECT_TRUE(draw("DrawCurvedR", std::string(count) + ", 0, 0").empty());
    }
    EXPECT_EQ(draw("DrawCurvedT", "1e9, 0, 0").size(), 65536u);
}

TEST(ScriptOutput, PaintsAndPrintsWhereItMay) {
    OutputRun paint("Paint(1, 10, 20, 4, 90, 3, 0.5)", Mode::Tutorial, Preprocess);
    paint.Run();
    auto painted = paint.Take<PaintCommand>();
    ASSERT_EQ(painted.size(), 1u);
    EXPECT_EQ(painted[0].foregroundUV, (Vector4{0.5f, 1, 0.5f, 1}));
    const CornerMatrix& m = painted[0].matrix;
    EXPECT_THAT((std::array{m.left.x, m.left.y, m.left.z, m.left.w, m.right.z, m.right.w}),
        ElementsAre(FloatNear(12.25, 1e-5), FloatNear(17.75, 1e-5), FloatNear(7.75, 1e-5), FloatNear(17.75, 1e-5),
            FloatNear(7.75, 1e-5), FloatNear(22.25, 1e-5)));
    OutputRun elsewhere("Paint(1, 10, 20, 4, 90, 3, 0.5)", Mode::Play, PlayInitialize);
    elsewhere.Run();
    EXPECT_TRUE(elsewhere.Take<PaintCommand>().empty());

    for (auto [mode, callback, count] :
        {std::tuple(Mode::Preview, PreviewRender, 1), {Mode::Preview, Preprocess, 0}, {Mode::Watch, 5, 0}}) {
        OutputRun print("Print(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13)", mode, callback);
        print.Run();
        auto printed = print.Take<PrintCommand>();
        ASSERT_EQ(printed.size(), static_cast<size_t>(count));
        if (!count) continue;
        EXPECT_THAT((std::array{printed[0].pivot.x, printed[0].size.y, printed[0].horizontalAlign}), ElementsAre(5, 8, 12));
    }
}

TEST(PrintCommand, HasATextForPeople) {
    const std::tuple<float, float, float, const char*> cases[] = {{0.1234f, 1, 2, "12.34%"}, {75.5f, 10, 2, "1:15.50"},
        {59, 10, 0, "0:59"}, {59.7f, 10, 0, "1:00"}, {119.996f, 10, 2, "2:00.00"}, {-59.7f, 10, 0, "-1:00"},
        {1.5f, 21, 1, "1.5x"}, {2.375f, 0, 9, "2.375"}, {3.7f, 0, 0, "4"}, {3.25f, 0, 2.5f, "3.25"}, {0.028f, 1, -1, "2.8%"},
        {60.06f, 10, -1, "1:00.06"}, {1.1f * 3, 0, -1, "3.3"}, {0.285f, 1, 0, "29%"}, {12345678, 0, 0, "12345678"}};
    for (const auto& [value, format, decimalPlaces, text] : cases) {
        EXPECT_EQ((PrintCommand{value, format, decimalPlaces}.GetText()), text);
    }
}

TEST(ScriptOutput, TellsWhenAndHowOftenSoundsPlay) {
    OutputRun run("Execute(Play(5, 0.5), PlayScheduled(5, 3, 0.25), PlayLoopedScheduled(5, 4), StopLoopedScheduled(1.5, 6))",
        Mode::Play, PlayInitialize);
    run.Run();
    EXPECT_EQ(run.Take<PlayCommand>()[0].distance, 0.5f);
    auto later = run.Take<PlayScheduledCommand>()[0];
    EXPECT_EQ(std::pair(later.time, later.distance), std::pair(3.0f, 0.25f));
    EXPECT_EQ(run.Take<PlayLoopedScheduledCommand>()[0].startTime, 4);
    auto stop = run.Take<StopLoopedScheduledCommand>()[0];
    EXPECT_EQ(std::pair(stop.loopId, stop.endTime), std::pair(1.5f, 6.0f));
}

// What a call returns in several callbacks: 0 if it did nothing, otherwise a handle from 1 to 2.
TEST(ScriptOutput, StartsSoundsAndEffectsWhereItMay) {
    const struct {
        const char* text;
        bool inPlay, inShouldSpawn, inWatch, inPreview, inTutorial;
    } cases[] = {
        {"PlayLooped(5)", true, false, false, false, true}, {"PlayLoopedScheduled(5, 10)", true, false, true, false, true},
        {"SpawnParticleEffect(5, 1, 2, 3, 4, 5, 6, 7, 8, 9, nan)", true, false, true, false, true},
        {"PlayLooped(Add(Get(10000, 0), 6))", false, false, false, false, false},
        {"PlayLooped(5.5)", false, false, false, false, false},
    };
    for (const auto& each : cases) {
        auto starts = [&](Mode mode, int callback) {
            OutputRun run(each.text, mode, callback);
            float value = run.RunOptimized();
            size_t commands = run.Take<PlayLoopedCommand>().size() + run.Take<PlayLoopedScheduledCommand>().size() +
                run.Take<SpawnParticleEffectCommand>().size();
            EXPECT_EQ(commands, value >= 1 && value < 2 ? 1u : 0u) << each.text;
            return value != 0;
        };
        EXPECT_EQ(starts(Mode::Play, PlayInitialize), each.inPlay) << each.text;
        EXPECT_EQ(starts(Mode::Play, PlayShouldSpawn), each.inShouldSpawn) << each.text;
        EXPECT_EQ(starts(Mode::Watch, WatchInitialize), each.inWatch) << each.text;
        EXPECT_EQ(starts(Mode::Preview, PreviewRender), each.inPreview) << each.text;
        EXPECT_EQ(starts(Mode::Tutorial, TutorialUpdate), each.inTutorial) << each.text;
    }
}

// The commands that are left in each callback by a script that tries everything.
TEST(ScriptOutput, ActsWhereItMay) {
    constexpr const char* Everything = R"(Execute(Draw(1, 0, 0, 0, 2, 2, 2, 2, 0, 5, 1), Paint(1, 0, 0, 1, 0, 0, 1),
        Print(0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13), Play(5, 0), PlayLooped(5), StopLooped(1.5),
        PlayScheduled(5, 1, 0), PlayLoopedScheduled(5, 1), StopLoopedScheduled(1.5, 2), Spawn(0, 1),
        SpawnParticleEffect(5, 0, 0, 0, 1, 1, 1, 1, 0, 1, 0), MoveParticleEffect(1.5, 0, 0, 0, 1, 1, 1, 1, 0),
        DestroyParticleEffect(1.5), AddLifeScheduled(1, 2), ExportValue(0, 1), StreamSet(1, 2, 3), DebugPause(), DebugLog(4)))";
    const std::string inPlay = "draw play playLater spawn effect record pause log ", asked = "record pause log ";
    const std::string inWatch = "draw playLater effect pause log ", inTutorial = "draw paint play playLater effect pause log ";
    const std::pair<Mode, std::vector<std::string>> modes[] = {
        {Mode::Play, {"play playLater life record pause log ", asked, asked, inPlay, inPlay, inPlay, inPlay, inPlay}},
        {Mode::Watch, {"playLater spawn life pause log ", "pause log ", "pause log ", inWatch, inWatch, inWatch, inWatch,
            "pause log "}},
        {Mode::Preview, {"log ", "draw print log "}},
        {Mode::Tutorial, {"paint pause log ", inTutorial, inTutorial}},
    };
    for (const auto& [mode, expected] : modes) {
        std::vector<std::string> found;
        for (size_t callback = 1; callback < ModeInfo::Of(mode).Callbacks().size(); ++callback) {
            OutputRun run(Everything, mode, static_cast<int>(callback));
            run.state.isDebug = true;
            run.RunOptimized();
            std::string& left = found.emplace_back();
            if (run.HasLeft<RenderCommand>()) left += "draw ";
            if (run.HasLeft<PaintCommand>()) left += "paint ";
            if (run.HasLeft<PrintCommand>()) left += "print ";
            if (run.HasLeft<PlayCommand, PlayLoopedCommand, StopLoopedCommand>()) left += "play ";
            if (run.HasLeft<PlayScheduledCommand, PlayLoopedScheduledCommand, StopLoopedScheduledCommand>()) left += "playLater ";
            if (run.HasLeft<SpawnCommand>()) left += "spawn ";
            if (run.HasLeft<SpawnParticleEffectCommand, MoveParticleEffectCommand, DestroyParticleEffectCommand>()) {
                left += "effect ";
            }
            if (run.HasLeft<AddLifeScheduledCommand>()) left += "life ";
            if (run.HasLeft<ExportValueCommand, StreamSetCommand>()) left += "record ";
            if (run.state.commands.debugPause) left += "pause ";
            if (run.HasLeft<DebugLogCommand>()) left += "log ";
        }
        EXPECT_EQ(found, expected) << static_cast<int>(mode);
    }
}

TEST(ScriptOutput, SpawnsEntities) {
    std::string many = "Spawn(0";
    for (int i = 1; i <= 300; ++i) many += ", " + std::to_string(i);
    OutputRun run("Execute(Spawn(2, 5, 6), Spawn(Get(10000, 0)), Spawn(3, 1), Spawn(1.5, 1), Spawn(nan), " + many + "))",
        Mode::Play, PlayInitialize);
    run.Run();
    auto spawned = run.Take<SpawnCommand>();
    ASSERT_EQ(spawned.size(), 3u);
    EXPECT_EQ(spawned[0].archetype, 2);
    EXPECT_THAT(spawned[0].memory, ElementsAre(5, 6, 0, 0, 0));
    EXPECT_THAT(spawned[2].memory, ElementsAre(1, 2, 3, 4, 0));
    run.context.Begin(Preprocess);
    run.Run();
    EXPECT_TRUE(run.Take<SpawnCommand>().empty());
    EXPECT_EQ(OutputRun("Subtract(9, Spawn(Get(10000, 0), 1, 2))", Mode::Tutorial, TutorialUpdate).Run(), 9);
}

TEST(ScriptOutput, RecordsLifeExportsAndLogs) {
    OutputRun run("Execute(AddLifeScheduled(-50.7, 3), ExportValue(1.7, 8), DebugLog(4), DebugPause())", Mode::Play, Preprocess);
    run.Run();
    auto life = run.Take<AddLifeScheduledCommand>()[0];
    EXPECT_EQ(std::pair(life.value, life.time), std::pair(-50, 3.0f));
    EXPECT_EQ(run.Take<ExportValueCommand>()[0].index, 1);
    EXPECT_TRUE(run.Take<DebugLogCommand>().empty() && !run.state.commands.debugPause);
    run.state.isDebug = true;
    run.context.Begin(PlayInitialize);
    run.Run();  // without an entity
    EXPECT_TRUE(run.Take<AddLifeScheduledCommand>().empty() && run.Take<ExportValueCommand>().empty());
    EXPECT_EQ(run.Take<DebugLogCommand>()[0].value, 4);
    EXPECT_TRUE(run.state.commands.debugPause);
}

// In each round, another batch of entities adds a million commands. If each batch kept its memory, it would add up.
TEST(ScriptOutput, FloodsOfCommandsLeaveNoMemoryTaken) {
    OutputRun run("0", Mode::Play, PlayUpdateParallel);
    auto taken = [] { return mallinfo2().uordblks + mallinfo2().hblkhd; };
    size_t before = taken();
    for (int flooding = 0; flooding < 30; ++flooding) {
        RunParallel(run.state, PlayUpdateParallel, 30 * Jobs::BatchSize, [&](Context& context, int i) {
            for (int k = 0; i == flooding * Jobs::BatchSize && k < 1'000'000; ++k) context.commands->Add(PlayCommand());
        });
        run.state.commands.Of<PlayCommand>().clear();
    }
    EXPECT_LT(taken() - before, 100u << 20);
}

}  // namespace
}  // namespace Vantrel::Tests
