#include "Assets/Screen.h"

#include <gtest/gtest.h>

#include "base/Frame.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"

using namespace Vantrel;

TEST(Screen, StaysAwakeUntilEverybodyHasLetGo) {
    Screen::NeverSleep(true);
    Screen::NeverSleep(true);
    Screen::NeverSleep(false);
    EXPECT_TRUE(Display::IsKeptAwake());
    Screen::NeverSleep(false);
    EXPECT_FALSE(Display::IsKeptAwake());
}

TEST(Screen, GoesAtTheRateOfTheDisplayOnWhichTheWindowIs) {
    Loop::Window window(Loop::Window::Kind::Offscreen, 400, 300);
    Display::SetRefreshRates(1000, {});
    Screen::SetFps(0);
    int frames = 0;
    double moved = 0;
    Loop::SetInput({.touches = [&](auto) {
        if (++frames == 2) {
            Display::SetRefreshRates(10, {});
            moved = Frame::RealTime();
        }
        if (frames == 9) Loop::Quit();
    }});
    Loop::Run();
    EXPECT_GT(Frame::RealTime() - moved, 0.25) << "seven frames, of which the first may come late";
    Display::SetRefreshRates(0, {});
    Loop::TearDown();
}

TEST(Screen, OffersItsRatesFromTheHighest) {
    EXPECT_TRUE(Screen::RefreshRates().empty()) << "the display does not tell";
    Display::SetRefreshRates(60, {60, 90, 120});
    EXPECT_EQ(Screen::RefreshRates(), (std::vector<float>{120, 90, 60}));
    Display::SetRefreshRates(0, {});
}
