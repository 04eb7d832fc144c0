#include <gtest/gtest.h>

#include <thread>

#include "AppData/Collections.h"
#include "Clients/Collection/CollectionClient.h"
#include "Clients/CustomServerClient.h"
#include "Clients/ItemResources.h"
#include "Json/Json.h"
#include "Results/CreateReplay.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Routes;

TEST(ReplaysTest, APlayIsKeptWholeUnderTheTextsOfTheUsersTemplates) {
    StartedApp app{800, 1422};
    Device& device = app.device;
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine"});
    Settings::Gameplay::ReplayTitleTemplate.Set("{Title} {Grade} {Miss}");
    Settings::Gameplay::ReplaySubtitleTemplate.Set("{Combo%}{Unknown}");
    Settings::Gameplay::ReplayDescriptionTemplate.Set(std::string(2000, '-'));
    SampleGame game;
    Tests::SamplePlay sample(device, game, 0);
    sample.Play();
    auto play = sample.play;

    Handle<Routing::Router> router = New<Routing::MainRouter>()->Activate();
    Routing::StepResult<ReplayInfo> info;
    Routing::StepResult<Shared<Core::ReplayItem>> replay;
    bool isDone = false;
    Routing::StepChain(router)
        .Step([=] { return CreateReplayInfo(play); }, info)
        .Step([=] { return CreateReplay(info.Value(), play, "mine"); }, replay)
        .Complete([&] { isDone = true; });
    device.WaitFor("Next");
    device.Advance(1);
    device.TapOn("Next");
    device.WaitUntil([&] { return isDone; });
    ASSERT_TRUE(replay.Value());

    auto mine = New<Clients::CollectionClient>("mine");
    auto kept = mine->GetDetails({Core::ItemType::Replay, replay.Value()->name, ""}, {});
    device.WaitUntil([&] { return kept.IsDone(); });
    auto item = kept.Result()->item.As<Core::ReplayItem>();
    EXPECT_EQ(item->title, Join(game.Levels()[0]->title, " AP 0"));
    EXPECT_EQ(item->subtitle, "100 %{Unknown}");
    EXPECT_EQ(kept.Result()->description, std::string(1024, '-'));
    EXPECT_EQ(item->level->name, game.Levels()[0]->name);
    auto data = mine->Get(Clients::Resources::ReplayData, item, {});
    auto engine = mine->Get(Clients::Resources::EnginePlayData, item->level->engine, {});
    device.WaitUntil([&] { return data.IsDone() && engine.IsDone(); });
    auto played = play->CreateReplayData();
    EXPECT_TRUE(Json::SerializeToString(data.Result()->inputs) == Json::SerializeToString(played.inputs));
    EXPECT_TRUE(Json::SerializeToString(data.Result()->touches) == Json::SerializeToString(played.touches));
    EXPECT_FALSE(engine.Result()->nodes.IsNull()) << "all that the replay needs is there without the level's server";

    // Files that the level's source has lost are reported after a single question. The replay is saved without them.
    auto level = *game.Levels()[0];
    level.cover = level.preview = Core::Vrl{.url = "/lost"};
    auto other = New<Runtimes::Level::Play::LevelPlayRuntime>(game.MakeSetup(level));
    other->Prepare();
    Routing::StepChain(router).Step([=] { return CreateReplay({"Second", "", ""}, other, "mine"); }, replay).Complete([] {});
    device.WaitAndTap("Cancel");
    device.WaitFor("Replay Created, Missing Files: 2");
    EXPECT_EQ(mine->store.GetData().replays.Size(), 2);
    other->Dispose();

    // A server that does not answer is waited for again only if the user wants that.
    Testing::LocalServer server;
    server.Serve("/late", {.close = true});
    auto slowEngine = *level.engine;
    slowEngine.tutorialData = Core::Vrl{.url = "/late"};
    level.engine = slowEngine;
    level.cover = game.Levels()[0]->cover;
    auto setup = game.MakeSetup(level);
    setup.client = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    other = New<Runtimes::Level::Play::LevelPlayRuntime>(std::move(setup));
    other->Prepare();
    Routing::StepChain(router).Step([=] { return CreateReplay({"Third", "", ""}, other, "mine"); }, replay).Complete([] {});
    for (const char* answer : {"Retry", "Cancel"}) {
        server.Hold("/late");
        device.WaitUntil([&] { return server.Held() == 1; });
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        server.Release("/late");
        device.WaitAndTap(answer);
    }
    device.WaitUntil([&] { return mine->store.GetData().replays.Size() == 3; });
    EXPECT_EQ(server.TakeLines(), (std::vector<std::string>{"GET /late", "GET /late"})) << "and not for the preview";
    other->Dispose();
}
