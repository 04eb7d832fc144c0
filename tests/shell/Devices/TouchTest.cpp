#include <gtest/gtest.h>

#include "Devices/TouchSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "loop/FrameLoop.h"
#include "support/Device.h"

using namespace Vantrel;
using Phase = Loop::PointerEvent::Phase;

namespace {

struct TouchTest : testing::Test {
    Device device;

    TouchTest() {
        Lifecycle::LifecycleSystem::Initialize();
        Touch::TouchSystem::Initialize();
    }
    static void Send(double time, Phase phase, int finger, Vector2 place) {
        Loop::Push({time, Loop::PointerEvent{phase, finger, place}});
    }
    const std::vector<Touch::Touch>& Take() {
        device.RunFrame();
        return Touch::TouchSystem::Touches();
    }
};

}  // namespace

TEST_F(TouchTest, ATouchKeepsItsNumberAndTellsItsSpeed) {
    Send(1, Phase::Down, 7, {100, 200});
    auto first = Take().at(0);
    Send(1.1, Phase::Move, 7, {130, 240});
    auto second = Take().at(0);
    EXPECT_EQ(first.touchId, 101);
    EXPECT_TRUE(first.started);
    EXPECT_EQ(std::tuple(first.dX, first.vX, first.vR, first.vW), std::tuple(0, 0, 0, 0)) << "no time has passed";

    EXPECT_EQ(second.touchId, 101);
    EXPECT_FALSE(second.started || second.ended);
    EXPECT_EQ(std::tuple(second.sX, second.sY, second.dX, second.dY), std::tuple(100, 200, 30, 40));
    EXPECT_NEAR(second.vX, 300, 0.01);
    EXPECT_NEAR(second.vY, 400, 0.01);
    EXPECT_NEAR(second.vR, 500, 0.01);
    EXPECT_NEAR(second.vW, 0.9273f, 0.0001f);

    auto resting = Take().at(0);
    EXPECT_EQ(std::tuple(resting.dX, resting.vR), std::tuple(0, 0));
}

TEST_F(TouchTest, TouchesEndOnceAndSeveralCancelledOnesAreAbnormal) {
    Send(1, Phase::Down, 1, {10, 10});
    Send(1, Phase::Down, 2, {20, 20});
    Send(1.01, Phase::Up, 2, {20, 20});
    auto both = Take();
    ASSERT_EQ(both.size(), 2u);
    EXPECT_TRUE(both[1].started && both[1].ended) << "a short tap";
    Send(1.1, Phase::Down, 3, {20, 20});
    EXPECT_EQ(Take().at(1).touchId, 103);
    EXPECT_FALSE(Touch::TouchSystem::IsAbnormal());
    for (int finger : {1, 3}) Send(1.2, Phase::Cancel, finger, {});
    EXPECT_TRUE(Take().at(0).ended);
    EXPECT_TRUE(Touch::TouchSystem::IsAbnormal());
    EXPECT_TRUE(Take().empty());
    EXPECT_FALSE(Touch::TouchSystem::IsAbnormal());
}
