// Saved replays, watched as players do.
#include <gmock/gmock.h>

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/ItemResources.h"
#include "Details/Details.h"
#include "Launchers/Launchers.h"
#include "Level/Watch/LevelWatchRuntime.h"
#include "Results/CreateReplay.h"
#include "Results/Results.h"
#include "Routing/MainRouter.h"
#include "Settings/Configurations.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

namespace {

struct WatchingTest : testing::Test {
    StartedApp app{800, 1422};
    Device& device = app.device;
    SampleGame game;
    Handle<Routing::Router> router;
    Handle<Clients::CollectionClient> mine;

    template <class T> T Wait(Task<T> task) {
        device.WaitUntil([&] { return task.IsDone(); });
        return task.Result();
    }
    Shared<Core::ReplayItem> Keep(const FinishedPlay& play) {
        AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
        mine = New<Clients::CollectionClient>("mine");
        Routing::StepResult<Shared<Core::ReplayItem>> replay;
        bool isDone = false;
        router = New<Routing::MainRouter>()->Activate();
        Routing::StepChain(router).Step([=] { return CreateReplay({"Mine", "", ""}, play, "mine"); }, replay).Complete([&] { isDone = true; });
        device.WaitUntil([&] { return isDone; });
        device.Advance(1);
        return Wait(mine->GetDetails({Core::ItemType::Replay, replay.Value()->name, ""}, {}))->item.As<Core::ReplayItem>();
    }
    // Stops watching, which shows the level's result.
    void StopWatching() {
        device.TapOn(Assets::Watch.Get());
        device.RunFrame();
        device.TapOn(Assets::XMark.Get());
        device.Advance(1);
    }
};

}  // namespace

TEST_F(WatchingTest, AKeptReplayEndsAsThePlayDid) {
    Shared<Core::ReplayItem> replay;
    Core::GameplayResult result;
    Runtimes::Stats::Stat stat;
    constexpr int NoteEffects = 5;
    auto option = game.Read<Core::EngineConfiguration>(game.Levels()[0]->engine->configuration)->options[NoteEffects];
    auto hasNoteEffects = Configurations::Engine::Option(option->scope, *game.Levels()[0], option->name, true);
    hasNoteEffects.Set(false);
    {
        Tests::SamplePlay sample(device, game, 0);
        sample.Play(1000, 0.03);
        device.Advance(1);
        result = sample.play->GetResult();
        stat = sample.play->Stat();
        replay = Keep(sample.play);
    }
    ASSERT_GT(result.great + result.perfect, 50);
    hasNoteEffects.Set(true);

    // Watches the replay's documents directly.
    using namespace Runtimes::Level::Watch;
    auto watch = New<LevelWatchRuntime>(game.MakeWatch(game.Levels()[0], {Wait(mine->Get(Clients::Resources::ReplayData, replay, {})),
        Wait(mine->Get(Clients::Resources::ReplayConfiguration, replay, {}))}));
    watch->Prepare();
    watch->Start([] {});
    while (watch->Time() < watch->Duration() - 0.03f) device.RunFrame();
    EXPECT_EQ(watch->Stat().count, stat.count);
    EXPECT_EQ(watch->Stat().arcadeScore.value, stat.arcadeScore.value);
    EXPECT_EQ(watch->Stat().accuracyScore.value, stat.accuracyScore.value);
    EXPECT_EQ(watch->Stat().combo.maxValue, stat.combo.maxValue);
    watch->Dispose();

    // Watches it from its screen.
    OpenItem(router, mine, Shared<Core::IItem>(replay));
    device.WaitFor("Watch");
    device.Advance(1);
    device.TapOn("Watch");
    device.WaitUntil([&] { return !router->IsActive() && !router->IsInTransition(); });
    auto& watched = dynamic_cast<LevelWatchRuntime&>(*Runtimes::Runtime::Playing());
    auto options = watched.Context().script[Runtimes::Script::Block::Option];
    EXPECT_EQ(options[NoteEffects], 0) << "an option has its value of the play";
    device.Advance(80);  // to the end, and into the next round
    StopWatching();
    EXPECT_THAT(device.Texts(), testing::IsSupersetOf({ToText(result.arcadeScore), ToText(result.accuracyScore), ToText(result.perfect)}));
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_TRUE(router->IsActive());
    EXPECT_THAT(device.Texts(), testing::Contains(String("Watch")));
}

TEST_F(WatchingTest, WhoHasPlayedWatchesItAndComesBackToTheResult) {
    Tests::SamplePlay sample(device, game, 0);
    sample.Play(1000, 0.07);
    device.Advance(1);
    String great = ToText(sample.play->GetScore().great);
    router = New<Routing::MainRouter>()->Activate()->Push([&] { return PlayResult(sample.play); });
    device.WaitFor("Watch");
    device.Advance(8);  // its grade is celebrated
    device.TapOn("Watch");
    device.WaitUntil([&] { return bool(router->Routes().Value().Items().back().route.Value().As<LauncherRoute>()); });
    device.PressKey(Loop::Key::Escape);  // while it loads
    device.WaitAndTap("Watch");
    device.WaitUntil([] { return Runtimes::Runtime::Playing() && Runtimes::Runtime::Playing()->Time() > 5; });
    StopWatching();
    EXPECT_THAT(device.Texts(), testing::AllOf(testing::Contains(great), testing::Not(testing::Contains("Create"))));
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::IsSupersetOf({great, String("Create")}));
}
