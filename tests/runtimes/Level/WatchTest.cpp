#include <gmock/gmock.h>

#include "Level/Watch/LevelWatchRuntime.h"
#include "Level/Watch/Systems/EntitySystems.h"
#include "Level/Watch/Systems/StatSystem.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes::Level::Watch;

namespace {

class SampleWatchTest : public testing::Test {
protected:
    StartedApp app;
    SampleGame game;

    Handle<LevelWatchRuntime> Watch(const Recording& recording) {
        auto play = game.MakeSetup(game.Levels()[0]);
        auto watch = New<LevelWatchRuntime>(LevelWatchSetup{.level = play.level,
            .engine = game.Read<Core::EngineWatchData>(play.level->engine->watchData), .resources = std::move(play.resources),
            .recording = recording});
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
