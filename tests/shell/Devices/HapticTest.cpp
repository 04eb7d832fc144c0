#include <gtest/gtest.h>

#include "Devices/HapticSystem.h"
#include "loop/Window.h"

using namespace Vantrel;
using namespace Vantrel::Haptic;

TEST(HapticTest, EachTypeShakesMoreThanTheOneBefore) {
    Loop::Vibration before;
    for (auto type : {HapticType::Light, HapticType::Medium, HapticType::Heavy, HapticType::Long}) {
        HapticSystem::Play(type);
        auto now = Loop::LatestVibration();
        EXPECT_GT(now.strength * static_cast<float>(now.milliseconds), before.strength * static_cast<float>(before.milliseconds));
        before = now;
    }
    HapticSystem::Play(HapticType(0));
    EXPECT_EQ(Loop::LatestVibration(), before);
}
