// A replay of the sample game and its whole display, as somebody watches it.
#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Display/Progress.h"
#include "Results/Results.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "loop/FrameLoop.h"
#include "support/Rows.h"
#include "support/SamplePlay.h"
#include "support/ShownNumbers.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes::Level::Watch;

namespace {

struct WatchDisplayTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    SampleGame game;
    Handle<LevelWatchRuntime> watch;
    int exits = 0;

    // Records a play that was left at second 20.
    Recording Record() {
        Tests::SamplePlay sample(device, game, 0);
        sample.Play(20);
        return {sample.play->CreateReplayData(), sample.play->CreateReplayConfiguration()};
    }
    void Choose(Core::UI::Metric primary, Core::UI::Metric secondary) {
        auto ui = *game.MakeSetup(game.Levels()[0]).resources.engineConfiguration->ui;
        const String& engine = game.Levels()[0]->engine->name;
        Configurations::Engine::UI::PrimaryMetric(ui.scope, engine, ui.primaryMetric).Set(primary);
        Configurations::Engine::UI::SecondaryMetric(ui.scope, engine, ui.secondaryMetric).Set(secondary);
    }
    void Begin() { Begin(Record()); }
    void Begin(const Recording& recording) {
        watch = New<LevelWatchRuntime>(game.MakeWatch(game.Levels()[0], recording));
        watch->screens = Routes::MakeWatchScreens(*watch);
        watch->Prepare();
        watch->Start([this] { ++exits; });
        device.RunFrame();
    }
    ~WatchDisplayTest() override {
        if (watch) watch->Dispose();
    }
    Rect PlaceOf(const Handle<Draw::Texture>& picture) { return device.Find(picture).Place().Bounds(); }
};

}  // namespace

TEST_F(WatchDisplayTest, TheControlsComeWhenTheyAreWanted) {
    Begin();
    Vector2 road{700, 300};
    device.Tap(road);
    EXPECT_TRUE(watch->IsPaused()) << "while the controls are there";
    device.Advance(5);
    device.Tap(road);
    device.RunFrame();
    EXPECT_FALSE(watch->IsPaused());
    device.Advance(2.5);
    EXPECT_EQ(watch->GetControlsOpacity(), 0);
    device.Tap(road);
    EXPECT_FALSE(watch->IsPaused()) << "nobody is disturbed by a touch";
    device.TapOn(Assets::Watch.Get());
    EXPECT_EQ(watch->GetControlsOpacity(), 1);
    device.RunFrame();
    device.TapOn(Assets::XMark.Get());
    EXPECT_FALSE(watch->IsPlaying());
    device.Advance(1);
    device.TapOn("Restart");
    device.Advance(1);
    EXPECT_TRUE(watch->IsPlaying());
    EXPECT_LT(watch->Time(), 0);
    EXPECT_EQ(exits, 0);

    device.PressKey(Loop::Key::Escape);  // as the cross does
    EXPECT_FALSE(watch->IsPlaying());
    device.Advance(1);
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_EQ(exits, 1);
}

TEST_F(WatchDisplayTest, TheBarAndTheGraphLeadAnywhere) {
    Choose(Core::UI::Metric::ErrorHeatmap, Core::UI::Metric::Time);
    Begin();
    // How many milliseconds are bright on the strip of errors, the only picture with a single row.
    auto countErrors = [] {
        int64_t count = 0;
        Scene::Object::Find("Canvas")->ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (!image.texture || image.texture->Height() != 1) return;
            count += std::ranges::count_if(image.texture->Pixels(), std::identity());
        });
        return count;
    };
    Rect swap = PlaceOf(Assets::Swap);
    auto texts = device.Texts();
    Rect times = device.Find(*std::ranges::find_if(texts, [](auto& text) { return text.ToStd().contains(" / "); })).Place().Bounds();
    float y = swap.Center().y, from = times.Max().x + 60, to = swap.x - 40;
    device.Press({from, y});
    device.Move({(from + to) / 2, y});
    EXPECT_TRUE(watch->IsPaused());
    EXPECT_NEAR(watch->Time(), 9, 2);
    device.Move({1422, y});
    EXPECT_FLOAT_EQ(watch->Time(), watch->Duration() - 0.001f);
    auto end = watch->Stat();
    EXPECT_GT(countErrors(), 0);
    device.Move({0, y});
    EXPECT_EQ(watch->Time(), -2);
    EXPECT_EQ(watch->Stat().count.Total(), 0);
    EXPECT_EQ(countErrors(), 0);
    device.Move({1422, y});
    EXPECT_EQ(watch->Stat(), end);
    device.Move({(from + to) / 2, y});
    device.Release();
    device.RunFrame();
    EXPECT_FALSE(watch->IsPaused()) << "it goes on from there";

    // In the graph beside the bar, the last judged input lies where the play was left.
    Vector2 graph{900, y};
    device.Drag(graph, {graph.x - 40, graph.y});
    device.RunFrame();
    EXPECT_FALSE(watch->IsPaused());
    EXPECT_EQ(watch->Stat().count.Total(), 1);
    EXPECT_LT(watch->Time(), 9);
    auto findPicture = [&] {
        Handle<Draw::Texture> found;
        Scene::Object::Find("Canvas")->ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture && image.GetObject().Place().Contains(graph)) found = image.texture;
        });
        return found;
    };
    auto judgments = findPicture();
    device.Tap(graph);
    EXPECT_NE(findPicture(), judgments) << "a tap shows the accuracies";
    device.Tap(graph);
    EXPECT_EQ(findPicture(), judgments);

    device.TapOn(Assets::Swap.Get());
    device.Advance(0.5);
    float time = watch->Time();
    device.TapOn("+100ms");
    device.RunFrame();
    EXPECT_TRUE(watch->IsPaused());
    EXPECT_NEAR(watch->Time(), time + 0.1f, 0.05);
    device.Tap(times.Center());
    device.RunFrame();
    EXPECT_TRUE(device.Shows(Runtimes::Progress::ToPreciseText(watch->Time())));
}

TEST_F(WatchDisplayTest, ALevelWithoutARecordingIsPlayedPerfectly) {
    Choose(Core::UI::Metric::Perfect, Core::UI::Metric::PerfectPercentage);
    Begin({});
    device.Advance(12);
    std::vector<std::string> numbers;
    for (auto& number : Tests::FindNumbers()) numbers.push_back(number.text);
    std::string count = std::to_string(watch->Stat().count.perfect);
    EXPECT_THAT(numbers, testing::ElementsAre("100%", count, count)) << "the last one is the combo";

    device.PressKey(Loop::Key::Escape);  // shows the controls
    device.RunFrame();
    device.PressKey(Loop::Key::Escape);
    device.WaitFor("Restart");
    auto read = [&](const char* title) { return ReadAfter(device, title, 2); };
    std::string all = std::to_string(watch->TotalCount()) + ", 100 %";
    for (auto* title : {"Arc Score", "Acc Score"}) EXPECT_EQ(read(title), "1000000, 100 %") << title;
    for (auto* title : {"Combo", "Perfect"}) EXPECT_EQ(read(title), all) << title;
    EXPECT_EQ(read("Miss"), "0, 0.0 %");

    // The graph is too long for the screen.
    device.Advance(1);
    device.TapOn(Assets::Graph.Get());
    device.WaitAndTap("Judgment");
    device.Advance(1);
    float middle = device.Find("20").Place().Bounds().y + 200;
    device.Drag({1200, middle}, {200, middle});
    device.Advance(1);
    EXPECT_FALSE(device.Shows("20"));
    EXPECT_TRUE(device.Shows("60"));
    EXPECT_GT(device.ColorAt({1300, middle}).r, 0.6f);
}

TEST_F(WatchDisplayTest, TheBarShowsNoPauseWhereTheLevelBeginsAnew) {
    Begin();
    watch->Pause();
    watch->Skip(watch->Duration());
    watch->Resume(device.Time());
    while (watch->Time() > 0) {
        device.RunFrame();
        device.Find(Assets::Pause.Get());  // the button that would pause it
    }
}

TEST_F(WatchDisplayTest, ABarThatIsHeldWhenSomebodyLooksAwayLetsNothingGoOn) {
    Begin();
    device.Press(PlaceOf(Assets::Swap).Center() - Vector2{200, 0});
    float time = watch->Time();
    Loop::Push({device.Time(), Loop::FocusEvent{false}});
    device.Release();
    device.Advance(2);
    EXPECT_TRUE(watch->isPauseShown);
    EXPECT_NEAR(watch->Time(), time, 0.1);
}

TEST_F(WatchDisplayTest, WhoLooksAwayFindsThePauseScreen) {
    Settings::Developer::DebugMode.Set(true);
    Begin();
    auto lookAway = [&] {
        for (bool hasFocus : {false, true}) {
            Loop::Push({device.Time(), Loop::FocusEvent{hasFocus}});
            device.Advance(1);
        }
    };
    lookAway();
    EXPECT_TRUE(watch->isPauseShown);
    EXPECT_THAT(device.Texts(), testing::Contains(String("Exit")));
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    EXPECT_FALSE(watch->isPauseShown);
    EXPECT_TRUE(watch->IsPaused()) << "until a touch lets it go on";
    lookAway();
    EXPECT_FALSE(watch->isPauseShown) << "it stands still already";

    device.TapOn(Assets::Menu.Get());  // what developers have in place of the cross
    device.Advance(1);
    device.TapOn(Assets::Debug.Get());
    device.Advance(1);
    device.Tap({1200, device.Find("Active Entities").Place().Bounds().Center().y});
    device.Advance(1);
    EXPECT_THAT(device.Texts(), testing::Contains(String("0:Stage")));
    device.PressKey(Loop::Key::Escape);
    device.Advance(1);
    device.TapOn(Assets::Control.Get());
    device.Advance(1);
    device.TapOn("Exit");
    device.Advance(1);
    EXPECT_FALSE(watch->IsPlaying());
    device.PressKey(Loop::Key::Escape);  // closes the result
    device.Advance(1);
    EXPECT_EQ(exits, 1);
}
