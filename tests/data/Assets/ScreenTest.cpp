#include "Assets/Screen.h"

#include <gtest/gtest.h>

#include "loop/Display.h"

using namespace Vantrel;

TEST(Screen, StaysAwakeUntilEverybodyHasLetGo) {
    Screen::NeverSleep(true);
    Screen::NeverSleep(true);
    Screen::NeverSleep(false);
    EXPECT_TRUE(Display::IsKeptAwake());
    Screen::NeverSleep(false);
    EXPECT_FALSE(Display::IsKeptAwake());
}

TEST(Screen, OffersItsRatesFromTheHighest) {
    EXPECT_TRUE(Screen::RefreshRates().empty()) << "the display does not tell";
    Display::SetRefreshRates(60, {60, 90, 120});
    EXPECT_EQ(Screen::RefreshRates(), (std::vector<float>{120, 90, 60}));
    Display::SetRefreshRates(0, {});
}
