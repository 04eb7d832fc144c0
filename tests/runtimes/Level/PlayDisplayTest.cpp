// The whole display of a play, as somebody plays it and practises.
#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Level/Play/PlayDisplay.h"
#include "Results/Results.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "UI/Popup/PopupExtensions.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/PlayFixture.h"
#include "support/Errors.h"
#include "support/SamplePlay.h"
#include "support/ShownNumbers.h"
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
        play.screens = Routes::MakePlayScreens(play);
        auto start = play.Start([this](int direction, Core::GameplayResult) { exits.push_back(direction); });
        app.device.WaitUntil([&] { return start.IsDone(); });
    }
    void Pause() {
        app.device.TapOn(Assets::Menu.Get());
        app.device.Advance(0.5);
    }
};

struct PracticeTest : Tests::PlayTest {
    PracticeTest() : PlayTest(320, 200) {}
};

}  // namespace

TEST_F(PlayDisplayTest, APlayIsPausedGoesOnAndIsLeft) {
    Begin();
    sample.Play(10);
    EXPECT_GT(play.Stat().combo.value, 3);

    Pause();
    EXPECT_TRUE(play.IsPaused());
    float time = play.Time();
    app.device.PressKey(Loop::Key::Escape);  // closes the menu: the play resumes after the countdown
    std::string countdown;
    for (double end = app.device.Time() + 0.6 + Settings::Gameplay::UnpauseDelay.Value(); app.device.Time() < end;) {
        app.device.RunFrame();
        for (auto& [digit, place] : Tests::FindNumbers()) {
            if (play.IsPaused() && place.Contains({711, 400}) && !countdown.ends_with(digit)) countdown += digit;
        }
    }
    EXPECT_EQ(countdown, "321");
    EXPECT_FALSE(play.IsPaused());
    EXPECT_GT(play.Time(), time);

    app.device.PressKey(Loop::Key::Escape);  // as the button does
    app.device.Advance(0.5);
    EXPECT_TRUE(play.IsPaused());
    app.device.TapOn("Restart");
    app.device.Advance(2);
    EXPECT_TRUE(play.IsPlaying());
    EXPECT_LT(play.Time(), 0);
    app.device.Advance(3);
    Pause();
    app.device.TapOn("Exit");
    app.device.Advance(1);
    EXPECT_FALSE(play.IsPlaying());
    app.device.PressKey(Loop::Key::Escape);  // closes the result
    app.device.Advance(1);
    EXPECT_THAT(exits, testing::ElementsAre(0));
}

// The level is all red. The pause covers it, but lets it be seen while a place is sought.
TEST_F(PracticeTest, AMarkedPlaceIsPractisedAgain) {
    Settings::Gameplay::UnpauseDelay.Set(1);
    level.AddSprite({1, 0, 0});
    level.AddArchetype({.name = "Red", .updateSequential = "Draw(0, -2, -1, -2, 1, 2, 1, 2, -1, 1, 1)"});
    level.AddEntity("Red");
    level.AddArchetype(Tests::Note);
    AddNote(2);
    play = level.Play();
    play->screens = New<PlayDisplay>(*play, nullptr);
    play->Start(app.device.Time());
    Device& device = app.device;
    auto brightness = [&] { return device.ColorAt({5, 5}).r; };
    auto pause = [&] {
        device.PressKey(Loop::Key::Escape);
        device.Advance(0.6);
        EXPECT_LT(brightness(), 0.3f);
    };
    auto expectToGoOnAt = [&](float time) {
        device.Advance(0.8);
        EXPECT_EQ(play->Time(), time) << "the player gets ready";
        device.Advance(1);
        EXPECT_GT(play->Time(), time);
        EXPECT_LT(play->Time(), time + 0.8f);
        EXPECT_EQ(brightness(), 1);
    };
    AdvanceTo(1);
    pause();
    float marked = play->Time();
    device.TapOn(Assets::Snapshot.Get());
    device.Advance(0.5);
    device.TapOn("Mark");
    device.PressKey(Loop::Key::Escape);
    expectToGoOnAt(marked);

    AdvanceTo(3);
    EXPECT_EQ(play->Stat().count.Total(), 1);
    pause();
    device.TapOn(Assets::Swap.Get());
    device.Advance(0.5);
    device.TapOn("+100ms");
    device.Advance(0.3);
    EXPECT_GT(brightness(), 0.7f);
    device.Advance(1);
    EXPECT_LT(brightness(), 0.3f);
    device.TapOn(Assets::Snapshot.Get());
    device.Advance(0.5);
    device.TapOn("Jump");
    expectToGoOnAt(marked);
    EXPECT_EQ(play->Stat().count.Total(), 0);

    pause();
    device.TapOn("Restart");
    device.Advance(1.5);
    EXPECT_LT(play->Time(), 0);
    EXPECT_EQ(brightness(), 1);
}

TEST_F(PlayDisplayTest, ItShowsTheNumbersThatThePlayerHasChosen) {
    using Core::UI::Metric;
    const auto& ui = *play.Setup().resources.engineConfiguration->ui;
    const String& engine = play.Setup().level->engine->name;
    Configurations::Engine::UI::PrimaryMetric(ui.scope, engine, ui.primaryMetric).Set(Metric::Time);
    Configurations::Engine::UI::SecondaryMetric(ui.scope, engine, ui.secondaryMetric).Set(Metric::Life);
    Begin();
    sample.Play(10);
    std::map<float, std::string> numbers;  // by their place from the left
    for (auto& number : Tests::FindNumbers()) numbers[number.place.Center().x] = number.text;
    std::vector<std::string> texts;
    for (auto& [place, text] : numbers) texts.push_back(text);
    EXPECT_THAT(texts, testing::ElementsAre("1000", "0:10", std::to_string(play.Stat().combo.value)));
    auto findIcon = [&](const Handle<Draw::Texture>& icon) { return app.device.Find(icon).Place().Bounds().x; };
    EXPECT_LT(findIcon(Assets::LifeMetric), findIcon(Assets::TimeMetric)) << "each bar is behind its number";
}

TEST_F(PlayDisplayTest, ThePlayAndItsPauseStayBehindAPopupThatIsClosed) {
    Begin();
    app.device.Advance(3);
    for (bool isPaused : {false, true}) {
        if (isPaused) Pause();
        auto popup = UI::Popup::ShowErrorCancel([] { return Dep<String>("Something else"); });
        app.device.Advance(0.5);
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(0.7);
        EXPECT_TRUE(popup.IsDone());
        EXPECT_EQ(play.IsPaused(), isPaused);
    }
}

TEST_F(PlayDisplayTest, HasteLeavesNothingBehind) {
    Begin();
    auto lookAway = [&] {
        for (bool hasFocus : {false, true}) {
            Loop::Push({app.device.Time(), Loop::FocusEvent{hasFocus}});
            app.device.Advance(1);
        }
        EXPECT_EQ(play.Time(), -LevelPlayRuntime::StartDelay);
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(0.7);
    };
    int objects[2];
    for (int& count : objects) {
        Pause();
        app.device.TapOn("Restart");
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(0.7);
        lookAway();  // while the light still rises
        lookAway();  // during the countdown
        EXPECT_TRUE(play.IsPaused());
        app.device.Advance(2);
        EXPECT_FALSE(play.IsPaused());
        count = Scene::Object::Live();
    }
    EXPECT_EQ(objects[0], objects[1]);
    Pause();
    app.device.TapOn("Exit");
    for (int i = 0; i < 2; ++i) {
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(1);
    }
    EXPECT_THAT(exits, testing::ElementsAre(0));
}

TEST_F(PlayDisplayTest, APlayThatCannotStartGivesTheScreenBack) {
    LevelPlaySetup setup = game.MakeSetup(game.Levels()[0]);
    Core::EngineConfiguration configuration = *setup.resources.engineConfiguration;
    Core::EngineConfiguration::ConfigurationUI ui = *configuration.ui;
    ui.primaryMetric = static_cast<Core::UI::Metric>(99);
    configuration.ui = ui;
    setup.resources.engineConfiguration = configuration;
    play.Dispose();
    auto odd = New<LevelPlayRuntime>(std::move(setup));
    odd->screens = Routes::MakePlayScreens(*odd);
    odd->Prepare();
    EXPECT_EQ(ErrorOf([&] { odd->Start(app.device.Time()); }), "Invalid metric: metric=99");
    EXPECT_EQ(ErrorOf([&] { odd->Dispose(); }), "");
    EXPECT_TRUE(Display::IsRotationAllowed() && !Display::IsKeptAwake());
}

TEST_F(PlayDisplayTest, DevelopersLookIntoAPausedPlay) {
    Begin();
    sample.Play(10);
    play.Context().script.isDebug = true;
    auto& entities = play.Context().state.activeEntities;
    entities.back().index = -1;  // as if a script had made it
    entities.back().own = {7.5f, 0};
    Pause();
    app.device.TapOn(Assets::Debug.Get());
    app.device.Advance(1);
    app.device.Tap({1200, app.device.Find("Active Entities").Place().Bounds().Center().y});
    app.device.Advance(1);
    app.device.Tap({1200, app.device.Find("Spawned:Tap").Place().Bounds().Center().y});
    app.device.Advance(1);
    auto texts = app.device.Texts();
    EXPECT_THAT(texts, testing::IsSupersetOf({String("Entity Memory"), String("Entity Despawn")}));
    EXPECT_EQ(std::ranges::count(texts, String("View")), 2) << "it has no more than its own memory";
    app.device.Tap({1200, app.device.Find("Entity Memory").Place().Bounds().Center().y});
    app.device.Advance(1);
    EXPECT_THAT(app.device.Texts(), testing::Contains(String("7.5")));
}
