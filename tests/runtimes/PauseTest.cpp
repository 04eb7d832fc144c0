#include "Assets/Assets.h"
#include "Display/Progress.h"
#include "Level/Play/Routes/PauseRoute.h"
#include "loop/Display.h"
#include "shell/Routing/RoutingFixture.h"

using namespace Vantrel;
using namespace Vantrel::Runtimes;
using namespace Vantrel::Runtimes::Level::Play;

namespace {

struct PausedRun : Runtime, IBgmRuntime {
    float BgmDuration() const override { return 58; }
};

class PauseTest : public Routing::RoutingTest {
protected:
    Handle<PausedRun> run = New<PausedRun>();
    Ref<bool> hidesBackground{false};
    std::vector<Signal> signals;
    Handle<Routing::MainRouter> router;

    void Pause(std::optional<PlaylistPlace> playlist = {}, double time = 28) {
        run->Start(device.Time() - time);
        Wait(0.1);
        run->Pause();
        router = New<Routing::MainRouter>()->Activate()->Push([this, playlist] {
            return New<PauseRoute>(*run, *run, hidesBackground, playlist)->OnNext([this](Signal signal) {
                signals.push_back(signal);
            });
        });
        Wait(1);
    }
    ~PauseTest() override {
        router->RemoveAll();
        Wait(0.6);
        run->Stop();
    }
};

}  // namespace

TEST(ProgressTest, TimesAsTexts) {
    using Runtimes::Progress;
    EXPECT_EQ(Progress::ToText(65.9f), "1:05");
    EXPECT_EQ(Progress::ToText(-1.5f), "-0:01");
    EXPECT_EQ(Progress::ToPreciseText(12.345f), "12.345");
}

TEST_F(PauseTest, APausedPlayIsSoughtMarkedAndSentOn) {
    Pause({{false, true}});
    device.SavePicture("pictures/pause.png");
    EXPECT_TRUE(device.Shows("0:28 / 0:58"));
    Rect label = device.Find("0:28 / 0:58").Place().Bounds();
    // The bar lies between the times and the button at the end of the row.
    float from = label.Max().x + 60, to = 1400, y = label.Center().y;
    device.Press({from, y});
    device.Move({(from + to) / 2, y});
    EXPECT_TRUE(hidesBackground.Value());
    EXPECT_NEAR(run->Time(), 27, 4);
    device.Move({0, y});
    EXPECT_EQ(run->Time(), Runtimes::Progress::FirstTime);
    device.Release();
    Wait(0.6);
    EXPECT_FALSE(hidesBackground.Value());

    device.TapOn(Assets::Swap.Get());
    Wait(0.6);
    device.TapOn("+100ms");
    EXPECT_FLOAT_EQ(run->Time(), -1.9f);
    EXPECT_TRUE(hidesBackground.Value());
    device.TapOn("-10ms");
    EXPECT_FLOAT_EQ(run->Time(), -1.91f);
    device.TapOn("-100ms");
    EXPECT_EQ(run->Time(), Runtimes::Progress::FirstTime);

    device.Tap({1560, 490});  // the icon of the snapshots
    Wait(0.5);
    device.TapOn("Jump");
    EXPECT_TRUE(signals.empty()) << "nothing has been marked";
    device.TapOn("Mark");
    Wait(0.1);
    run->Skip(20);
    device.TapOn("Mark");
    run->Skip(30);
    device.TapOn("Jump");
    EXPECT_EQ(run->Time(), 20) << "at the latest mark";
    device.TapOn("Previous");
    device.TapOn("Next");
    device.Tap({1560, 610});
    Wait(0.5);
    device.TapOn("Restart");
    device.TapOn("Exit");
    EXPECT_EQ(signals, (std::vector{Signal::Resume, Signal::PlaylistNext, Signal::Restart, Signal::Exit}));
}

TEST_F(PauseTest, TheLastLevelOfAPlaylistLeadsOnlyBack) {
    Pause({{true, false}});
    device.TapOn("Next");
    device.TapOn("Previous");
    EXPECT_EQ(signals, (std::vector{Signal::PlaylistPrevious}));
}

TEST_F(PauseTest, ALevelThatOutlastsItsMusicIsNotPulledBackToItsEnd) {
    Pause({}, 65);
    float time = run->Time(), y = device.Find("1:05 / 1:05").Place().Bounds().Center().y;
    device.Press({1000, y});
    device.Move({1590, y});  // to the end of the bar
    device.Release();
    EXPECT_FLOAT_EQ(run->Time(), time);
    time = run->Time();
    device.TapOn(Assets::Swap.Get());
    Wait(0.6);
    device.TapOn("+10ms");
    EXPECT_EQ(run->Time(), time);
    device.TapOn("-10ms");
    EXPECT_FLOAT_EQ(run->Time(), time - 0.01f);
}

TEST_F(PauseTest, InAnUprightWindowTheSeekBarHasARowOfItsOwn) {
    Display::SetSize(800, 1422);
    Wait(0.02);
    Pause();
    Rect times = device.Find("0:28 / 0:58").Place().Bounds();
    device.Tap({240, times.Center().y - 80});
    EXPECT_NEAR(run->Time(), 13, 2) << "a quarter of the way";
    device.TapOn(Assets::Swap.Get());
    Wait(0.6);
    device.TapOn("+100ms");
    EXPECT_GT(device.Find("+100ms").Place().Bounds().width, 80);
}
