#include "Engine/Tutorial/EngineTutorialRuntime.h"

#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Engine/Tutorial/TutorialDisplay.h"
#include "Settings/Settings.h"
#include "Theme/ThemeSystem.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/SampleGame.h"
#include "support/Sounds.h"
#include "support/StartedApp.h"
#include "support/TestFolder.h"

namespace Vantrel::Tests {
namespace {

using namespace Runtimes::Engine::Tutorial;

struct TutorialTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    SmallLevel level;
    using Imports = std::vector<Shared<Core::EngineDataImportEntry>>;
    Imports texts, icons;
    Core::EngineTutorialData program;
    Handle<EngineTutorialRuntime> tutorial;
    int exits = 0;

    void Start(Handle<EngineTutorialRuntime> made) {
        tutorial = std::move(made);
        tutorial->Start([this] { ++exits; });
        device.RunFrame();
    }
    void Start() {
        auto setup = level.Setup();
        program.skin = setup.engine->skin;
        program.effect = setup.engine->effect;
        program.particle = setup.engine->particle;
        program.instruction = Core::EngineTutorialData::InstructionImport{texts, icons};
        program.nodes = level.Nodes();
        Core::EngineItem engine = *setup.level->engine;
        engine.title = "Engine";
        auto made = New<EngineTutorialRuntime>(EngineTutorialSetup{engine, program, std::move(setup.resources)});
        made->screens = New<TutorialDisplay>(*made);
        made->Prepare();
        Start(made);
    }
    float Memory(int index) { return tutorial->Script()[Block::Memory][index]; }
    void SetFocus(bool hasFocus) {
        Loop::Push({device.Time(), Loop::FocusEvent{hasFocus}});
        device.RunFrame();
    }
    ~TutorialTest() override {
        if (tutorial) tutorial->Dispose();
    }
};

}  // namespace

TEST_F(TutorialTest, BothCallbacksOfTheNextFrameReadWhereToGo) {
    // The button to the next lesson in the middle, and the text below it.
    program.preprocess = level.script.Add(R"(Execute(Set(1005, 20, 0.5), Set(1005, 21, 0.5), Set(1005, 22, 0.2),
        Set(1005, 23, 0.2), Set(1005, 25, 1), Set(1005, 28, -0.5), Set(1005, 31, 1), Set(1005, 32, 0.2), Set(1005, 34, 1)))");
    program.navigate = level.script.Add("Set(2000, 0, Add(Get(2000, 0), Get(1001, 2)))");
    program.update = level.script.Add(R"(Execute(Set(2000, 1, Get(1001, 2)), Set(2000, 2, Get(2000, 0)), Set(1005, 20, 9),
        Set(2002, 0, Get(2000, 3))))");
    texts = {Core::EngineDataImportEntry{"Once", 5}, Core::EngineDataImportEntry{"#LEVEL", 5}};
    Start();
    EXPECT_EQ(tutorial->Script()[Block::Interface][20], 0.5f) << "the layout is closed by then";

    device.TapOn(Assets::AngleRight.Get());
    EXPECT_EQ((std::array{Memory(0), Memory(1), Memory(2)}), (std::array{1.0f, 1.0f, 1.0f}));
    device.RunFrame();
    EXPECT_EQ((std::array{Memory(0), Memory(1)}), (std::array{1.0f, 0.0f}));

    for (auto [id, text] : {std::pair(5.0f, "Level"), std::pair(-1.0f, "")}) {
        tutorial->Script()[Block::Memory][3] = id;
        device.Advance(0.5);
        EXPECT_EQ(std::ranges::count(device.Texts(), String("Level")), *text ? 1 : 0);
    }
}

TEST_F(TutorialTest, ALessonIsSeenAndHeardAndLeadsBackToTheOneBefore) {
    TestFolder folder;
    Files::Write(folder / "clip", KnownSamples(4800));
    level.AddClip(folder / "clip");
    level.AddSprite({1, 0, 0, 1});
    icons = {Core::EngineDataImportEntry{"#ARROW", 4}};
    // The button to the lesson before, in the middle.
    program.preprocess =
        level.script.Add("Execute(Set(1005, 11, 0.5), Set(1005, 12, 0.5), Set(1005, 14, 0.2), Set(1005, 16, 1))");
    program.navigate = level.script.Add("Execute(Set(2000, 0, Get(1001, 2)), Play(0, 0))");
    program.update = level.script.Add("Execute(Draw(0, 0.5, 0, 0.5, 1, 1, 1, 1, 0, 1, 1), Paint(4, -0.8, 0, 1, 0, 1, 1))");
    Settings::Audio::UISfxVolume.Set(0);  // no sound of the button
    Start();
    EXPECT_EQ(device.ColorAt({1000, 600}), (Color{1, 0, 0, 1}));
    EXPECT_EQ(device.ColorAt({391, 390}), Theme::Text::Normal.Get()) << "an arrow that points up to its place";
    auto isHeard = [&] {
        double before = device.Time();
        device.Advance(0.05);
        return std::ranges::any_of(device.Heard(before, device.Time()), [](float sample) { return sample != 0; });
    };
    EXPECT_FALSE(isHeard());
    device.TapOn(Assets::AngleLeft.Get());
    EXPECT_EQ(Memory(0), -1);
    EXPECT_TRUE(isHeard());
}

TEST_F(TutorialTest, WhatTheProgramLacksIsLeftOut) {
    program.preprocess = -5;
    program.navigate = 1'000'000'000;
    program.update = level.script.Add("Set(2000, 0, Add(Get(2000, 0), 1))");
    Start();
    tutorial->Navigate(1);
    device.RunFrame();
    EXPECT_EQ(Memory(0), 2);
}

TEST_F(TutorialTest, TheSampleIsPausedGoesOnAndIsLeft) {
    SampleGame game;
    SetFocus(false);
    Start(game.MakeTutorial(game.Levels()[0]));
    device.RunFrame();
    EXPECT_FALSE(tutorial->IsPaused()) << "it may begin beside another window";
    SetFocus(true);
    EXPECT_FALSE(Display::IsRotationAllowed());
    device.TapOn(Assets::AngleRight.Get());
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Contains(testing::HasSubstr(String("green band").ToStd())));

    SetFocus(false);
    SetFocus(true);
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    SetFocus(false);  // before it has resumed
    device.Advance(1);
    SetFocus(true);
    EXPECT_TRUE(tutorial->IsPaused());
    float time = tutorial->Time();
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("Debug")));
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_FALSE(tutorial->IsPaused());
    EXPECT_GT(tutorial->Time(), time);
    EXPECT_LT(tutorial->Time(), time + 1);

    device.TapOn(Assets::XMark.Get());
    EXPECT_EQ(exits, 1);
    tutorial->Dispose();
    EXPECT_TRUE(Display::IsRotationAllowed() && !Display::IsKeptAwake());
}

TEST_F(TutorialTest, ScriptsWithoutEndEndIt) {
    Runtimes::Allowance::twentieth = std::chrono::milliseconds(10);
    program.update = level.script.Add("If(Less(Get(1001, 0), 1), 0, While(1, 0))");
    Start();
    device.Advance(2);
    EXPECT_FALSE(tutorial->IsPlaying());
    EXPECT_EQ(exits, 0) << "before it is told why";
    device.TapOn("Cancel");
    device.Advance(1);
    EXPECT_EQ(exits, 1);
    Runtimes::Allowance::twentieth = std::chrono::seconds(1);
}

TEST_F(TutorialTest, DevelopersLookIntoIt) {
    Settings::Developer::DebugMode.Set(true);
    program.preprocess = level.script.Add("DebugLog(3)");
    program.navigate = level.script.Add("Add(1, 2)");
    program.update = level.script.Add("If(Get(2000, 0), DebugPause(), 0)");
    Start();
    EXPECT_EQ(tutorial->Debug().Logs()[0].text, "Preprocess");
    tutorial->Script()[Block::Memory][0] = 1;
    device.Advance(1);
    EXPECT_TRUE(tutorial->IsPaused());
    auto seen = device.Texts();
    EXPECT_THAT(seen, testing::IsSupersetOf({String("preprocess"), String("navigate"), String("update")}));
    EXPECT_EQ(std::ranges::count(seen, String("View")), 3) << "of the callbacks that do something, and of the log";
    device.TapOn("Exit");
    device.Advance(1);
    EXPECT_EQ(exits, 1);
}

}  // namespace Vantrel::Tests
