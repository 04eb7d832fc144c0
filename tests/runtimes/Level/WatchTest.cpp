#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Level/Watch/Systems/EntitySystems.h"
#include "Level/Watch/Systems/StatSystem.h"
#include "Results/Results.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "Systems/DebugSystem.h"
#include "Timing/Tempo.h"
#include "files/Files.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallWatch.h"
#include "support/Errors.h"
#include "support/SamplePlay.h"
#include "support/Sounds.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes::Level::Watch;
using Tests::Block, Tests::WatchTest;
using testing::ElementsAre;

namespace {

class SampleWatchTest : public testing::Test {
protected:
    StartedApp app;
    SampleGame game;

    Handle<LevelWatchRuntime> Watch(const Recording& recording) {
        auto watch = New<LevelWatchRuntime>(game.MakeWatch(game.Levels()[0], recording));
        watch->Prepare();
        watch->Start([] {});
        app.device.RunFrame();
        return watch;
    }
};

}  // namespace

TEST_F(SampleWatchTest, ARecordedPlayEndsInTheSameResultWhereverOneHasJumped) {
    Recording recording;
    Core::GameplayResult result;
    Runtimes::Stats::Stat stat;
    {
        Tests::SamplePlay sample(app.device, game, 0);
        sample.Play(1000, 0.03);
        result = sample.play->GetResult();
        stat = sample.play->Stat();
        recording = {sample.play->CreateReplayData(), sample.play->CreateReplayConfiguration()};
    }
    ASSERT_GT(result.perfect + result.great, 50);
    auto watch = Watch(recording);
    EXPECT_EQ(watch->Stat().count.Total(), 0);
    watch->Pause();
    watch->Skip(watch->Duration());
    auto toResult = [&](const Runtimes::Stats::Stat& now) {
        return std::tuple(now.Grade(), now.GetResultArcadeScore(watch->MaxStat().arcadeScore.value), now.ResultAccuracyScore(),
            now.combo.maxValue, now.life.value, now.count.perfect, now.count.great, now.count.good, now.count.miss);
    };
    EXPECT_EQ(toResult(watch->Stat()), toResult(stat));
    EXPECT_EQ(watch->Stat().accuracyScore.value, stat.accuracyScore.value);
    EXPECT_EQ(watch->InputResults().size(), static_cast<size_t>(result.totalCount));

    watch->Skip(watch->Duration() / 2);
    auto half = watch->Stat();
    int active = watch->Lifetimes().ActiveCount();
    EXPECT_GT(active, 0);
    watch->Skip(-2);
    EXPECT_EQ(watch->Stat().count.Total(), 0);
    watch->Resume(app.device.Time());
    while (watch->Time() < watch->Duration() / 2) app.device.RunFrame();
    watch->Pause();
    watch->Skip(watch->Duration() / 2);
    EXPECT_EQ(watch->Stat(), half);
    EXPECT_EQ(watch->Lifetimes().ActiveCount(), active);
    watch->Dispose();
}

// The click that leaves it ends the level, its display and in the end the runtime itself.
TEST_F(SampleWatchTest, LeavingItInTheMiddleOfAFrameLeavesNothingBehind) {
    int left = 0;
    for (int i = 0; i < 4; ++i) {
        auto watch = New<LevelWatchRuntime>(game.MakeWatch(game.Levels()[0]));
        watch->screens = Routes::MakeWatchScreens(*watch);
        watch->Prepare();
        watch->Start([&] { std::exchange(watch, nullptr)->Dispose(); });
        app.device.RunFrame();
        EXPECT_FALSE(Display::IsRotationAllowed());
        app.device.TapOn(Assets::XMark.Get());
        app.device.Advance(1);
        app.device.PressKey(Loop::Key::Escape);  // closes the result
        app.device.Advance(1);
        EXPECT_FALSE(watch);
        EXPECT_TRUE(Display::IsRotationAllowed() && !Display::IsKeptAwake());
        if (i == 0) left = Counted::Live();
        app.device.WaitForObjects(left);
    }
}

TEST_F(WatchTest, ScriptsShapeTheLevelBeforeItRunsAndThenOnlyReadIt) {
    AddArchetype({.name = "Note", .preprocess = "Set(2001, 0, Add(Get(2001, 0), 1))", .despawnTime = "1",
        .updateSequential = "Execute(Set(2000, 0, Get(2001, 0)), Set(2001, 0, 99))"});
    level.AddEntity("Note");
    level.AddEntity("#BPM_CHANGE", {{"#BEAT", 0.0f}, {"#BPM", 120.0f}});
    level.AddEntity("Note");
    Prepare();
    Start();
    EXPECT_EQ(Value(Block::Memory, 0), 2);
    EXPECT_EQ(Value(Block::Data, 0), 2);
    const auto& entities = watch->Context().entities;
    ASSERT_EQ(entities.size(), 2u);
    EXPECT_EQ(std::pair(entities[0].index, entities[1].index), std::pair(0, 2));
}

TEST_F(WatchTest, WhatHasNoTimeIsJudgedBeforeAllOthers) {
    AddArchetype({.name = "Note", .imports = {"time"}, .preprocess = "Set(4004, 0, Get(4001, 0))"});
    for (float time : {5.0f, std::numeric_limits<float>::quiet_NaN(), 3.0f}) level.AddEntity("Note", {{"time", time}});
    level.bgmDuration = 4;  // the level outlasts its music
    Prepare();
    Start();
    watch->Pause();
    for (auto [time, count] : {std::pair{0.0f, 1}, {3.0f, 2}, {5.0f, 3}, {4.0f, 2}}) {
        watch->Skip(time);
        EXPECT_EQ(watch->Stat().count.Total(), count) << time;
    }
}

TEST_F(WatchTest, EntitiesLiveForTheirSpansWhereverOneJumps) {
    Settings::Developer::DebugMode.Set(true);  // scripts may log
    updateSpawn = level.script.Add("Get(1001, 0)");
    AddArchetype({.name = "Span", .imports = {"from", "to"}, .spawnTime = "Get(4001, 0)", .despawnTime = "Get(4001, 1)",
        .initialize = "DebugLog(Get(4003, 0))", .terminate = "DebugLog(Get(4003, 0))"});
    AddArchetype({.name = "Endless", .spawnTime = "0"});
    for (auto [from, to] : {std::pair{1.0f, 2.0f}, {2.0f, 5.0f}, {3.0f, 3.0f}}) level.AddEntity("Span", {{"from", from}, {"to", to}});
    level.AddEntity("Endless");
    level.AddEntity("Span", {{"from", -1.0f}, {"to", 100.0f}});
    Prepare();
    Start();
    watch->Pause();
    auto activeAt = [&](float time) {
        watch->Skip(time);
        std::vector<int> active;
        for (int i = 0; i < watch->Lifetimes().ActiveCount(); ++i) active.push_back(watch->Lifetimes().GetActive(i));
        std::ranges::sort(active);
        return active;
    };
    EXPECT_THAT(activeAt(1.5f), ElementsAre(0, 4));
    EXPECT_THAT(activeAt(2), ElementsAre(1, 4));
    EXPECT_THAT(activeAt(5), ElementsAre(4));
    activeAt(4);
    app.device.RunFrame();
    size_t known = watch->Debug().Logs().size();
    activeAt(1.5f);
    app.device.RunFrame();
    ASSERT_EQ(watch->Debug().Logs().size(), known + 2);
    EXPECT_EQ(watch->Debug().Logs()[1].text, "1:Span.Terminate");
    EXPECT_EQ(watch->Debug().Logs()[0].text, "0:Span.Initialize");
    EXPECT_THAT(watch->Debug().CreatePerformanceData()[0]->names.Items(), ElementsAre("Preparation.EarlyPreparation",
        "Preparation.Preprocess", "Preparation.LatePreparation", "Preparation.Spawn", "Stat", "Lifetime", "Background", "Audio",
        "ReplayTouches", "UI"));
}

TEST_F(WatchTest, WhatScriptsMakeBeforehandLivesLikeAllOthers) {
    auto note = [](const char* number) { return Format("Set(2000, IncrementPost(2000, 9), {0})", number).ToStd(); };
    AddArchetype({.name = "Maker", .preprocess = "Execute(Set(2000, 9, 9), Spawn(1, 7, 1), Spawn(1, 8, 1), Spawn(1, 9, -1))",
        .despawnTime = "1", .initialize = "Spawn(1, 5, 1)", .updateSequential = note("1").c_str()});
    AddArchetype({.name = "Made", .despawnTime = "Get(4000, 1)", .updateSequential = note("Get(4000, 0)").c_str()});
    level.AddEntity("Maker");
    Prepare();
    Start();
    const auto& memory = watch->Context().script[Block::Memory];
    EXPECT_THAT(std::vector(memory.begin() + 9, memory.begin() + 14), ElementsAre(12, 8, 7, 1, 0)) << "the last made comes first";
    EXPECT_EQ(watch->Context().spawned[0].memory.size(), 64u);
}

TEST_F(WatchTest, TimeBeginsBeforeTheLevelAndAnewAtItsEnd) {
    AddArchetype({.name = "Note"});
    for (int i = 0; i < 3; ++i) level.AddEntity("Note");
    Prepare({Record({1, 1.5f, 2}, 10)});
    Loop::Push({app.device.Time(), Loop::FocusEvent{false}});
    app.device.RunFrame();
    double start = app.device.Time();
    Start();  // starts although the window has no focus
    auto timeAfter = [&](double seconds) {
        app.device.Advance(start + seconds - app.device.Time());
        return watch->Time();
    };
    EXPECT_NEAR(watch->Time(), -2, 0.02);
    EXPECT_EQ(timeAfter(7), 5);
    EXPECT_EQ(timeAfter(12), -2);
    EXPECT_EQ(timeAfter(13), -1);
    app.device.Stall(60);
    EXPECT_TRUE(watch->IsPaused()) << "nobody has seen that minute";
    EXPECT_EQ(watch->Time(), -1);

    watch->Skip(1.25f);
    EXPECT_THAT(watch->Context().script[Block::Update], ElementsAre(1.25f, 0, 1.25f, 1)) << "so scripts know of the jump";
    EXPECT_EQ(watch->Stats().GetProgress(3), 0.25f);
    EXPECT_EQ(watch->Stats().FindTime(3, 0.25f), 1.25f);
    EXPECT_EQ(watch->Stats().FindTime(3, 1), 2);
    EXPECT_EQ(watch->Stats().FindTime(std::numeric_limits<int>::max(), 1), 2) << "a stranger's replay may say anything";
    watch->Skip(10);
    EXPECT_EQ(watch->Time(), 9.999f);
    watch->Skip(2);
    watch->Resume(app.device.Time());
    app.device.RunFrame();
    EXPECT_THAT(watch->Context().script[Block::Update], ElementsAre(2 + 1 / 64.0f, 1 / 64.0f, 2 + 1 / 64.0f, 0));
}

struct WideWatchTest : WatchTest {
    WideWatchTest() : WatchTest(1920, 1080) {}
};
TEST_F(WideWatchTest, AReplayKeepsTheShapeAndTheOptionsOfItsPlay) {
    level.options = {Core::EngineConfiguration::SliderOption({.name = "#SPEED", .standard = true, .def = 1}, {.step = 0.5f})};
    level.AddEntity("#BPM_CHANGE", {{"#BEAT", 0.0f}, {"#BPM", 120.0f}});
    auto replay = Record({}, 10);
    replay.playArea = Core::ReplayData::ReplayPlayArea{2000, 1000};
    replay.entities = std::vector<Nullable<Core::ReplayData::Entity>>(1);
    Prepare({replay, Core::ReplayConfiguration{std::vector{1.5f}}});
    EXPECT_EQ(watch->PlayArea(), (Rect{0, 60, 1920, 960}));
    EXPECT_EQ(Runtimes::BPMUtils::GetTime(watch->Context().script.bpmChanges, 6), 2);
    EXPECT_THAT(watch->Context().options.changes, ElementsAre(String("Level Speed 1.5")));

    const Array<String> sides{"Left", "Right"};
    level.options = {Core::EngineConfiguration::SelectOption({.name = "Side", .standard = true}, {.values = sides})};
    EXPECT_THROW(Prepare({replay, Core::ReplayConfiguration{std::vector{2.0f}}}), Error) << "no longer played like this";
}

TEST_F(WatchTest, ScriptsReadWhatTheReplayHasKept) {
    using Replay = Core::ReplayData;
    using Value = Replay::Entity::EntityData;
    AddArchetype({.name = "Note", .imports = {"own", "#JUDGMENT", "#ACCURACY", "kept"}});
    level.AddEntity("Note", {{"own", 5.0f}, {"#JUDGMENT", 9.0f}, {"kept", 6.0f}});
    level.AddEntity("Unknown");
    level.AddEntity("Note", {{"own", 7.0f}});
    level.options = {Core::EngineConfiguration::SliderOption({.name = "Standard", .standard = true, .def = 1}),
        Core::EngineConfiguration::SliderOption({.name = "Free", .def = 2})};

    auto replay = Record({}, 10);
    Replay::Entity nothing{std::vector<Nullable<Value>>()};
    replay.entities = {Replay::Entity{std::vector<Nullable<Value>>{Value{"#JUDGMENT", 8}, Value{"own", 50}}}, nothing, nothing};
    replay.inputs =
        Replay::ReplayInputs{std::vector{2, 0}, std::vector{1.0f, 1.0f}, std::vector{2.0f, 3.0f}, std::vector{0.1f, 0.2f}};
    Replay::ReplayStream early{1, std::vector{4.0f}, std::vector{4.0f}};
    Replay::ReplayStream late{1, std::vector{0.5f, 0.5f, 1.0f}, std::vector{2.0f, -1.0f, 0.0f}};
    replay.streams = {early, late};
    replay.inputOffset = 0.25f;
    auto prepare = [&](const Recording& recording) {
        if (auto before = std::exchange(watch, nullptr)) before->Dispose();
        Prepare(recording);
        return &watch->Context().script;
    };
    auto dataOf = [&](int entity) {
        auto data = watch->Context().script.OfEntity(Block::EntityData, entity);
        return std::vector(data.begin(), data.begin() + 4);
    };
    const auto* script = prepare({replay, Core::ReplayConfiguration{std::vector{3.0f, 4.0f}}});
    EXPECT_THAT(dataOf(0), ElementsAre(50, 8, 0, 6));
    EXPECT_THAT(dataOf(1), ElementsAre(7, 3, 0.2f, 0)) << "by the latest of its inputs";
    EXPECT_THAT(script->streams.at(1), ElementsAre(std::pair(0.5f, 2.0f), std::pair(1.0f, 1.0f), std::pair(2.0f, 1.0f)));
    EXPECT_THAT((*script)[Block::Option], ElementsAre(3, 4));
    EXPECT_EQ(std::pair((*script)[Block::Environment][3], (*script)[Block::Environment][4]), std::pair(0.25f, 1.0f));

    Settings::Gameplay::OverwriteReplayOptions.Set(true);
    script = prepare({replay, Core::ReplayConfiguration{std::vector{3.0f, 4.0f}}});
    EXPECT_THAT((*script)[Block::Option], ElementsAre(3, 2)) << "the player's own, where that is fair";
    script = prepare({});
    EXPECT_THAT(dataOf(0), ElementsAre(5, 9, 0, 6));
    EXPECT_THAT((*script)[Block::Option], ElementsAre(1, 2));
    EXPECT_EQ((*script)[Block::Environment][4], 0);
}

TEST_F(WatchTest, ALevelIsHeardAsItsPlayerHasSetItPlayedOrWatched) {
    TestFolder folder;
    Files::Write(folder / "clip", KnownSamples(100));
    Files::Write(folder / "music.wav", Wav(KnownSamples(48000 * 8)));
    level.AddClip(folder / "clip");
    level.bgmPath = folder / "music.wav";
    level.options = {Core::EngineConfiguration::SliderOption({.name = "#SPEED", .def = 1})};
    constexpr const char* planned = "PlayScheduled(0, 3, 0)";
    AddArchetype({.name = "Sound", .preprocess = planned});
    level.AddArchetype({.name = "Sound", .preprocess = planned});
    level.AddEntity("Sound");
    level.source = "http://x";
    Configurations::Engine::Option({}, level.Item(), "#SPEED", 1.0f).Set(1.5f);
    Configurations::Level::AudioOffset(level.Item()).Set(150);
    Configurations::Server::AudioOffset("http://x", {}).Set(100);
    Settings::Offsets::DeviceAudioOffset.Set(125);  // everything is heard earlier by this

    auto expectSounds = [&](const Runtimes::Runtime& run, double volume) {
        auto heardAt = [&](double time) {
            double from = run.StartTime() + time - 0.125;
            return app.device.Heard(from, from + 0.01)[0] * 32768;
        };
        app.device.Advance(run.StartTime() + 4 - app.device.Time());
        double music = Known(48000 * 7 / 4).left * volume;  // at second 1 * 1.5 + 0.25
        EXPECT_NEAR(heardAt(1), music, 2);
        EXPECT_NEAR(heardAt(3), Known(48000 * 19 / 4).left * volume + Known(0).left, 2) << "the sound and the music";
    };
    for (float volume : {1.0f, 0.5f}) {
        SCOPED_TRACE(volume);
        Settings::Audio::BgmVolume.Set(volume);
        Prepare();
        Start();
        expectSounds(*watch, volume);
        std::exchange(watch, nullptr)->Dispose();
        auto play = level.Play();
        play->Start(app.device.Time());
        expectSounds(*play, volume);
        play->Dispose();
    }
}

// Life is full, so a gain is lost, unless a loss comes at the same moment. Both moments of a pair lie in one frame.
TEST_F(WatchTest, LifeChangesByMomentsPlayedOrWatched) {
    constexpr const char* changes = "Execute(AddLifeScheduled(50, 0.99), AddLifeScheduled(-100, 1),"
                                    "AddLifeScheduled(200, 2), AddLifeScheduled(-50, 2))";
    AddArchetype({.name = "Life", .preprocess = changes});
    level.AddArchetype({.name = "Life", .preprocess = changes});
    level.AddEntity("Life");
    auto follow = [&](auto run) {
        for (auto [time, life] : {std::pair{1.5, 900}, {2.5, 1000}}) {
            app.device.Advance(run->StartTime() + time - app.device.Time());
            EXPECT_EQ(run->Stat().life.value, life) << time;
        }
        run->Dispose();
    };
    Prepare();
    Start();
    follow(std::exchange(watch, nullptr));
    auto play = level.Play();
    play->Start(app.device.Time());
    follow(play);
}

TEST_F(WatchTest, RecordedFingersAreSeenByThoseWhoWantTo) {
    auto replay = Record({}, 10);
    replay.playArea = Core::ReplayData::ReplayPlayArea{2000, 1000};
    // One finger moves up to the right for a second. The other comes later.
    std::vector<int> lengths{2, 2}, t{1000, 1000, 3000, 1000}, x{0, 500, 0, 0}, y{0, 250, 0, 0};
    replay.touches = Core::ReplayData::ReplayTouches{lengths, t, x, y};
    for (bool isWanted : {false, true}) {
        Settings::Gameplay::ShowReplayTouches.Set(isWanted);
        Prepare({replay});
        Start();
        watch->Pause();
        auto seenAt = [&](float time) -> std::optional<Vector2> {
            watch->Skip(time);
            app.device.RunFrame();
            std::optional<Vector2> place;
            ErrorOf([&] { place = app.device.Find(Assets::TouchRingForeground.Get()).Place().Bounds().Center(); });
            return place;
        };
        EXPECT_FALSE(seenAt(0.99f));
        auto place = seenAt(1);
        ASSERT_EQ(place.has_value(), isWanted);
        if (isWanted) {
            EXPECT_NEAR(place->x, 711 + 1422 / 4.0, 0.1) << "where it goes to, in the shape of the recorded screen";
            EXPECT_NEAR(place->y, 400 + 711 / 4.0, 0.1);
        }
        EXPECT_FALSE(seenAt(2));
        EXPECT_EQ(seenAt(3.5f).has_value(), isWanted);
        watch->isPauseShown = true;
        EXPECT_FALSE(seenAt(3.5f));
        std::exchange(watch, nullptr)->Dispose();
    }
}

TEST_F(WatchTest, OfVeryManyFingersSomeAreSeen) {
    Settings::Gameplay::ShowReplayTouches.Set(true);
    std::array<int, 2> objects{};
    for (int i = 0; int fingers : {100, 1000}) {
        auto replay = Record({}, 10);
        std::vector<int> lengths(fingers, 2), t, x(fingers * 2, 1);
        for (int finger = 0; finger < fingers; ++finger) t.insert(t.end(), {0, 9000});
        replay.touches = Core::ReplayData::ReplayTouches{lengths, t, x, x};
        Prepare({replay});
        Start();
        app.device.Advance(4);
        objects[i++] = Scene::Object::Live();
        std::exchange(watch, nullptr)->Dispose();
        app.device.RunFrame();
    }
    EXPECT_EQ(objects[0], objects[1]);
}

TEST_F(WatchTest, ADamagedReplayIsWatchedAsFarAsItGoes) {
    Settings::Gameplay::ShowReplayTouches.Set(true);
    level.options = {Core::EngineConfiguration::SliderOption({.name = "#SPEED", .def = 1})};
    level.bgmPath = "/nowhere";
    AddArchetype({.name = "Note"});
    level.AddEntity("Note");
    auto replay = Record({1}, 10);
    replay.result = Core::GameplayResult{.perfect = 1'000'000'000, .totalCount = 1'000'000'000};
    std::vector<int> t{0, std::numeric_limits<int>::max(), 5}, x{1, 2, 3}, y{1, 2};
    replay.touches = Core::ReplayData::ReplayTouches{std::vector{0, 2, -1, 7}, t, x, y};
    for (float width : {1000.0f, 0.0f}) {
        replay.playArea = Core::ReplayData::ReplayPlayArea{width, 1000};
        Prepare({replay, Core::ReplayConfiguration{std::vector{0.0f}}});
        EXPECT_EQ(watch->PlayArea().height, 800);
        EXPECT_EQ(watch->InputResults().size(), 1u);
        Start();
        app.device.Advance(5);
        EXPECT_TRUE(watch->IsPlaying());
        std::exchange(watch, nullptr)->Dispose();
    }
}

TEST_F(WatchTest, WhatCannotBeWatchedIsRefusedAndLeavesNothingBehind) {
    AddArchetype({.name = "Note"});
    level.AddEntity("Note");
    level.AddEntity("Unknown");
    auto refuse = [&](const Recording& recording) {
        std::string error = ErrorOf([&] { Prepare(recording); });
        if (auto made = std::exchange(watch, nullptr)) made->Dispose();
        return error;
    };
    auto judge = [](const std::vector<int>& steps) {
        std::vector<float> values(steps.size());
        auto replay = Record({1}, 10);
        replay.inputs = Core::ReplayData::ReplayInputs{steps, values, values, values};
        return Recording{replay};
    };
    Core::ReplayConfiguration options{std::vector{1.0f, 2.0f}};
    int left = 0;
    for (int i = 0; i < 3; ++i) {
        EXPECT_EQ(refuse(judge({0, 1})), "Invalid replay: entityIndex=1") << "it is none of the engine's";
        for (int entity : {-1, 2}) EXPECT_EQ(refuse(judge({entity})), "Invalid replay: entityIndex=" + std::to_string(entity));
        EXPECT_TRUE(refuse(judge(std::vector<int>(2'000'000))).starts_with("Too many inputs and changes of life in a level: 2000000"));
        EXPECT_EQ(refuse({Record({1}, 10), options}), "Invalid replay: options=2");
        entityDataLength = -1;
        EXPECT_EQ(refuse({}), "Invalid engine: blockLength=-1");
        entityDataLength = std::numeric_limits<int>::max();
        EXPECT_TRUE(refuse({}).starts_with("Too many values in the memory of an engine's scripts: "));
        entityDataLength = 32;
        EXPECT_TRUE(Display::IsRotationAllowed() && !Display::IsKeptAwake());
        app.device.RunFrame();
        if (i == 0) left = Counted::Live();
        app.device.WaitForObjects(left);
    }

    AddArchetype({.name = "Breeder",
        .preprocess = "Execute(Set(10000, 0, 0), While(Less(IncrementPre(10000, 0), 1100000), Spawn(0)))"});
    level.AddEntity("Breeder");
    Runtimes::Allowance::twentieth = std::chrono::seconds(10);  // a busy machine takes longer
    EXPECT_EQ(refuse({}), "Too many entities that scripts have spawned: 1100000, where 1000000 are allowed");
    Runtimes::Allowance::twentieth = std::chrono::seconds(1);

    Core::EngineDataCallback nowhere{-5}, far{1'000'000'000};
    updateSpawn = -5;
    archetypes = {Core::EngineWatchData::Archetype{"Note", true, nowhere, far, nowhere, far, nowhere, far, nowhere,
        std::vector<Shared<Core::EngineDataImport>>{Core::EngineDataImport{"x", -1, 1}, Core::EngineDataImport{"x", 32, 1}}}};
    Prepare();
    Start();
    app.device.Advance(1);
    EXPECT_TRUE(watch->IsPlaying()) << "what leads nowhere is left out";
}
