#include "Lifecycle/LifecycleSystem.h"
#include "Routing/LoadingRoute.h"
#include "loop/FrameLoop.h"
#include "shell/Routing/RoutingFixture.h"

using namespace Vantrel;
using namespace Vantrel::Routing;

class RouterTest : public RoutingTest {};

TEST_F(RouterTest, OneTransitionCarriesOutAllTasksAndPublishesAtItsEnd) {
    int exits = 0;
    auto router = New<MainRouter>()->OnExit([&] { ++exits; })->Activate()->Push(Small("a"));
    EXPECT_FALSE(router->IsActive()) << "nothing changes at once";
    Wait(0.1);
    EXPECT_TRUE(router->IsActive());
    EXPECT_TRUE(device.Shows("Body a"));
    EXPECT_EQ(Heard(), "+a +a ma ") << "the entry's screen, then the one that is loaded";
    EXPECT_EQ(router->Routes().Value().Size(), 0);
    Wait(0.3);
    EXPECT_EQ(router->Routes().Value().Size(), 1);

    router->Push(Small("b"))->Push(Small("c"));
    Wait(0.6);
    EXPECT_EQ(Heard(), "da +b +c +c mc ") << "only the top one is shown";
    device.PressKey(Loop::Key::Escape);
    Wait(0.6);
    EXPECT_EQ(Heard(), "dc uc +b mb ");
    router->BackToHome();
    Wait(0.6);
    EXPECT_EQ(Heard(), "db ub ra ");
    EXPECT_TRUE(device.Shows("Title a"));
    router->RemoveAll();
    Wait(0.6);
    EXPECT_EQ(exits, 1);
    EXPECT_FALSE(router->IsActive());
}

TEST_F(RouterTest, NothingIsTouchedDuringATransitionAndFailuresEndIt) {
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    Heard();
    router->Push([]() -> Handle<Route> { throw Error("factory"); });
    device.Tap({1550, 750});  // the back button
    Wait(0.6);
    EXPECT_EQ(Heard(), "da ra ");
    EXPECT_FALSE(router->IsInTransition());
    router->Deactivate()->Activate();
    Wait(0.6);
    EXPECT_TRUE(device.Shows("Body a")) << "off and on again in one transition leaves the screen to be seen";
    device.Tap({1550, 750});
    Wait(0.6);
    EXPECT_EQ(router->Routes().Value().Size(), 0);
}

TEST_F(RouterTest, TheBackKeyLeavesScreensThatMakeWayForOthers) {
    auto home = New<MainRouter>()->Activate()->Push(Small("home"));
    Wait(0.6);
    auto pressOnTheWay = [&] {
        for (int i = 0; i < 3; ++i) {
            Wait(0.1);
            device.PressKey(Loop::Key::Escape);
        }
        Wait(0.6);
    };
    home->Deactivate();
    pressOnTheWay();
    EXPECT_EQ(home->Routes().Value().Size(), 1);
    home->Activate();
    Wait(0.6);
    EXPECT_TRUE(device.Shows("Body home"));
    home->Push(Small("next"));
    pressOnTheWay();
    EXPECT_EQ(home->Routes().Value().Size(), 2);
    home->RemoveAll();
    Wait(0.6);
}

TEST_F(RouterTest, TheProgramMayEndDuringATransition) { New<MainRouter>()->Activate()->Push(Small("a")); }

TEST_F(RouterTest, AFlowPushesEachStepWhenTheOneBeforeIsDone) {
    struct Ask : SmallRoute, IStep<int> {
        using SmallRoute::SmallRoute;
    };
    struct Done : SmallRoute, IStep<> {
        using SmallRoute::SmallRoute;
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("home"));
    Wait(0.6);
    auto top = [&] { return router->Routes().Value().Items().back().route.Value(); };
    StepResult<int> answer;
    int told = 0;
    StepChain(router)
        .Step([] { return New<Ask>("ask"); }, answer)
        .Step([=] { return New<Done>(Join("done ", ToText(answer.Value()))); })
        .CompleteAndBackTo(top()->id, [&] { ++told; });
    for (int value : {5, 7}) {
        Wait(0.6);
        top().As<Ask>()->onNext(value);
        Wait(0.6);
        EXPECT_EQ(top().As<Done>()->name, Join("done ", ToText(value)));
        if (value == 5) router->Remove(top()->id);
    }
    top().As<Done>()->onNext();
    Wait(0.6);
    EXPECT_EQ(told, 1);
    router->BackTo(answer.Id());  // this screen has gone
    Wait(0.6);
    EXPECT_EQ(top().As<SmallRoute>()->name, "home");
    EXPECT_EQ(router->Routes().Value().Size(), 1);
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(RouterTest, AFlowThatIsDoneBehindAnotherScreenEndsWhenTheUserIsBack) {
    struct Work : SmallRoute, IStep<> {
        using SmallRoute::SmallRoute;
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("home"));
    Wait(0.6);
    auto top = [&] { return router->Routes().Value().Items().back().route.Value(); };
    StepChain(router).Step([] { return New<Work>("first"); }).Step([] { return New<Work>("last"); }).CompleteAndBackTo(top()->id);
    Wait(0.6);
    auto first = top().As<Work>();
    router->Push(Small("settings"));  // in the very moment in which the work ends
    first->onNext();
    Wait(0.6);
    EXPECT_TRUE(device.Shows("Body settings"));
    device.PressKey(Loop::Key::Escape);
    Wait(1.2);
    auto last = top().As<Work>();
    router->Push(Small("settings"));
    Wait(0.6);
    last->onNext();
    Wait(0.6);
    EXPECT_TRUE(device.Shows("Body settings"));
    device.PressKey(Loop::Key::Escape);
    Wait(1.2);
    EXPECT_TRUE(device.Shows("Body home"));
    EXPECT_EQ(router->Routes().Value().Size(), 1);
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(RouterTest, WhoeverOpensAScreenIsThereWhenItReports) {
    struct Done : SmallRoute, IStep<> {
        using SmallRoute::SmallRoute;
    };
    struct Opener : SmallRoute {
        using SmallRoute::SmallRoute;
        ~Opener() override { *isGone = true; }
        std::shared_ptr<bool> isGone = std::make_shared<bool>(false);
        void Open() {
            StepChain(router).Step([] { return New<Done>("done"); }).CompleteAndBackTo(id, [this] { name = "told"; });
        }
    };
    auto router = New<MainRouter>()->Activate()->Push([] { return New<Opener>("home"); });
    Wait(0.6);
    auto at = [&](int place) { return router->Routes().Value()[place].route.Value(); };
    auto isGone = at(0).As<Opener>()->isGone;
    New<UI::Box>()->BuildWithin([&] { at(0).As<Opener>()->Open(); });  // like a button within a list
    Wait(0.6);
    at(0)->layout->Refresh();
    Wait(0.6);
    EXPECT_FALSE(*isGone);
    at(1).As<Done>()->onNext();
    Wait(0.6);
    EXPECT_TRUE(*isGone);
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(RouterTest, AScreenThatHasGoneIsNotLoadedAnew) {
    auto router = New<MainRouter>()->Activate()->Push(Small("a"))->Push(Small("b"));
    Wait(0.6);
    Handle<Layout> layout = router->Routes().Value()[1].route.Value()->layout;
    router->BackToHome();
    Wait(0.6);
    Heard();
    layout->Refresh();
    Wait(0.1);
    EXPECT_EQ(Heard(), "");
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(RouterTest, OnlyTheHomeRouterOpensLinksAndASignInOnlyItsAnswer) {
    std::string opened;
    DeepLink::ServerDeepLinkHandler::open = [&](auto& link, auto&) { opened += link.address.ToStd() + " "; };
    DeepLink::UserLoginDeepLinkHandler::open = [&](auto& link, auto&) { opened += link.code.ToStd() + " "; };
    auto arrive = [this](const char* link) {
        Loop::SendMessage("ReceiveDeepLink", link);
        Wait(0.1);
    };
    arrive("vantrel://launch");
    auto leaving = New<MainRouter>()->Main(true)->Activate()->Push(Small("home"));
    Wait(0.1);
    leaving->RemoveAll();  // while it slides in
    Wait(0.6);
    EXPECT_EQ(opened, "");
    auto pause = New<MainRouter>()->Activate()->Push(Small("pause"));
    Wait(0.6);
    EXPECT_EQ(opened, "");
    auto home = New<MainRouter>()->Main(true)->Activate()->Push(Small("home"));
    Wait(0.6);
    arrive("vantrel://running");
    EXPECT_EQ(opened, "https://launch https://running ");
    home->Deactivate();
    Wait(0.6);
    arrive("vantrel://away");
    EXPECT_EQ(std::exchange(opened, ""), "https://launch https://running ");
    home->Activate();
    Wait(0.6);
    EXPECT_EQ(std::exchange(opened, ""), "https://away ");
    struct Work : LoadingRoute<int> {
        UI::Widgets GetContent() override { return {New<UI::Common::Lbl>()->Text("Work")->Height(50)}; }
        Task<int> Load() override { return work; }
        Task<int> work;
        explicit Work(Task<int> work) : work(std::move(work)) {}
    };
    Completion<int> work;
    home->Push([&] { return New<Work>(work.GetTask()); });
    Wait(0.6);
    arrive("vantrel://working");
    EXPECT_EQ(opened, "") << "over work that it would end";
    home->BackToHome();
    Wait(0.6);
    home->Push([&] { return New<Work>(work.GetTask()); });
    Wait(0.6);
    work.TryComplete(1);  // nobody uses the result, so the screen stays
    arrive("vantrel://done");
    EXPECT_EQ(opened, "https://working https://done ");
    home->Deactivate();
    auto login = New<LoginRouter>()->Activate()->Push(Small("login"));
    Wait(0.6);
    arrive("vantrel://dropped");
    EXPECT_FALSE(Lifecycle::LifecycleSystem::PendingLink().Value());
    arrive("vantrel://login?code=answer");
    EXPECT_EQ(opened, "https://working https://done answer ");
    for (Handle<Router> router : {Handle<Router>(pause), Handle<Router>(home), Handle<Router>(login)}) router->RemoveAll();
    Wait(0.6);
    DeepLink::ServerDeepLinkHandler::open = nullptr;
    DeepLink::UserLoginDeepLinkHandler::open = nullptr;
}

TEST_F(RouterTest, ScreensLeaveNothingBehind) {
    auto count = [] {
        Counted::EmptyBin();
        return std::tuple(Reactivity::CellBase::Live(), UI::Widget::Live(), Scene::Object::Live(), Draw::Texture::Live());
    };
    auto visit = [this] {
        Completion<> never;
        int made = 0;
        auto router = New<MainRouter>()->Activate()->Push([&] {
            auto route = New<SmallRoute>("a");
            route->waits = ++made > 3;
            route->wait = never.GetTask();
            return route;
        });
        Wait(0.6);
        device.Tap({50, 750});  // the menu
        Wait(0.3);
        EXPECT_TRUE(device.Shows("Refresh"));
        device.TapOn("Refresh");
        Wait(0.6);
        auto answer = router->ShowConfirmation("Leave?");
        Wait(0.3);
        device.TapOn("Confirm");
        Wait(0.3);
        router->Routes().Value()[0].route.Value()->layout->Refresh();  // still loads when it is left
        router->RemoveAll();
        Wait(0.6);
    };
    visit();
    auto before = count();
    visit();
    EXPECT_EQ(count(), before);
}
