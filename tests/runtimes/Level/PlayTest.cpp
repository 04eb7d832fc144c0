#include <gmock/gmock.h>

#include "Debugging/DebugRouteUtils.h"
#include "Devices/CameraSystem.h"
#include "Devices/HapticSystem.h"
#include "Level/LevelSounds.h"
#include "Level/Play/PlayDisplay.h"
#include "Logging/LoggingSystem.h"
#include "Results/Results.h"
#include "Routing/MainRouter.h"
#include "Running/RunSession.h"
#include "Running/RuntimeUtils.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "UI/Common/Containers.h"
#include "base/Frame.h"
#include "files/FilePicker.h"
#include "files/Files.h"
#include "files/Gzip.h"
#include "jobs/Jobs.h"
#include "loop/Display.h"
#include "loop/Window.h"
#include "runtimes/Level/PlayFixture.h"
#include "sound/Output.h"
#include "sound/Reserve.h"
#include "support/Errors.h"
#include "support/SoundServer.h"
#include "support/Sounds.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Tests;
using Core::Grade, Core::AutoExit;
using testing::ElementsAre;

TEST_F(PlayTest, ASmallPlayIsScoredAndEnds) {
    level.AddArchetype({.name = "Rules", .hasInput = false,
        .preprocess = "Execute(Set(2004, 0, 1000), Set(2004, 1, 500), Set(2004, 2, 250))"});
    level.AddArchetype(Note);
    level.AddEntity("Rules");
    AddNote(1, 1, 0.02f);
    AddNote(2, 2, -0.03f);
    AddNote(30 - FrameLength, 0, 0.25f);
    Start();
    AdvanceTo(30);
    EXPECT_EQ(play->endTime, 31) << "a second after the last judgment has been seen";
    EXPECT_EQ(play->GetResult().grade, Grade::Fail) << "it has not ended yet";
    AdvanceTo(31);
    EXPECT_FALSE(play->IsPlaying());
    EXPECT_EQ(play->GetResult(), (Core::GameplayResult{Grade::Pass, 500000, 900000, 2, 1, 1, 0, 1, 3}));

    level.bgmDuration = 45;
    Start();
    AdvanceTo(30);
    EXPECT_EQ(play->endTime, 45) << "the music is not cut off";
}

TEST_F(PlayTest, EntitiesLiveInTheirOrder) {
    // Each entity appends its number to the digits in the level's memory.
    const char* log = "Set(2000, 0, Add(Multiply(Get(2000, 0), 10), Get(4003, 0)))";
    const char* early = "Set(2000, 1, Add(Multiply(Get(2000, 1), 10), Get(4003, 0)))";
    level.AddArchetype({.name = "Late", .order = 2, .preprocess = early, .spawnOrder = "-5", .updateSequential = log});
    level.AddArchetype({.name = "Early", .order = 1, .preprocess = early, .spawnOrder = "7", .updateSequential = log});
    level.AddArchetype({.name = "Blocked", .imports = {"time"}, .spawnOrder = "8",
        .shouldSpawn = "GreaterOr(Get(1001, 0), Get(4001, 0))", .initialize = "Spawn(3, 42)"});
    level.AddArchetype({.name = "Spawned", .initialize = "Set(4000, 1, 1)",
        .updateSequential = "If(Get(4000, 1), Execute(Set(2000, 2, Get(4000, 0)), Set(4004, 0, 1)), 0)",
        .terminate = "StreamSet(1, 2, 3)"});
    level.AddEntity("Late");
    level.AddEntity("Early");
    level.AddEntity("Unknown");
    level.AddEntity("Early");
    level.AddEntity("Blocked", {{"time", 1}});
    level.AddEntity("Early");
    Start();
    app.device.RunFrame();
    EXPECT_EQ(Memory(0), 1240) << "by the order of the callback, then as they came";
    EXPECT_EQ(Memory(1), 1240) << "and so were they prepared";
    EXPECT_EQ(play->Context().state.activeEntities.size(), 4) << "nobody overtakes the blocked one";
    AdvanceTo(1);
    EXPECT_EQ(play->Context().state.activeEntities.size(), 5);
    EXPECT_EQ(Memory(2), 0);
    app.device.RunFrame();
    EXPECT_EQ(Memory(2), 42) << "spawned in the next frame, with its memory";
    EXPECT_EQ(play->Context().state.activeEntities.size(), 5) << "and gone in the same";
    EXPECT_EQ(play->CreateReplayData().streams.Size(), 1) << "once it was terminated";
    EXPECT_EQ(play->Stat().count.Total(), 0);
}

TEST_F(PlayTest, TheReplayLeavesOutWhatNoDocumentCanHold) {
    level.AddArchetype(Note);
    level.AddArchetype({.name = "Odd", .hasInput = false, .exports = {"none", "some"},
        .initialize = "Execute(ExportValue(0, Log(0)), ExportValue(1, 5), StreamSet(Log(0), 1, 1), StreamSet(1, 2, Log(-1)),"
            "StreamSet(1, 1, 3e38), StreamSet(1, 3, -3e38), StreamSet(1, 4, 2e38), StreamSet(2, Log(0), 1))"});
    level.AddEntity("Odd");
    AddNote(0, 1, std::numeric_limits<float>::infinity());
    Start();
    app.device.RunFrame();
    Core::ReplayData data = play->CreateReplayData();
    EXPECT_THAT(data.inputs->accuracy, ElementsAre(0));
    EXPECT_EQ(data.entities[0]->data.Size(), 1);
    ASSERT_EQ(data.streams.Size(), 1);
    EXPECT_THAT(data.streams[0]->keys, ElementsAre(1, 3)) << "nor a difference beyond all numbers";
    EXPECT_THAT(data.streams[0]->values, ElementsAre(3e38f, 2e38f - 3e38f));
    EXPECT_EQ(ErrorOf([&] { Json::Serialize(Shared(data)); }), "");
}

TEST_F(PlayTest, TheReplayHoldsWhatWasJudgedAndGivenOut) {
    level.AddArchetype(Note);
    level.AddArchetype({.name = "Giver", .hasInput = false, .exports = {"unused", "given"},
        .preprocess = "ExportValue(0, 1)", .updateSequential = "Execute(ExportValue(1, 5), ExportValue(1, 6),"
            "StreamSet(2, 3, 9), StreamSet(2, 1.5, 8), StreamSet(1, 0, 7), StreamSet(2, 3, 10),"
            "StreamSet(3, 0, 0.7), StreamSet(3, 1, 0.1), StreamSet(3, 2, 0))"});
    for (const char* name : {"None", "None", "None"}) level.AddEntity(name);
    AddNote(1.5f, 2, 0.5f);
    AddNote(2);
    level.AddEntity("None");
    level.AddEntity("Giver");
    AddNote(1.5f);
    Settings::Offsets::DeviceInputOffset.Set(10);  // touches are reported 10 ms after they happen
    Start();
    AdvanceTo(1);
    app.device.Press({711, 400});
    EXPECT_FLOAT_EQ(play->Context().script[Block::Touches][3], 1 - 0.01f);
    app.device.Advance(1);
    app.device.Move({700.4f, 420});
    app.device.Release();
    Core::ReplayData data = play->CreateReplayData();
    EXPECT_THAT(data.inputs->entityIndex, ElementsAre(7, -4, 1)) << "of one frame the last to have come first";
    EXPECT_THAT(data.inputs->time, ElementsAre(1.5f, 0, 0.5f));
    EXPECT_THAT(data.inputs->judgment, ElementsAre(1, 2, 1));
    EXPECT_THAT(data.inputs->accuracy, ElementsAre(0, 0.5f, 0));
    EXPECT_EQ(data.entities.Size(), 8);
    EXPECT_EQ(data.entities[0]->data.Size(), 0);
    EXPECT_EQ(data.entities[6]->data.Size(), 1);
    EXPECT_EQ(*data.entities[6]->data[0], (Core::ReplayData::Entity::EntityData{"given", 6}));
    EXPECT_THAT(data.touches->l, ElementsAre(4)) << "a finger that rests has two samples";
    EXPECT_THAT(data.touches->x, ElementsAre(0, 0, -10, 0));
    EXPECT_THAT(data.touches->y, ElementsAre(0, 0, 20, 0));
    EXPECT_THAT(data.touches->t, ElementsAre(1005, 1000, 16, 15));
    EXPECT_EQ(data.inputOffset, 0.01f);
    EXPECT_THAT(data.streams[1]->keys, ElementsAre(1.5f, 1.5f));
    EXPECT_THAT(data.streams[1]->values, ElementsAre(8, 2));
    float last = 0;
    for (float step : data.streams[2]->values) last += step;
    EXPECT_EQ(last, 0) << "what has been let go must not seem held";

    play->Pause();
    play->Skip(-2);
    play->Skip(1.75f);
    data = play->CreateReplayData();
    EXPECT_THAT(data.inputs->entityIndex, ElementsAre(7, -4, 1, 3, -4)) << "what was played before the player went back stays";
    EXPECT_THAT(data.inputs->time, ElementsAre(1.5f, 0, 0.5f, -0.25f, 0));
    EXPECT_EQ(data.touches->t.Size(), 4);
    play->Runtime::Stop();
    play->Start(app.device.Time());
    data = play->CreateReplayData();
    EXPECT_EQ(data.inputs->time.Size() + data.touches->l.Size() + data.streams.Size(), 0) << "but not over a new start";
    EXPECT_EQ(data.entities[6]->data.Size(), 0);
}

TEST_F(PlayTest, SeekingAndMarksLeadToTheSameState) {
    level.AddArchetype({.name = "Life", .hasInput = false, .preprocess = "AddLifeScheduled(-100, 10)",
        .initialize = "Spawn(1, Get(1001, 0))"});
    level.AddArchetype({.name = "Counter", .updateSequential = R"(Execute(Set(2000, 0, Get(4000, 0)),
        Set(2000, 1, Add(Get(2000, 1), 1)), Set(2000, 2, Get(1001, 4)), IncrementPost(4000, 0)))"});
    level.AddArchetype(Note);
    level.AddEntity("Life");
    AddNote(12);
    AddNote(40);
    level.bgmDuration = 60;
    Start();
    AdvanceTo(20);
    EXPECT_EQ(play->Stat().life.value, 900);
    play->Pause();
    for (float step : {10.0f, 2.5f}) {
        for (float time = 20; time <= 30; time += step) play->Skip(time);
        EXPECT_EQ(play->Stat().life.value, 900) << "what has happened does not happen again";
    }
    EXPECT_EQ(Memory(2), 1) << "scripts know of the jump";
    play->Skip(5);
    EXPECT_EQ(play->Stat().life.value, 1000);
    EXPECT_EQ(play->Stat().count.Total(), 0);
    play->Skip(15);
    EXPECT_EQ(play->Stat().life.value, 900);
    EXPECT_EQ(play->Stat().count.Total(), 1);

    play->Record();
    auto marked = play->Context().Save();
    play->Resume(app.device.Time());
    app.device.Advance(30);
    EXPECT_EQ(play->Stat().count.Total(), 2);
    play->Pause();
    play->Replay();
    EXPECT_EQ(play->Time(), 15) << "as the display has it at once";
    auto again = play->Context().Save();
    EXPECT_EQ(again.blocks, marked.blocks);
    EXPECT_EQ(again.state.stat, marked.state.stat);
    EXPECT_EQ(again.state.activeEntities.at(1).own, marked.state.activeEntities.at(1).own);
    play->Resume(app.device.Time());
    app.device.RunFrame();
    EXPECT_EQ(play->Time(), 15 + FrameLength);
    EXPECT_EQ(Memory(0), marked.blocks[3][0] + 1) << "the spawned one goes on";
    EXPECT_TRUE(play->HasUsedPause() && play->HasUsedSnapshot());

    play->Follow(Signal::Restart);
    app.device.Advance(1.5);
    EXPECT_NEAR(play->Time(), -2, 1);
    EXPECT_EQ(play->Stat().life.value, 1000);
    EXPECT_FALSE(play->HasUsedPause() || play->HasUsedSnapshot());
    play->Pause();
    play->Replay();
    play->Resume(app.device.Time());
    app.device.RunFrame();
    EXPECT_EQ(play->Time(), 15 + FrameLength) << "a mark outlasts the restart";
    EXPECT_EQ(play->Stat().life.value, 900);
}

TEST_F(PlayTest, AutoExitEndsAPlayThatHasMissedItsAim) {
    level.AddArchetype(Note);
    level.AddArchetype({.name = "Life", .hasInput = false, .imports = {"change"},
        .preprocess = "AddLifeScheduled(Get(4001, 0), 0.25)"});
    struct Case {
        AutoExit aim;
        float judgment;
        bool ends;
        float life = 0;
        bool isLast = false, isSought = false;
    };
    for (auto [aim, judgment, ends, life, isLast, isSought] : std::initializer_list<Case>{
             {AutoExit::Off, 0, false, -1000}, {AutoExit::AllPerfect, 1, false}, {AutoExit::AllPerfect, 2, true},
             {AutoExit::FullCombo, 2, false}, {AutoExit::FullCombo, 3, true}, {AutoExit::Pass, 0, false, -999},
             {AutoExit::Pass, 0, true, -1000}, {AutoExit::AllPerfect, 0, false, 0, true},
             {AutoExit::FullCombo, 0, false, 0, false, true}}) {
        SCOPED_TRACE(testing::Message() << static_cast<int>(aim) << " " << judgment << " " << life);
        Settings::Gameplay::AutoExit.Set(aim);
        level.entities.clear();
        level.AddEntity("Life", {{"change", life}});
        AddNote(0.5f, judgment);
        if (!isLast) AddNote(9, judgment);
        Start();
        if (isSought) {
            play->Pause();
            play->Skip(0.125f);
            play->Resume(app.device.Time());
        }
        AdvanceTo(1);
        EXPECT_EQ(play->IsPlaying(), !ends);
        EXPECT_EQ(play->DidAutoExit(), ends);
        play->Dispose();
    }
    AddNote(9, 0);
    LevelPlaySetup setup = level.Setup();
    setup.multiplayer = Multiplayer{.autoExit = AutoExit::AllPerfect};
    Settings::Gameplay::AutoExit.Set(AutoExit::Off);
    Start(std::move(setup));
    AdvanceTo(1);
    EXPECT_TRUE(play->DidAutoExit()) << "a room has an aim of its own";
}

TEST_F(PlayTest, JudgingShakesTheDeviceAndTouchesWakeScripts) {
    level.AddArchetype({.name = "Shaker", .imports = {"time", "type"},
        .updateSequential = "If(GreaterOr(Get(1001, 0), Get(4001, 0)), Execute(Set(4005, 4, Get(4001, 1)), Set(4004, 0, 1)), 0)",
        .touch = "Set(2000, 0, Add(Get(2000, 0), Get(1001, 3)))"});
    auto add = [&](float time, float type) { level.AddEntity("Shaker", {{"time", time}, {"type", type}}); };
    add(1, 1), add(1, 3), add(1, 2), add(2, 4), add(9, 1);
    Start();
    AdvanceTo(1);
    auto heavy = Loop::LatestVibration();
    Haptic::HapticSystem::Play(Haptic::HapticType::Heavy);
    EXPECT_EQ(heavy, Loop::LatestVibration()) << "of several the strongest";
    EXPECT_EQ(Memory(0), 0);
    app.device.Press({100, 100});
    EXPECT_EQ(Memory(0), 2) << "both that are left";
    play->Pause();
    play->Skip(3);
    EXPECT_EQ(play->Stat().count.Total(), 4);
    EXPECT_EQ(Loop::LatestVibration(), heavy) << "nobody is shaken while seeking";
    EXPECT_EQ(Memory(0), 2) << "and the finger that seeks plays no note";
    app.device.Release();
}

struct Screens : Runtimes::RunScreens {
    std::string heard;
    std::function<void()> update = [] {};
    void ShowDisplay() override {}
    void UpdateDisplay() override { update(); }
    void HideDisplay() override {}
    void ShowPause() override { heard += "pause "; }
    void ShowResult() override { heard += "result "; }
    void ShowFailure() override { heard += "failure "; }
};

TEST_F(PlayTest, NobodyPlaysWithoutLooking) {
    level.AddArchetype(Note);
    AddNote(9);
    Start();
    auto screens = New<Screens>();
    play->screens = screens;
    AdvanceTo(1);
    SetFocus(false);
    SetFocus(true);
    EXPECT_EQ(screens->heard, "pause ");
    play->Follow(Signal::Resume);
    SetFocus(false);
    app.device.Advance(3);
    EXPECT_EQ(screens->heard, "pause pause ") << "lost during the countdown";
    EXPECT_LT(play->Time(), 1.1f);
    play->Follow(Signal::Restart);
    app.device.Advance(2);
    EXPECT_EQ(screens->heard, "pause pause pause ") << "still away when it starts again";
    EXPECT_EQ(play->Time(), -LevelPlayRuntime::StartDelay);
    play->Follow(Signal::Exit);
    EXPECT_EQ(std::exchange(screens->heard, ""), "pause pause pause result ");

    LevelPlaySetup setup = level.Setup();
    setup.multiplayer = Multiplayer();
    Start(std::move(setup));
    play->screens = screens;
    app.device.Advance(3);
    EXPECT_EQ(screens->heard, "");
    EXPECT_GT(play->Time(), 0) << "a round waits for nobody, and is not lost by a look elsewhere";
}

TEST_F(PlayTest, BackEndsWhatIsJudgedAndLeavesARoundOnlyWhenPressedTwice) {
    level.AddArchetype(Note);
    auto start = [&](std::optional<Multiplayer> room) {
        LevelPlaySetup setup = level.Setup();
        setup.multiplayer = room;
        play = SmallLevel::Play(std::move(setup));
        play->screens = Routes::MakePlayScreens(*play);
        play->Start(app.device.Time());
        AdvanceTo(2);
        app.device.PressKey(Loop::Key::Escape);
    };
    AddNote(1);
    start({});
    EXPECT_FALSE(play->IsPlaying()) << "nothing is left to be played but music";
    app.device.Advance(1);
    play->Dispose();

    AddNote(15);
    start(Multiplayer());
    EXPECT_FALSE(play->IsPaused());
    app.device.Advance(2.5);
    app.device.PressKey(Loop::Key::Escape);
    EXPECT_TRUE(play->IsPlaying()) << "too late to be meant as the second one";
    app.device.RunFrame();
    app.device.PressKey(Loop::Key::Escape);
    EXPECT_FALSE(play->IsPlaying());
    app.device.Advance(1);
}

TEST_F(PlayTest, WhoLooksAwayWhileItLoadsHasNotPaused) {
    level.AddArchetype(Note);
    AddNote(9);
    SetFocus(false);
    Start();
    app.device.Advance(1);
    EXPECT_TRUE(play->IsPaused());
    SetFocus(true);
    play->Resume(app.device.Time());
    app.device.Advance(1);
    EXPECT_GT(play->Time(), 0.5f);
    EXPECT_FALSE(play->HasUsedPause());
    play->Pause();
    play->Resume(app.device.Time());
    EXPECT_TRUE(play->HasUsedPause());
}

TEST_F(PlayTest, WaitsForWhoeverWasAwayForLongButInARound) {
    level.AddArchetype(Note);
    AddNote(9);
    play = level.Play();
    play->Start(app.device.Time() + LevelPlayRuntime::StartDelay);
    app.device.Stall(5);
    EXPECT_EQ(play->Time(), -LevelPlayRuntime::StartDelay) << "nobody has seen it begin";
    play->Resume(app.device.Time());
    app.device.RunFrame();
    AdvanceTo(1);
    app.device.Stall(2);
    EXPECT_EQ(play->Time(), 3) << "a moment is no absence";
    app.device.Stall(100);
    EXPECT_TRUE(play->IsPaused());
    play->Follow(Signal::Resume);
    app.device.Stall(100);
    app.device.Advance(5);
    EXPECT_EQ(play->Time(), 3) << "nor does it go on when the count is slept through";
    play->Dispose();

    LevelPlaySetup setup = level.Setup();
    setup.multiplayer = Multiplayer();
    Start(std::move(setup));
    app.device.Stall(5);
    EXPECT_EQ(play->Time(), 5);
}

TEST_F(PlayTest, ItsOwnWorkIsNoAbsence) {
    level.AddArchetype(Note);
    AddNote(9);
    Start();
    auto screens = New<Screens>();
    play->screens = screens;
    for (bool isJump : {false, true}) {
        screens->update = [end = app.device.Time() + 4] { Frame::SetRealTime([end] { return end; }); };
        isJump ? play->Skip(1) : app.device.RunFrame();
        screens->update = [] {};
        Frame::SetRealTime([this] { return app.device.Time(); });
        app.device.Stall(4);
        EXPECT_FALSE(play->IsPaused()) << (isJump ? "a jump" : "a frame") << " of four seconds";
    }
}

TEST_F(PlayTest, AWatchedReplayLeavesTheCameraToTheNextStart) {
    level.AddArchetype(Note);
    AddNote(9);
    Start();
    play->Runtime::Stop();
    Vector4 view = Camera::CameraSystem::View();
    Runtimes::RunSession("another", {0, 0, 200, 100});
    EXPECT_NE(Camera::CameraSystem::View(), view);
    play->Follow(Signal::Restart);
    EXPECT_EQ(Camera::CameraSystem::View(), view);
}

TEST_F(PlayTest, AllPlayersOfARoomHaveTheSameChance) {
    // A sound that the level does not have takes none of them, as in every other client.
    level.AddArchetype({.name = "Chance", .preprocess = "Execute(PlayLoopedScheduled(9, 2), Set(2000, 0, Random(0, 1)))",
        .updateSequential = "Set(2000, IncrementPost(2000, 9), Random(0, 1))"});
    // Parallel callbacks have random numbers of their own.
    const char* draw = "Set(4000, 0, Random(0, 1))";
    level.AddArchetype({.name = "Other", .initialize = draw, .updateParallel = draw});
    level.AddEntity("Chance");
    for (int i = 0; i < 50; ++i) level.AddEntity("Other");
    for (int workers : {1, 8}) {
        Jobs::SetWorkerCount(workers);
        for (auto [seed, values] : {std::pair{0.5f, std::array{0.50018883f, 0.55078900f, 0.21627665f}},
                 {0.25f, {0.25f, 0.25201440f, 0.75605083f}}}) {
            LevelPlaySetup setup = level.Setup();
            setup.multiplayer = Multiplayer{seed};
            Start(std::move(setup));
            app.device.RunFrame();
            app.device.RunFrame();
            for (int i = 0; i < 3; ++i) EXPECT_EQ(Memory(i), values[i]) << seed;
            play->Dispose();
        }
    }
}

TEST_F(PlayTest, SoundsKeepTheirMomentAtAnyFrameRate) {
    TestFolder folder;
    Files::Write(folder / "clip", KnownSamples(100));
    Files::Write(folder / "music.wav", Wav(KnownSamples(48000 * 8)));
    level.AddClip(folder / "clip");
    level.AddArchetype({.name = "Sounds", .preprocess = "PlayScheduled(0, 3, 0)",
        .updateSequential = "If(Less(Get(1001, 0), 1), Play(0, 0.25), 0)"});
    level.AddEntity("Sounds");
    auto heard = [&](double time) {
        double from = play->StartTime() + time;
        return std::lround(app.device.Heard(from, from + 0.01)[0] * 32768);
    };
    auto advance = [&](double seconds, int rate) {
        for (int i = 0; i < seconds * rate; ++i) app.device.Advance(1.0 / rate);
    };
    for (int rate : {30, 144}) {
        Start();
        advance(4, rate);
        for (int frame : {0, 1, 99}) EXPECT_EQ(heard(3 + frame / 48000.0), Known(frame).left) << rate;
        EXPECT_EQ(heard(3 - 1 / 48000.0), 0);
        play->Dispose();
    }
    Start();
    advance(1, 64);
    EXPECT_EQ(heard(16 * FrameLength), 0) << "not again so soon";
    EXPECT_NE(heard(17 * FrameLength), 0);
    play->Pause();
    play->Record();
    play->Skip(2.9f);
    play->Resume(app.device.Time());
    advance(1, 64);
    auto silence = app.device.Heard(play->StartTime() + 2.95, app.device.Time());
    EXPECT_EQ(std::ranges::count(silence, 0.0f), std::ssize(silence)) << "sounds near the place that was sought stay away";
    play->Pause();
    play->Replay();
    play->Resume(app.device.Time());
    advance(3, 64);
    EXPECT_EQ(heard(3), Known(0).left) << "until the player goes back to a mark before them";
    play->Runtime::Stop();
    play->Start(app.device.Time());
    advance(4, 64);
    EXPECT_EQ(heard(3), Known(0).left) << "or starts again";
    play->Dispose();

    level.bgmPath = folder / "music.wav";
    level.bgmOffset = -3;
    level.options = {Core::EngineConfiguration::SliderOption({.name = "#SPEED", .def = 1.5f})};
    Start();
    advance(4, 64);
    auto expectMusic = [&] {
        EXPECT_EQ(heard(2 - 1 / 48000.0), 0);
        EXPECT_EQ(heard(2), Known(0).left);
        EXPECT_EQ(heard(3.5), Known(48000 * 9 / 4).left);
    };
    expectMusic();
    for (float time : {-1.25f, 1.0f}) {
        SCOPED_TRACE(time);
        play->Pause();
        play->Skip(time);
        play->Resume(app.device.Time() + 1);
        advance(6, 64);
        expectMusic();
    }
    play->Pause();
    play->Skip(5);
    play->Resume(app.device.Time() + 1);
    advance(2, 64);
    EXPECT_EQ(heard(5 + 1 / 32.0), Known(48000 * 291 / 64).left) << "at once";

    play->Pause();
    play->Follow(Signal::Resume);
    advance(0.5, 64);
    SetFocus(false);
    double away = app.device.Time();
    advance(2, 64);
    silence = app.device.Heard(away, app.device.Time());
    EXPECT_EQ(std::ranges::count(silence, 0.0f), std::ssize(silence)) << "nor is it heard when the count is broken off";
}

TEST_F(PlayTest, AHeldNoteIsHeardUntilItIsLetGo) {
    TestFolder folder;
    Files::Write(folder / "clip", KnownSamples(480));
    level.AddClip(folder / "clip");
    // One loop answers a finger, the other one was planned beforehand.
    level.AddArchetype({.name = "Held", .preprocess = "StopLoopedScheduled(PlayLoopedScheduled(0, 2), 3)",
        .updateParallel = R"(If(GreaterOr(Get(1001, 0), 1), StopLooped(Get(4000, 0)),
            If(Get(4000, 0), 0, Set(4000, 0, PlayLooped(0)))))"});
    level.AddEntity("Held");
    auto isHeard = [&](double from, double to) {
        auto sound = app.device.Heard(play->StartTime() + from, play->StartTime() + to);
        return std::ranges::count(sound, 0.0f) < std::ssize(sound) / 2;
    };
    Start();
    AdvanceTo(4);
    for (int second : {0, 2}) {
        EXPECT_TRUE(isHeard(second + 0.1, second + 0.9)) << second;
        EXPECT_FALSE(isHeard(second + 1.1, second + 1.9)) << second;
    }
    play->Dispose();
    Start();
    AdvanceTo(0.5);
    play->Pause();
    app.device.Advance(0.5);
    EXPECT_FALSE(isHeard(0.6, 1)) << "nothing is held in a pause";
}

// A replay has only scheduled sounds. After every jump, they and the music must be exactly in step.
TEST_F(PlayTest, SoundsCanBeSoughtExactly) {
    TestFolder folder;
    Files::Write(folder / "clip", KnownSamples(100));
    Files::Write(folder / "music.wav", Wav(KnownSamples(48000 * 8)));
    struct Replay : Runtimes::Runtime {
        Runtimes::Commands::CommandQueues commands;
        Replay(const std::string& clip, const std::string& music) {
            auto player = std::make_unique<Audio::SfxPlayer>(1.0f);
            player->Load(0, Sound::LoadClip(clip, 48000));
            for (float time : {0.5f, 2.0f}) commands.Add(Runtimes::Commands::PlayScheduledCommand{0, time, 0});
            auto& audio = Add<Runtimes::AudioSystem>("", *this, commands, std::move(player), nullptr, 0.0f);
            Add<Runtimes::Level::LevelSoundSystem>("", *this, commands, audio,
                Runtimes::Level::LevelMusic(music, 1, 1.5f, -3), Runtimes::Level::SeekRules{true, 0.5f});
        }
    };
    auto replay = New<Replay>(folder / "clip", folder / "music.wav");
    replay->Prepare();
    replay->Start(app.device.Time());
    auto heard = [&](double time) { return std::lround(app.device.Heard(time, time + 0.01)[0] * 32768); };
    auto advance = [&](double seconds) {
        for (int i = 0; i < seconds * 64; ++i) app.device.RunFrame();
    };
    advance(0.25);
    replay->commands.Add(Runtimes::Commands::PlayCommand{0, 0});
    advance(0.25);
    replay->Pause();
    replay->Skip(1.75f);
    double resumed = app.device.Time();
    replay->Resume(resumed);
    advance(2);
    EXPECT_EQ(heard(resumed + 0.25), Known(0).left) << "though it comes so soon";
    EXPECT_EQ(heard(resumed + 0.5 - 1 / 48000.0), 0);
    EXPECT_EQ(heard(resumed + 0.5 + 1 / 32.0), Known(48000 * 27 / 64).left) << "the music, in step";
    replay->Pause();
    replay->Skip(0.5f);
    resumed = app.device.Time();
    replay->Resume(resumed);
    advance(2);
    EXPECT_EQ(heard(resumed + 1.5 - 1 / 48000.0), 0);
    EXPECT_EQ(heard(resumed + 1.5), Known(0).left + Known(0).left) << "the later clip, and the music from its beginning";
    replay->Stop();
}

TEST_F(PlayTest, BeginsWithAShortWayToTheEarWhateverHasStalledBefore) {
    struct Run : Runtimes::Runtime {
        Runtimes::Commands::CommandQueues commands;
        Run() { Add<Runtimes::AudioSystem>("", *this, commands, std::make_unique<Audio::SfxPlayer>(1.0f), nullptr, 0.0f); }
    };
    TestFolder folder;
    SoundServer server(folder / "server");
    Sound::Close();  // ends the rendering by hand
    Sound::Now();
    server.Answer();
    server.Listen(1.2);
    server.TellOfStall();
    server.Listen(0.1);
    server.Answer();
    EXPECT_EQ(server.bufferLength, 2 * Sound::Reserve::Shortest);
    auto run = New<Run>();
    run->Prepare();
    run->Start(app.device.Time());
    server.Listen(0.1);
    server.Answer();
    EXPECT_EQ(server.bufferLength, Sound::Reserve::Shortest);
    run->Stop();
}

TEST_F(PlayTest, OptionsAndEntitiesReachTheScripts) {
    using Configuration = Core::EngineConfiguration;
    const Array<String> sides{"Left", "Right"};
    level.options = {
        Configuration::SliderOption({.name = "#SPEED", .standard = true, .def = 1}, {.step = 0.5f, .unit = "{0}x"}),
        Configuration::ToggleOption({.name = "Mirror", .standard = true}),
        Configuration::SelectOption({.name = "Side", .standard = true}, {.values = sides}),
        Configuration::SelectOption({.name = "Other", .standard = true, .def = 1}, {.values = sides}),
        Configuration::ToggleOption({.name = "Sounds", .def = 1}),
    };
    namespace Chosen = Configurations::Engine;
    Chosen::Option({}, level.Item(), "#SPEED", 1.0f).Set(1.5f);
    Chosen::Option({}, level.Item(), "Mirror", false).Set(true);
    Chosen::Option({}, level.Item(), "Side", 0).Set(1);
    Chosen::Option({}, level.Item(), "Other", 0).Set(7);
    Chosen::Option({}, level.Item(), "Sounds", true).Set(false);

    using Data = Core::LevelData::EntityData;
    auto add = [&](String name, const char* archetype, std::vector<Nullable<Data>> data) {
        level.entities.push_back(Core::LevelData::Entity{name, archetype, data});
    };
    level.AddArchetype({.name = "Note", .imports = {"value", "next", "lost"}});
    add("", "Unknown", {});
    add("first", "Note", {Data{"value", {}, 5}, Data{"next", "second"}, Data{"lost", "nobody", 3}});
    add("second", "Note", {Data{"next", "first"}, Data{"value", {}, 6}, Data{"value", {}, 7}});
    add({}, "#BPM_CHANGE", {Data{"#BPM", {}, 120}});
    Start();
    auto& context = play->Context();
    EXPECT_THAT(context.script[Block::Option], ElementsAre(1.5f, 1, 1, 1, 0)) << "there is no choice 7";
    EXPECT_THAT(context.options.changes, ElementsAre("Level Speed 1.5x", "Mirror ON", "Side Right"));
    EXPECT_EQ(context.script.bpmChanges[0].bpm, 180);
    EXPECT_FLOAT_EQ(play->BgmDuration(), 20 / 1.5f);
    std::span data(context.script[Block::EntityData]);
    EXPECT_THAT(data.first(3), ElementsAre(5, 1, 0));
    EXPECT_THAT(data.subspan(32, 3), ElementsAre(6, 0, 0));
    play->Dispose();

    LevelPlaySetup setup = level.Setup();
    setup.multiplayer = Multiplayer{0.5f, {{{1, 1.0f}, {4, 1.0f}}}};
    Start(std::move(setup));
    EXPECT_THAT(play->Context().script[Block::Option], ElementsAre(1, 1, 0, 1, 0)) << "a room decides on the standard ones";
}

TEST_F(PlayTest, ScriptsKnowTheScreenAndWhatThePlayerWants) {
    Display::SetInsets(355.5f, 0, 0, 200);
    Settings::Graphics::IgnoreNotch.Set({{true, true}});
    Settings::Offsets::DeviceAudioOffset.Set(-30);
    Settings::Offsets::DeviceInputOffset.Set(5);
    Configurations::Engine::InputOffset("engine").Set(20);
    Configurations::Engine::UI::ComboVisibility({}, "engine", {}).Set({0.5f, 0.25f});
    Start();
    auto& script = play->Context().script;
    constexpr float Aspect = 1422 / 800.0f;
    EXPECT_THAT(script[Block::Environment], ElementsAre(0, Aspect, -0.03f, 0.025f, 0, -Aspect / 2, Aspect, -1, 0.5f));
    EXPECT_THAT(script[Block::InterfaceConfiguration], ElementsAre(1, 1, 1, 1, 0.5f, 0.25f, 1, 1, 1, 1));
    Display::SetInsets(0, 0, 0, 0);
}

TEST_F(PlayTest, ThePlayerDecidesInEachDirectionWhetherToPlayUnderNotches) {
    Display::SetInsets(398, 288, 0, 0);
    struct Case {
        bool ignoresSides, ignoresEnds;
        Rect area;
    };
    for (auto [ignoresSides, ignoresEnds, area] : std::initializer_list<Case>{{false, false, {398, 288, 1024, 512}},
             {true, false, {0, 288, 1422, 512}}, {false, true, {398, 0, 1024, 800}}, {true, true, {0, 0, 1422, 800}}}) {
        Settings::Graphics::IgnoreNotch.Set({{ignoresSides, ignoresEnds}});
        EXPECT_EQ(Runtimes::RuntimeUtils::GetPlayArea(), area);
        auto overlay = New<UI::Common::Div>()->Transform(Runtimes::RuntimeUtils::GetUITransform(area));
        overlay->Render();
        app.device.RunFrame();
        Rect place = overlay->GetObject().Place().Bounds();
        for (Vector2 error : {place.Min() - area.Min(), place.Max() - area.Max()}) {
            EXPECT_LT(std::hypot(error.x, error.y), 0.01f);
        }
        overlay->Destroy();
    }
}

TEST_F(PlayTest, EnginesCannotLeaveTheirMemory) {
    using Core::EngineDataCallback, Core::EngineDataImport;
    Core::EngineCallback nowhere = EngineDataCallback{1 << 30};
    level.archetypes.push_back(Core::EnginePlayData::Archetype{"Odd", true, nowhere, nowhere, nowhere, nowhere, nowhere, nowhere,
        nowhere, nowhere, {EngineDataImport{"value", -1}, EngineDataImport{"value", 32}, EngineDataImport{"value", 31}},
        std::vector<String>()});
    level.AddArchetype({.name = "Spawner", .initialize = "Spawn(1, 5, 6)", .updateParallel = "Set(4000, 0, Set(4004, 0, 1))"});
    level.AddEntity("Odd", {{"value", 7}});
    level.AddEntity("Spawner");
    auto start = [&](int memoryLength, int buckets = 0) {
        LevelPlaySetup setup = level.Setup();
        Core::EnginePlayData engine = *setup.engine;
        engine.entityMemoryLength = memoryLength;
        engine.buckets = std::vector<Shared<Core::EngineDataBucket>>(buckets);
        setup.engine = engine;
        return ErrorOf([&] { Start(std::move(setup)); });
    };
    EXPECT_EQ(start(-1), "Invalid engine: blockLength=-1");
    EXPECT_TRUE(start(std::numeric_limits<int>::max()).starts_with("Too many values in the memory of an engine's scripts: "));
    EXPECT_EQ(start(0, 1000), "Too many buckets in an engine: 1000, where 200 are allowed");
    EXPECT_EQ(start(0), "");
    app.device.Advance(0.1);
    EXPECT_EQ(play->Context().script[Block::EntityData][31], 7);
    EXPECT_EQ(std::ranges::count(play->Context().script[Block::EntityData], 0.0f), 63);
    EXPECT_GT(play->Context().state.entityCount, 4) << "each that goes has spawned another";
    play->Dispose();

    level.AddArchetype({.name = "Exporter", .exports = {std::string(65'000, 'n')}});
    for (int i = 0; i < 5000; ++i) level.AddEntity("Exporter");
    EXPECT_EQ(start(0), "Too many bytes in what an engine exports: 325170000, where 134217728 are allowed");
}

TEST_F(PlayTest, OnePlayAtATimeHasTheScreenForAsLongAsItIsHeld) {
    level.AddArchetype(Note);
    AddNote(9);
    int objects[2];
    for (int& count : objects) {
        play = level.Play();
        play->screens = New<PlayDisplay>(*play, nullptr);
        play->Start(app.device.Time());
        auto second = level.Play();
        EXPECT_EQ(ErrorOf([&] { second->Start(app.device.Time()); }), "Another run has the screen");
        second = play = nullptr;
        app.device.Advance(0.5);
        EXPECT_FALSE(Display::IsKeptAwake());
        count = Scene::Object::Live();
    }
    EXPECT_EQ(objects[0], objects[1]);
}

TEST_F(PlayTest, AnEngineThatGoesOnWithoutEndEndsThePlay) {
    Runtimes::Allowance::twentieth = std::chrono::milliseconds(10);
    level.AddArchetype(Note);
    level.AddArchetype({.name = "Endless", .updateParallel = "If(Less(Get(1001, 0), 1), 0, While(1, 0))"});
    level.AddEntity("Endless");
    for (bool isSought : {false, true}) {
        LevelPlaySetup setup = level.Setup();
        Core::LevelItem item = *setup.level;
        Core::EngineItem engine = *item.engine;
        engine.title = "Mill";
        item.engine = engine;
        setup.level = item;
        play = SmallLevel::Play(std::move(setup));
        play->screens = New<PlayDisplay>(*play, nullptr);
        bool hasLeft = false;
        auto start = play->Start([&](int, Core::GameplayResult) { hasLeft = true; });
        app.device.WaitUntil([&] { return start.IsDone(); });
        if (isSought) {
            play->Pause();
            app.device.Advance(0.5);
            play->Skip(1);
        } else {
            AdvanceTo(1);
        }
        EXPECT_FALSE(play->IsPlaying());
        EXPECT_THAT(Logging::LoggingSystem::Logs()[0].ToStd(), testing::HasSubstr("for UpdateParallel, archetype 1"));
        app.device.Advance(0.5);
        EXPECT_THAT(app.device.Texts(), testing::Contains(testing::ResultOf([](const String& text) { return text.ToStd(); },
            testing::StartsWith("Engine \"Mill\" was stopped"))));
        app.device.TapOn("Cancel");
        app.device.Advance(1);
        EXPECT_TRUE(hasLeft);
        play->Dispose();
    }

    Runtimes::Allowance::twentieth = std::chrono::seconds(1);
    Runtimes::Allowance::mostBytes = 1 << 20;
    for (const char* script : {"Spawn(1, 0)", "StreamSet(0, Add(Get(1001, 0), Random(0, 1)), 0)"}) {
        level = SmallLevel();
        level.AddArchetype({.name = "Breeder", .updateParallel = script});
        level.AddArchetype({.name = "Child"});
        for (int i = 0; i < 100; ++i) level.AddEntity("Breeder");
        LevelPlaySetup setup = level.Setup();
        Core::EnginePlayData engine = *setup.engine;
        engine.entityMemoryLength = 0;
        setup.engine = engine;
        Start(std::move(setup));
        app.device.Advance(4);
        EXPECT_FALSE(play->IsPlaying()) << "each frame is modest, but nothing ever goes";
    }

    Settings::Developer::DebugMode.Set(true);
    constexpr const char* talk = "Execute(Set(10000, 0, 0), While(Less(IncrementPre(10000, 0), 40000), DebugLog(0)), 0)";
    for (const char* spawnOrder : {"0", talk}) {
        level = SmallLevel();
        level.AddArchetype({.name = "Talker", .preprocess = talk, .spawnOrder = spawnOrder});
        level.AddEntity("Talker");
        EXPECT_EQ(ErrorOf([&] { Start(); }).empty(), spawnOrder != talk) << "more than a frame may take, but not in each pass";
        play->Dispose();
    }
    Settings::Developer::DebugMode.Set(false);
    Runtimes::Allowance::mostBytes = 256 << 20;

    TestFolder folder;
    Files::Write(folder / "clip", KnownSamples(100));
    for (std::string script : {"PlayScheduled(0, Add(99, Random(0, 1)), 0)", "PlayLoopedScheduled(0, 9)", "PlayLooped(0)"}) {
        level = SmallLevel();
        level.AddClip(folder / "clip");
        std::string often = "Execute(Set(4000, 0, 0), While(Less(IncrementPre(4000, 0), 1000), " + script + "))";
        level.AddArchetype({.name = "Noisy", .updateParallel = often.c_str()});
        for (int i = 0; i < 20; ++i) level.AddEntity("Noisy");
        Start();
        for (int i = 0; i < 10; ++i) app.device.RunFrame();
        EXPECT_FALSE(play->IsPlaying()) << "what waits to be heard piles up: " << script;
        play->Dispose();
    }
    level = SmallLevel();
    Runtimes::Allowance::twentieth = std::chrono::milliseconds(10);

    level.AddArchetype({.name = "Never", .preprocess = "While(1, 0)"});
    level.AddEntity("Never");
    EXPECT_EQ(ErrorOf([&] { Start(); }), "The engine's scripts take more than twenty seconds");
    Runtimes::Allowance::twentieth = std::chrono::seconds(1);
}

TEST_F(PlayTest, ARunThatFillsTheMemoryEnds) {
    using Runtimes::Allowance;
    Allowance::twentieth = std::chrono::milliseconds(10);
    level.AddArchetype(Note);
    AddNote(9);
    std::vector<std::string> taken;
    auto take = [&] { taken.emplace_back(120 << 20, 'x'); };
    take();
    Start();
#ifndef VANTREL_CHECKS  // with checks, the allocator returns no memory
    {
        std::vector<std::string> freed(120 << 10, std::string(1000, 'x'));
        taken.push_back(std::move(freed.back()));  // the last one, so that the allocator keeps the others' memory
    }
#endif
    Allowance::mostGrowth = 100 << 20;
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    app.device.RunFrame();
    EXPECT_TRUE(play->IsPlaying()) << "it was taken before, or is free again";
    take();
    app.device.WaitUntil([&] { return !play->IsPlaying(); });
    play->Dispose();

    play = New<LevelPlayRuntime>(level.Setup());
    take();
    app.device.WaitUntil([] { return Allowance::IsUsedUp(); });
    EXPECT_THAT(ErrorOf([&] { play->Prepare(); }), testing::StartsWith("Too many bytes of memory in a run: "));
    Allowance::mostGrowth = Limits::RunBytes.most;
    Allowance::twentieth = std::chrono::seconds(1);
}

TEST_F(PlayTest, DevelopersSeeLogsAndDurationsAndAreWaitedFor) {
    Settings::Developer::DebugMode.Set(true);
    Settings::Developer::RecordPerformanceData.Set(true);
    level.AddArchetype({.name = "Talker", .initialize = "Spawn(0, 1)",
        .updateParallel = "Execute(DebugLog(Get(1001, 0)), If(Equal(Get(1001, 0), 1), DebugPause(), 0))"});
    level.AddEntity("Talker");
    Start();
    AdvanceTo(1.5);
    EXPECT_EQ(play->Time(), 1);
    EXPECT_TRUE(play->IsPaused());
    const auto& logs = play->Debug().Logs();
    EXPECT_EQ(logs.size(), 100);
    EXPECT_EQ(logs[0].text, "Spawned:Talker.UpdateParallel");
    EXPECT_EQ(logs.back().value, logs.back().time);
    auto tables = play->Debug().CreatePerformanceData();
    EXPECT_EQ(tables[0]->values.Size(), 1);
    EXPECT_EQ(tables[1]->values.Size(), 63) << "a row for each frame but the one that paused";
    EXPECT_EQ(tables[1]->values[7][0], 8 * FrameLength);
    EXPECT_EQ(tables[1]->names.Size(), 16);

    struct Picker : Files::FilePicker {
        std::string saved;
        bool IsBusy() const override { return false; }
        Task<std::string> PickFile(CancellationToken) override { co_return ""; }
        Task<std::string> PickPicture(CancellationToken) override { co_return ""; }
        Task<bool> SaveCopy(std::string path, CancellationToken) override {
            saved = path.ends_with(".json.gz") ? Files::Gunzip(Files::Read(path)) : "";
            co_return true;
        }
        Task<bool> RequestPermission() override { co_return true; }
        void OpenSettings() override {}
    };
    auto& picker = *new Picker;
    Files::FilePicker::Replace(&picker);
    auto row = Runtimes::DebugRouteUtils::CreatePerformanceDataRow(New<Routing::MainRouter>(), {}, play->Debug());
    row->Render();
    app.device.RunFrame();
    app.device.TapOn("Export");
    app.device.WaitUntil([&] { return !picker.saved.empty(); });
    EXPECT_TRUE(picker.saved.starts_with(R"([{"type":"Prepare","names":["Preparation.EarlyPreparation",)"));
    row->Destroy();
}
