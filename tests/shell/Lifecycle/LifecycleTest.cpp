#include "Lifecycle/LifecycleSystem.h"

#include <gtest/gtest.h>

#include "Reactivity/ReactivityUtils.h"
#include "loop/FrameLoop.h"
#include "support/Device.h"

using namespace Vantrel;
using namespace Vantrel::Lifecycle;

TEST(Lifecycle, ALinkWaitsUntilARouterTakesIt) {
    Device device;
    std::string log;
    auto before = SetLogSink([&](LogLevel, std::string_view line) { log += std::string(line) + "\n"; });
    Loop::SetLaunchLink("vantrel:///levels/x");
    LifecycleSystem::Initialize();
    Loop::SetLaunchLink("");
    EXPECT_TRUE(LifecycleSystem::PendingLink().Get().As<DeepLink::InvalidDeepLinkHandler>()) << "a bad link stops no start";

    int changes = 0;
    Watch(LifecycleSystem::PendingLink(), [&] { ++changes; });
    Loop::SendMessage("ReceiveDeepLink", "vantrel://h/levels/x?y=1");
    Loop::SendMessage("ReceiveDeepLink", "vantrel://external-login/site/door/secret?ticket=secret");
    Loop::SendMessage("ReceiveDeepLink", "vantrel://login?provider=google&state=s&code=secret");
    EXPECT_EQ(LifecycleSystem::PendingLink().Get().As<DeepLink::UserLoginDeepLinkHandler>()->code, "secret");
    LifecycleSystem::ClearDeepLink();
    EXPECT_FALSE(LifecycleSystem::PendingLink().Get());
    EXPECT_EQ(changes, 4);
    EXPECT_EQ(log,
        "Deep link activated: url=vantrel://h/levels/x\n"
        "Deep link activated: url=vantrel://external-login/site\n"
        "Deep link activated: url=vantrel://login\n");
    SetLogSink(before);
}

TEST(Lifecycle, AfterADayEveryFrameStillCounts) {
    Device device;
    LifecycleSystem::Initialize();
    constexpr double Day = 86400;
    Loop::RunFrame(Day);
    double last = Day, passed = 0;
    int frames = 0;
    Watch(LifecycleSystem::Time(), [&](double now) {
        passed += now - std::exchange(last, now);
        ++frames;
    });
    for (int frame = 1; frame <= 240; ++frame) Loop::RunFrame(Day + frame / 240.0);
    EXPECT_EQ(frames, 240);
    EXPECT_NEAR(passed, 1, 1e-6);
}
