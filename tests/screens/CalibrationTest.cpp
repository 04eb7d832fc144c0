#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Audio/MenuMusic.h"
#include "Routing/MainRouter.h"
#include "Settings/Calibration.h"
#include "Settings/Settings.h"
#include "loop/FrameLoop.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct CalibrationTest : testing::Test {
    StartedApp app{800, 1422};
    Device& device = app.device;
    Handle<Routing::Router> router = New<Routing::MainRouter>();

    CalibrationTest() {
        device.KeepSound(60);
        Settings::Audio::UISfxVolume.Set(0);
        Audio::MenuMusic::Start(device.Time());  // the menu music, which must stop
        device.Advance(3);
    }
    ~CalibrationTest() override {
        router->RemoveAll();
        device.Advance(1);
    }
    // Opens a screen, waits until it clicks, and returns the time of a click.
    double Open(Routing::MakeRoute screen) {
        router->Activate()->Push(std::move(screen));
        device.WaitUntil([&] { return !Clicks(device.Time() - 0.5, device.Time()).empty(); });
        return Clicks(device.Time() - 1, device.Time()).back();
    }
    // The moments at which silence ends.
    std::vector<double> Clicks(double from, double to) {
        std::vector<double> clicks;
        auto heard = device.Heard(std::max(from, 0.0), to);
        size_t silent = 0;
        for (size_t i = 0; i < heard.size(); ++i) {
            if (heard[i] == 0) ++silent;
            else if (std::exchange(silent, 0) > 9600) clicks.push_back(std::max(from, 0.0) + static_cast<double>(i / 2) / 48000);
        }
        return clicks;
    }
    void TapAt(double time) {
        static int finger = 1000;
        while (device.Time() < time) device.RunFrame();
        Loop::Push({time, Loop::PointerEvent{Loop::PointerEvent::Phase::Down, finger, {700, 400}}});
        device.Advance(0.05);
        Loop::Push({device.Time(), Loop::PointerEvent{Loop::PointerEvent::Phase::Up, finger++, {700, 400}}});
        device.RunFrame();
    }
};

TEST_F(CalibrationTest, ClicksKeepTimeWhileFramesAreLate) {
    double first = Open(Routes::CalibrateAudio), begin = device.Time();
    for (double late : {0.03, 0.4, 0.11, 0.7, 0.05, 0.9, 0.2, 0.6}) {
        device.Stall(late);
        device.Advance(0.05);
    }
    auto clicks = Clicks(begin, device.Time());
    EXPECT_GE(clicks.size(), 3u);
    for (double click : clicks) EXPECT_NEAR(std::remainder(click - first, 1), 0, 1e-4);

    // Clicks that were due during a stall are not made up for.
    device.Stall(5.3);
    begin = device.Time();
    device.Advance(4);
    clicks = Clicks(begin, device.Time());
    EXPECT_NEAR(static_cast<double>(clicks.size()), 3.5, 0.6);
    for (double click : clicks) EXPECT_NEAR(std::remainder(click - first, 1), 0, 1e-4);
}

TEST_F(CalibrationTest, TapsAreMeasuredFromTheNearestClick) {
    double click = Open(Routes::CalibrateInput) + 1;
    device.Find("Recommended Offset: ?ms (±?ms)");
    for (double late : {12, -8, 20, 4}) TapAt(++click + late / 1000);
    device.Find("12ms, -8ms, 20ms, 4ms");
    device.Find("Recommended Offset: ?ms (±?ms)");
    TapAt(++click + 0.022);
    device.Find("Recommended Offset: 10ms (±11ms)");

    Settings::Offsets::DeviceAudioOffset.Set(100);  // then clicks are heard 100 ms later, and so are the taps to them
    for (double late : {0.1, 0.1, 0.599, 0.601, 0.103, 0.1, 0.1}) TapAt(++click + late);
    device.TapOn(Assets::AngleRight.Get());
    EXPECT_EQ(Settings::Offsets::DeviceInputOffset.Get(), 1) << "players set it themselves";
    device.Drag({700, 400}, {700, 600});
    device.Find("20ms, 4ms, 22ms, 0ms, 0ms, 499ms, -499ms, 3ms, 0ms, 0ms");  // neither the arrow nor scrolling is one of them
}

TEST_F(CalibrationTest, TheSweepCrossesTheMiddleWhenAClickIsHeard) {
    double click = Open(Routes::CalibrateAudio) + 2;
    device.Advance(click - device.Time());
    // The waveform is clipped to the part that has been swept. Returns that part's share of the width.
    auto swept = [&] {
        float width = 0;
        Scene::Object::Find("Canvas")->ForEach<Scene::RawImage>([&](Scene::RawImage& image) {
            if (image.texture == Assets::CalibrateWaveform.Get()) width = image.GetObject().Parent()->Parent()->Size().x;
        });
        return width / 600;
    };
    EXPECT_NEAR(swept(), 0.5, 0.001);
    Settings::Offsets::DeviceAudioOffset.Set(100);
    EXPECT_NEAR(swept(), 0.4, 0.001);
    device.TapOn(Assets::AngleRight.Get());
    EXPECT_EQ(Settings::Offsets::DeviceAudioOffset.Get(), 101);
}

// In a room, a round may begin while a player calibrates. Then the tab goes back to its first screen, behind the play.
TEST_F(CalibrationTest, IsNotHeardInAPlayThatCoversIt) {
    Open(Routes::CalibrateAudio);
    router->Deactivate();
    device.Advance(1);
    Audio::MenuMusic::Disable();  // as the play does
    device.Advance(1);
    double begin = device.Time();
    device.Advance(2);
    router->RemoveAll();
    device.Advance(2);
    EXPECT_TRUE(std::ranges::all_of(device.Heard(begin, device.Time()), [](float level) { return level == 0; }));
}

}  // namespace
