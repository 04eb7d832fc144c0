// The screens that follow a play.
#include <gmock/gmock.h>

#include "AppData/Collections.h"
#include "AppData/CustomServers.h"
#include "Results/Results.h"
#include "Routing/Layout.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Storage/CollectionDataStore.h"
#include "loop/Display.h"
#include "runtimes/Level/PlayFixture.h"
#include "support/FullDisk.h"
#include "support/SampleGame.h"

using namespace Vantrel;
using namespace Vantrel::Tests;

struct ResultsTest : PlayTest {
    Device& device = app.device;
    ResultsTest() : PlayTest(800, 1422) {
        Settings::SettingsSystem::RemoveTip("LevelPlayResult");
    }
};

TEST_F(ResultsTest, AReplayIsHandedInToTheServerOfItsLevel) {
    auto& server = app.hosts.server;
    SampleGame game;
    Core::LevelItem fromServer = *game.Levels()[0];
    fromServer.source = server.Address();
    play = SmallLevel::Play(game.MakeSetup(Shared<Core::LevelItem>(fromServer)));
    AppData::CustomServers::Add(AppData::CustomServer{.address = server.Address(), .name = "Lanterns"});
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::ReplayCollection.Set("mine");
    Settings::Gameplay::AutoDeleteSubmittedReplay.Set(true);
    auto countKept = [] { return Storage::CollectionDataStore("mine").GetData().replays.Size(); };
    auto takeLines = [&] {
        std::vector<std::string> lines;
        for (auto& line : server.TakeLines()) {
            if (line.contains("/result/")) lines.push_back(line.substr(0, line.find('?')));
        }
        return lines;
    };
    auto handIn = [&] {
        device.WaitAndTap("Create");
        device.PressKey(Loop::Key::Escape);  // ignored, since the next screen is still coming
        device.WaitAndTap("Next");
        device.WaitFor("Confirm");
        EXPECT_TRUE(std::ranges::any_of(device.Texts(), [](auto& text) { return text.View().contains("server \"Lanterns\""); }));
        device.WaitAndTap("Confirm");
    };
    New<Routing::MainRouter>()->Activate()->Push([this] { return Routes::PlayResult(play); });
    device.Advance(1);
    takeLines();

    server.ServeNext("/vantrel/levels/result/upload", {500, R"({"message":"Full"})"});
    handIn();
    device.WaitFor("Retry");
    device.WaitAndTap("Cancel");
    for (int i = 0; i < 100; ++i) {
        device.RunFrame();
        ASSERT_THAT(device.Texts(), testing::Not(testing::Contains("Level Result Submitted")));
    }
    EXPECT_EQ(countKept(), 1);
    auto wanted = testing::ElementsAre("GET /vantrel/levels/result/info", "POST /vantrel/levels/result/submit",
        "POST /vantrel/levels/result/upload");
    EXPECT_THAT(takeLines(), wanted);

    handIn();
    device.WaitFor("Level Result Submitted");
    device.WaitUntil([&] { return countKept() == 1; });
    EXPECT_THAT(takeLines(), wanted);

    Settings::Gameplay::AutoDeleteSubmittedReplay.Set(false);
    device.WaitUntil([&] { return !device.Shows("Level Result Submitted"); });
    handIn();
    device.WaitFor("Level Result Submitted");
    device.Advance(1);
    EXPECT_EQ(countKept(), 2);

    device.WaitUntil([&] { return !device.Shows("Level Result Submitted"); });
    server.Serve("/vantrel/levels/result/info", {200, "{}"});  // the server accepts no results any more
    server.ServeNext("/vantrel/levels/result/info", {500, R"({"message":"Busy"})"});
    handIn();
    device.WaitFor("This server does not support submitting level result.");
}

TEST_F(ResultsTest, AReplayThatAFullDiskHasRefusedIsThereOnceAfterTheNextTry) {
    SampleGame game;
    play = SmallLevel::Play(game.MakeSetup(game.Levels()[0]));
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::ReplayCollection.Set("mine");
    Storage::CollectionDataStore mine("mine");
    mine.Save(game.Levels()[0], std::string(4 << 20, '-'));  // now only the collection's file exceeds the limit below
    New<Routing::MainRouter>()->Activate()->Push([this] { return Routes::PlayResult(play); });
    device.WaitAndTap("Create");
    {
        FullDisk disk(3 << 20);
        device.WaitAndTap("Next");
        device.WaitAndTap("Cancel");
    }
    device.WaitAndTap("Next");
    device.WaitAndTap("Restart");
    EXPECT_EQ(mine.GetData().replays.Size(), 1);
}

TEST_F(ResultsTest, OnlyAPlayWithoutABreakGivesAReplay) {
    SampleGame game;
    play = SmallLevel::Play(game.MakeSetup(game.Levels()[0]));
    struct Case {
        const char* what;
        std::function<void()> use;
        bool givesReplay;
    };
    for (auto& [what, use, givesReplay] : std::initializer_list<Case>{{"left in a pause", [] {}, true},
             {"gone on", [this] { play->Resume(device.Time()); }, false}, {"sought", [this] { play->Skip(1); }, false},
             {"gone back to a mark", [this] { play->Replay(); }, false}}) {
        play->Start(device.Time());
        device.RunFrame();
        play->Pause();
        use();
        play->Runtime::Stop();
        auto router = New<Routing::MainRouter>()->Activate()->Push([this] { return Routes::PlayResult(play); });
        device.WaitFor("Restart");
        device.Advance(1);
        EXPECT_EQ(device.Shows("Create"), givesReplay) << what;
        router->RemoveAll();
        device.Advance(1);
    }
}

TEST_F(ResultsTest, AnEarlyEndIsExplainedAtLengthOnce) {
    Settings::Gameplay::AutoExit.Set(Core::AutoExit::AllPerfect);
    level.AddArchetype(Note);
    AddNote(0.1f, 0);
    AddNote(100);
    SampleGame game;
    auto known = game.MakeSetup(game.Levels()[0]);
    auto setup = level.Setup();
    setup.level = known.level;
    setup.client = known.client;
    play = SmallLevel::Play(std::move(setup));
    play->screens = Routes::MakePlayScreens(*play);
    Spawn(play->Start([](int, Core::GameplayResult) {}));
    device.WaitFor("Tip");
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Contains(testing::Truly([](auto& text) { return text.View().contains("Auto Exit"); })));
    device.WaitAndTap("Ok");
    device.WaitAndTap("Restart");
    device.WaitFor("Auto Exit");
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Not(testing::Contains("Ok")));
}

TEST_F(ResultsTest, TheTableFollowsTheWindowAndStandsBesideTheCover) {
    SampleGame game;
    play = SmallLevel::Play(game.MakeSetup(game.Levels()[0]));
    auto router = New<Routing::MainRouter>()->Activate()->Push([this] { return Routes::PlayResult(play); });
    device.Advance(4);
    auto measure = [&] {
        std::vector<float> places;
        for (auto* text : {"Grade", "Miss", "Restart"}) {
            Rect box = device.Find(text).Place().Bounds();
            places.insert(places.end(), {box.x, box.y, box.width});
        }
        return places;
    };
    for (Vector2 window : {Vector2{1422, 800}, {960, 1080}, {1080, 1080}}) {
        SCOPED_TRACE(window.x);
        Display::SetSize(window.x, window.y);
        device.Advance(1);
        auto places = measure();
        float cover = device.Find("Road").Place().Bounds().Max().x;
        EXPECT_GT(places[0], cover);
        router->Routes().Get()[0].route.Value()->layout->Refresh();
        device.Advance(4);
        EXPECT_EQ(measure(), places) << "as if it had been opened in this window";
    }
}
