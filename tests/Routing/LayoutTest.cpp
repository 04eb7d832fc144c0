#include "Routing/Layout.h"

#include "Routing/LoadingRoute.h"
#include "Routing/RoutingFixture.h"

using namespace Vantrel;
using namespace Vantrel::Routing;

class LayoutTest : public RoutingTest {};

TEST_F(LayoutTest, PullingDownLoadsTheScreenAnew) {
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    Heard();
    device.Drag({800, 600}, {800, 400}, 20);
    Wait(0.3);
    EXPECT_EQ(Heard(), "") << "not far enough";
    device.Drag({800, 600}, {800, 300}, 20);
    Wait(0.3);
    EXPECT_EQ(Heard(), "ua +a ma ");
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ARefreshDuringALoadForgetsTheOldOne) {
    Completion<> first;
    int made = 0;
    auto router = New<MainRouter>()->Activate()->Push([&] {
        auto route = New<SmallRoute>(ToText(++made));
        route->waits = made == 2;
        route->wait = first.GetTask();
        return route;
    });
    Wait(0.6);
    EXPECT_TRUE(IsSeen("Loading..."));
    device.Tap({50, 750});
    Wait(0.3);
    device.TapOn("Refresh");
    Wait(0.3);
    first.TryComplete();
    Wait(0.3);
    EXPECT_TRUE(IsSeen("Body 3"));
    EXPECT_EQ(Heard(), "+1 +2 u2 +3 m3 ");
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, AFailingScreenRemovesItself) {
    struct Broken : SmallRoute {
        using SmallRoute::SmallRoute;
        Task<RouteContent> Setup() override {
            co_await Frame::Next();
            throw Error("setup");
        }
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    router->Push([] { return New<Broken>("b"); });
    Wait(1);
    EXPECT_EQ(router->Routes().Value().Size(), 1);
    EXPECT_TRUE(IsSeen("Body a"));
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ALoadingScreenReportsItsResultOrThatItWasLeft) {
    struct Work : LoadingRoute<int> {
        Task<int> work;
        explicit Work(Task<int> work) : work(std::move(work)) {}
        UI::Widgets GetContent() override { return {New<UI::Common::Lbl>()->Text("Own")->Height(50)}; }
        Task<int> Load() override {
            progress.Set(0.5f);
            loading.Set("Halfway");
            co_return co_await work;
        }
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    std::string results;
    for (int way = 0; way < 3; ++way) {
        Completion<int> work;
        router->Push([&, work] {
            return New<Work>(work.GetTask())->OnNext([&](int value) { results += ToText(value).ToStd() + " "; })
                ->OnCancel([&] { results += "left "; });
        });
        Wait(0.6);
        EXPECT_TRUE(IsSeen("Own") && IsSeen("Halfway"));
        if (way == 0) work.TryComplete(7);
        if (way == 1) work.TryFail(std::make_exception_ptr(Error("work")));
        Wait(0.1);
        device.PressKey(Loop::Key::Escape);
        Wait(0.6);
    }
    EXPECT_EQ(results, "7 0 left ");
    router->RemoveAll();
    Wait(0.6);
}
