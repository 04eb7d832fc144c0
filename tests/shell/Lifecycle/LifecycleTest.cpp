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
    Loop::SendMessage("ReceiveDeepLink", "vantrel://login?provider=google&state=s&code=secret");
    EXPECT_EQ(LifecycleSystem::PendingLink().Get().As<DeepLink::UserLoginDeepLinkHandler>()->code, "secret");
    LifecycleSystem::ClearDeepLink();
    EXPECT_FALSE(LifecycleSystem::PendingLink().Get());
    EXPECT_EQ(changes, 3);
    EXPECT_EQ(log, "Deep link activated: url=vantrel://h/levels/x?y=1\nDeep link activated: url=vantrel://login\n");
    SetLogSink(before);
}
