#include <gmock/gmock.h>

#include "Assets/Assets.h"
#include "Settings/Settings.h"
#include "UI/Developer/Developer.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using testing::Contains, testing::IsEmpty;

TEST(DeveloperTest, ShowsWhatIsSwitchedOnAndTakesNoPointer) {
    StartedApp app;
    Device& device = app.device;
    EXPECT_THAT(device.Texts(), IsEmpty());
    Settings::Developer::ShowFps.Set(true);
    device.Advance(0.5);
    EXPECT_THAT(device.Texts(), Contains("0.0"));
    device.Advance(1);
    EXPECT_EQ(device.Find("64.0").Parent()->Place().Bounds(), (Rect{0, 0, 120, 60}));
    Settings::Developer::FpsVisibility.Set({2, 1});
    device.Advance(0.3);
    EXPECT_EQ(device.Find("64.0").Parent()->Place().Bounds(), (Rect{0, 0, 240, 120}));

    Settings::Developer::DebugMode.Set(true);
    Settings::Developer::DebugLogVisibility.Set({2, 1});
    UI::Developer::DebugLogValue.Set(-1234.5f);
    device.Advance(0.3);
    EXPECT_EQ(device.Find("-1234.5").Parent()->Place().Bounds(), (Rect{1422 - 480, 0, 480, 120}));
    EXPECT_EQ(Scene::FindTarget(*Scene::Object::Find("Canvas"), {10, 10}), nullptr);

    Settings::Developer::ShowTouches.Set(true);
    device.Press({300, 200}, 1);
    device.Press({700, 400}, 2);
    device.Move({760, 480}, 2);
    auto ring = [&] { return device.Find(Assets::TouchRingForeground).Place().Bounds(); };
    EXPECT_EQ(ring(), (Rect{720, 440, 80, 80}));
    device.Release(2);
    device.RunFrame();
    EXPECT_EQ(ring(), (Rect{260, 160, 80, 80}));
    Settings::UI::TouchVisibility.Set({2, 0.5f});
    EXPECT_EQ(ring(), (Rect{220, 120, 160, 160}));
    Settings::Developer::ShowTouches.Set(false);
    EXPECT_THROW(ring(), Error);
}
