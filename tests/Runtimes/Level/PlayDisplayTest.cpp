// The sample game with all that lies over it, as somebody plays it.
#include <gmock/gmock.h>

#include "Assets.h"
#include "Runtimes/Level/Play/PlayDisplay.h"
#include "Settings/Settings.h"
#include "support/SamplePlay.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes::Level::Play;

namespace {

struct PlayDisplayTest : testing::Test {
    StartedApp app;
    SampleGame game;
    Tests::SamplePlay sample{app.device, game, 0};
    LevelPlayRuntime& play = *sample.play;
    std::vector<int> exits;

    void Begin() {
        play.Stop();
        play.screens = New<PlayDisplay>(play);
        auto start = play.Start([this](int direction, Core::GameplayResult) { exits.push_back(direction); });
        app.device.WaitUntil([&] { return start.IsDone(); });
    }
    void Pause() {
        app.device.TapOn(Assets::Menu.Get());
        app.device.Advance(0.5);
    }
};

}  // namespace

TEST_F(PlayDisplayTest, APlayIsPausedGoesOnAndIsLeft) {
    Begin();
    sample.Play(10);
    EXPECT_GT(play.Stat().combo.value, 3);

    Pause();
    EXPECT_TRUE(play.IsPaused());
    float time = play.Time();
    app.device.PressKey(Loop::Key::Escape);  // without a choice it goes on, after the count
    app.device.Advance(0.6);
    EXPECT_TRUE(play.IsPaused());
    app.device.Advance(Settings::Gameplay::UnpauseDelay.Value());
    EXPECT_FALSE(play.IsPaused());
    EXPECT_GT(play.Time(), time);

    Pause();
    app.device.TapOn("Restart");
    app.device.Advance(2);
    EXPECT_TRUE(play.IsPlaying());
    EXPECT_LT(play.Time(), 0);
    app.device.Advance(3);
    Pause();
    app.device.TapOn("Exit");
    app.device.Advance(1);
    EXPECT_FALSE(play.IsPlaying());
    EXPECT_THAT(exits, testing::ElementsAre(0));
}
