#include "Routing/Layout.h"

#include "Assets/Assets.h"
#include "Routing/LoadingRoute.h"
#include "Routing/Screens.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/TextInputs.h"
#include "base/Frame.h"
#include "input/Receiver.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "shell/Routing/RoutingFixture.h"

using namespace Vantrel;
using namespace Vantrel::Routing;

class LayoutTest : public RoutingTest {};

TEST_F(LayoutTest, PullingDownLoadsTheScreenAnew) {
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    Heard();
    EXPECT_FALSE(device.Shows("Pull to refresh"));
    device.Press({800, 600});
    for (int step = 1; step <= 20; ++step) device.Move({800, 600.0f - 10 * static_cast<float>(step)});
    Wait(0.1);
    EXPECT_TRUE(device.Shows("Pull to refresh"));
    device.Release();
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
    EXPECT_TRUE(device.Shows("Loading..."));
    device.Tap({50, 750});
    Wait(0.3);
    device.TapOn("Refresh");
    Wait(0.3);
    first.TryComplete();
    Wait(0.3);
    EXPECT_TRUE(device.Shows("Body 3"));
    EXPECT_EQ(Heard(), "+1 +2 u2 +3 m3 ");
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, TheHeaderFollowsTheScreensTitleOrShowsTheLogo) {
    struct Named : SmallRoute {
        Dep<String> title;
        Named(const char* name, Dep<String> title) : SmallRoute(name), title(std::move(title)) {}
        Dep<String> HeaderTitle() override { return title; }
        // Like a list that opens at its first item, and loads more at its ends instead of all anew.
        Task<RouteContent> Setup() override {
            auto content = co_await SmallRoute::Setup();
            content.initialOffset = 300;
            content.showPullToRefresh = content.showQuickScroll = false;
            co_return content;
        }
    };
    Ref<String> title{"One"};
    auto router = New<MainRouter>()->Activate()->Push([&] { return New<Named>("a", title); });
    Wait(0.6);
    EXPECT_TRUE(device.Shows("One"));
    EXPECT_THROW(device.Find(Assets::Vantrel.Get()), Error);
    title.Set("Other");
    EXPECT_TRUE(device.Shows("Other"));
    EXPECT_EQ(router->Routes().Value()[0].route.Value()->layout->ScrollV()->View().Value().offset, 300);
    Heard();
    device.Drag({800, 650}, {800, 50}, 40);
    Wait(0.3);
    EXPECT_EQ(Heard(), "") << "it cannot be pulled";
    router->Push([] { return New<Named>("b", Dep<String>()); });
    Wait(0.6);
    EXPECT_NO_THROW(device.Find(Assets::Vantrel.Get()));
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, TheMenuLeadsBackToAnyScreenAndToTheSettings) {
    GetScreens().settings = Small("settings");
    auto router = New<MainRouter>()->Main(true)->Activate()->Push(Small("a"))->Push(Small("b"))->Push(Small("c"))->Push(Small("d"));
    Wait(0.6);
    auto choose = [&](const char* entry) {
        device.Tap({50, 750});
        Wait(0.3);
        EXPECT_TRUE(device.Shows("Title a") && device.Shows("Refresh"));
        auto top = router->Routes().Value().Items().back().route.Value()->token;
        device.TapOn(entry);
        EXPECT_EQ(top.IsCancelled(), entry != std::string("Settings")) << "who goes back no longer waits for anything";
        Wait(0.6);
        EXPECT_FALSE(device.Shows("Refresh"));
    };
    choose("Title b");
    EXPECT_TRUE(device.Shows("Body b"));
    choose("Settings");
    EXPECT_TRUE(device.Shows("Body settings"));
    choose("Back");
    EXPECT_TRUE(device.Shows("Body b"));
    for (Vector2 elsewhere : {Vector2{1000, 300}, {50, 750}}) {
        device.Tap({50, 750});
        Wait(0.3);
        device.Tap(elsewhere);
        Wait(0.1);  // from then on, the screen can be used
        EXPECT_FALSE(device.Shows("Refresh"));
    }
    EXPECT_TRUE(device.Shows("Body b"));
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, TheMenuListsScreensAsTheyAreNowUntilTheBackKeyClosesIt) {
    int made = 0;
    auto router = New<MainRouter>()->Activate()->Push([&] { return New<SmallRoute>(ToText(++made)); });
    Wait(0.6);
    router->Routes().Value()[0].route.Value()->layout->Refresh();
    Wait(0.3);
    device.Tap({50, 750});
    Wait(0.3);
    EXPECT_TRUE(device.Shows("Title 3"));
    EXPECT_FALSE(device.Shows("Title 2"));
    for (bool isOpen : {true, false}) {
        device.PressKey(Loop::Key::Escape);
        Wait(0.6);
        EXPECT_FALSE(device.Shows("Refresh"));
        EXPECT_EQ(device.Shows("Body 3"), isOpen);
    }
}

TEST_F(LayoutTest, WorkOfAScreenThatWasLoadedAnewLeavesTheOverlayAlone) {
    Handle<Route> route;  // the newest
    auto router = New<MainRouter>()->Activate()->Push([&] { return route = New<SmallRoute>("a"); });
    Wait(0.6);
    auto layout = route->layout;
    auto work = [&](const Completion<>& source) { Spawn(route->Load([task = source.GetTask()] { return task; })); };
    Completion<> before, after;
    work(before);
    EXPECT_TRUE(layout->isLoading.Value());
    layout->Refresh();
    Wait(0.3);
    EXPECT_FALSE(layout->isLoading.Value());
    work(after);
    before.TryComplete();
    EXPECT_TRUE(layout->isLoading.Value());
    after.TryComplete();
    EXPECT_FALSE(layout->isLoading.Value());
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, IconsLeadToSectionsAndShowWhereOneIs) {
    static int clicks = 0;
    struct Sectioned : SmallRoute {
        using SmallRoute::SmallRoute;
        Task<RouteContent> Setup() override {
            std::vector<RouteSection> sections;
            for (const char* title : {"First", "Second", "Third"}) {
                auto button = New<UI::Common::Btn>()->OnClick([] { ++clicks; })->Height(500);
                sections.emplace_back(Assets::Play.Get(), title, UI::Widgets{button});
            }
            sections.emplace_back();
            auto corner = New<UI::Common::ImgBtn>()->Icon(Assets::Play.Get())->Transform({0, 0}, {0, 0}, {0, 0}, {100, 100});
            co_return RouteContent(Sections(sections)).WithOverlays({corner});
        }
    };
    auto router = New<MainRouter>()->Activate()->Push([] { return New<Sectioned>("a"); });
    Wait(1);
    auto& layout = *router->Routes().Value()[0].route.Value()->layout;
    auto isAt = [&](float top) {
        Wait(0.4);
        return std::abs(layout.ScrollV()->View().Value().offset - top) < 1;
    };
    constexpr float SectionLength = 640;
    Vector2 quickScroll{1560, 90}, firstIcon{1560, 610}, secondIcon{1560, 550};
    device.Tap(quickScroll);
    EXPECT_TRUE(isAt(SectionLength));
    device.SavePicture("pictures/layout.png");
    device.Tap(quickScroll);
    EXPECT_TRUE(isAt(2 * SectionLength));
    device.Tap(firstIcon);
    EXPECT_TRUE(isAt(0));
    auto corner = [&](Vector2 icon) { return device.ColorAt(icon + Vector2{-27, 27}); };
    Color highlighted = corner(firstIcon);
    EXPECT_NE(corner(secondIcon), highlighted);
    device.Tap(secondIcon);
    EXPECT_TRUE(isAt(SectionLength));
    EXPECT_EQ(corner(secondIcon), highlighted);
    layout.ScrollV()->ScrollTo(9999);
    Wait(0.4);
    EXPECT_NO_THROW(device.Find(Assets::AngleUp.Get()));
    device.Tap(quickScroll);
    EXPECT_TRUE(isAt(0)) << "from the end back to the top";
    device.Tap(secondIcon);
    EXPECT_TRUE(isAt(SectionLength));
    device.Tap({800, 750});
    EXPECT_EQ(clicks, 0) << "what has been scrolled under the header can't be pressed";
    for (Vector2 place : {secondIcon, Vector2{50, 50}, {800, 750}}) {
        float before = layout.ScrollV()->View().Value().offset;
        Loop::Push({Frame::Time(), Loop::WheelEvent{place, {0, -1}}});
        EXPECT_FALSE(isAt(before)) << "the wheel moves the page also over what lies on it";
    }
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ARefreshedScreenStaysWhereItWasUntilTheUserScrolls) {
    float length = 3000;
    auto router = New<MainRouter>()->Activate()->Push([&] {
        auto route = New<SmallRoute>("a");
        route->length = length;
        return route;
    });
    Wait(0.6);
    auto layout = router->Routes().Value()[0].route.Value()->layout;
    auto offset = [&] { return layout->ScrollV()->View().Value().offset; };
    auto refresh = [&](float newLength) {
        length = newLength;
        layout->Refresh();
        Wait(0.3);
    };
    layout->ScrollV()->SetOffset(1500);
    refresh(2900);
    EXPECT_EQ(offset(), 1500);
    refresh(1500);
    float end = offset();
    EXPECT_EQ(end, layout->ScrollV()->View().Value().maxOffset);
    Loop::Push({Frame::Time(), Loop::WheelEvent{{800, 300}, {0, 3}}});
    Wait(0.5);
    EXPECT_LT(offset(), end - 100);
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ManyIconsShareThePlaceAboveTheArrow) {
    struct Sectioned : SmallRoute {
        using SmallRoute::SmallRoute;
        Task<RouteContent> Setup() override {
            std::vector<RouteSection> sections;
            for (int i = 0; i < 20; ++i) sections.emplace_back(Assets::Play.Get(), "One", UI::Widgets{New<UI::Box>()->Height(500)});
            sections.emplace_back(Assets::Link.Get(), "Last", UI::Widgets{New<UI::Box>()->Height(500)});
            co_return Sections(sections);
        }
    };
    auto router = New<MainRouter>()->Activate()->Push([] { return New<Sectioned>("a"); });
    Wait(1);
    Rect last = device.Find(Assets::Link.Get()).Place().Bounds(), arrow = device.Find(Assets::AngleDown.Get()).Place().Bounds();
    EXPECT_GT(last.y, arrow.Max().y);
    EXPECT_NEAR(last.width, last.height, 0.01f);
    device.SavePicture("pictures/layout-icons.png");
    device.Drag({800, 200}, {800, 600});  // the icons don't slide with the page, so a press on them is one
    device.Tap(last.Center());
    Wait(0.5);
    EXPECT_TRUE(device.Shows("Last"));

    // Where one unit is no whole number of pixels, places are rounded.
    Display::SetSize(1280, 720);
    auto& scroll = *router->Routes().Value()[0].route.Value()->layout->ScrollV();
    scroll.SetOffset(0);
    Wait(0.5);
    for (int i = 0; i < 15; ++i) {
        float before = scroll.View().Value().offset;
        device.TapOn(Assets::AngleDown.Get());
        Wait(0.4);
        EXPECT_GT(scroll.View().Value().offset, before + 100) << i;
    }
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ThePageFollowsTheCaretWhileOneTypes) {
    struct Written : SmallRoute {
        Ref<String> text{"first"};
        Ref<bool> isShown{true};
        Handle<UI::Common::TxtArea> area;
        using SmallRoute::SmallRoute;
        Task<RouteContent> Setup() override {
            co_return Widgets({
                New<UI::Common::Rows>()->PreferredHeight()->ShownWhile(isShown)->Children({
                    New<UI::Common::TxtArea>()->Value(text)->Self(area),
                }),
                New<UI::Box>()->Height(900),
            });
        }
    };
    Handle<Written> route;
    auto router = New<MainRouter>()->Activate()->Push([&] { return route = New<Written>("a"); });
    Wait(0.6);
    device.TapOn(String("first"));
    auto isCaretSeen = [] {
        Rect caret = Input::FocusedObject()->Get<Input::KeyReceiver>()->UpdateFocused();
        return caret.y > 0 && caret.Max().y < 700;
    };
    device.Type(std::string(30, '\n'));
    Wait(0.5);
    EXPECT_TRUE(isCaretSeen());
    auto& scroll = *route->layout->ScrollV();
    scroll.SetOffset(0);
    Wait(0.5);
    Display::SetSize(1500, 800);
    Loop::Push({device.Time(), Loop::CompositionEvent{}});
    Wait(0.5);
    EXPECT_EQ(scroll.View().Value().offset, 0) << "one may scroll away, and resize the window";
    device.Drag({800, 5}, {900, 5});
    Wait(0.5);
    EXPECT_LT(scroll.View().Value().offset, 40) << "a drag along the last line selects the next ones";
    device.Press({800, 100});
    for (float x : {800, 810, 800, 810, 800}) {
        device.Move({x, 0.5f});  // the screen's last row
        Wait(0.3);
    }
    device.Release();
    EXPECT_GT(scroll.View().Value().offset, 150) << "a drag to the edge selects no further";
    device.Type("x");
    Wait(0.5);
    EXPECT_TRUE(isCaretSeen());
    float before = scroll.View().Value().maxOffset;
    scroll.SetOffset(before);
    Input::DropFocus();
    route->area->Begin();
    Wait(0.5);
    EXPECT_EQ(scroll.View().Value().offset, before) << "one may read on until one types";
    device.Type("x");
    Wait(0.5);
    EXPECT_TRUE(isCaretSeen());
    before = scroll.View().Value().offset;
    route->isShown.Set(false);
    Wait(0.5);
    EXPECT_EQ(scroll.View().Value().offset, before) << "a hidden field has no caret";
    route->isShown.Set(true);
    router->Deactivate();
    Wait(0.1);
    route->area->Begin();
    Wait(0.5);
    EXPECT_FALSE(Input::FocusedObject()) << "a screen that has left receives no keys";
    route = nullptr;
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, TheTipToScrollOnIsShownUntilItWasFollowedOnce) {
    auto drag = [this] { device.Drag({800, 300}, {800, 500}, 20); };
    auto turnWheel = [] { Loop::Push({Frame::Time(), Loop::WheelEvent{{800, 300}, {0, -1}}}); };
    struct Case {
        const char* key;
        float length;
        std::function<void()> follow;
    };
    for (auto [key, length, follow] : {Case{"Long", 1200, drag}, Case{"Short", 100, turnWheel}}) {
        auto router = New<MainRouter>()->Activate()->Push([length] {
            auto route = New<SmallRoute>("a");
            route->length = length;
            return route;
        });
        Wait(0.6);
        auto layout = router->Routes().Value()[0].route.Value()->layout;
        for (bool isFirst : {true, false}) {
            layout->ShowPullTip(key);
            Wait(0.3);
            EXPECT_EQ(device.Shows("Tip: pull for more"), isFirst) << key;
            if (isFirst) follow();
            Wait(0.5);
            EXPECT_FALSE(device.Shows("Tip: pull for more")) << key;
        }
        router->RemoveAll();
        Wait(0.6);
    }
}

TEST_F(LayoutTest, SectionsThatChangeWhileTheScreenOpensAreShown) {
    struct Changing : SmallRoute {
        using SmallRoute::SmallRoute;
        Task<RouteContent> Setup() override {
            Spawn(Change());
            co_return Sections({MakeSection("old")});
        }
        Task<> Change() {  // after the content has been created, but before it is shown
            co_await Frame::Next();
            layout->UpdateSections({MakeSection("new")}, token);
            layout->AddSections({MakeSection("more")}, token);
        }
        static RouteSection MakeSection(const char* text) { return {nullptr, text, {New<UI::Common::Lbl>()->Text(text)->Height(50)}}; }
    };
    auto router = New<MainRouter>()->Activate()->Push([] { return New<Changing>("a"); });
    Wait(1);
    EXPECT_FALSE(device.Shows("old"));
    EXPECT_TRUE(device.Shows("new"));
    EXPECT_TRUE(device.Shows("more"));
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ManySectionsThatComeLaterNeedOneLayout) {
    struct Counting : UI::Box {
        int layouts = 0;
        void Layout() override { ++layouts; }
    };
    auto first = New<Counting>();
    auto router = New<MainRouter>()->Activate()->Push([&] { return New<SmallRoute>("a"); });
    Wait(1);
    auto& layout = *router->Routes().Value()[0].route.Value()->layout;
    layout.AddSections({{nullptr, first->Height(50)}}, {});
    first->layouts = 0;
    std::vector<RouteSection> more;
    for (int i = 0; i < 30; ++i) more.emplace_back(nullptr, New<UI::Box>()->Height(50));
    layout.AddSections(more, {});
    EXPECT_LT(first->layouts, 5);
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, APageThatWouldFillTheMemoryIsRefused) {
    struct Endless : SmallRoute {
        using SmallRoute::SmallRoute;
        Task<RouteContent> Setup() override {
            std::vector<RouteSection> sections;
            while (sections.size() < 1'000'000) sections.emplace_back(nullptr, "One", UI::Widgets{New<UI::Box>()});
            co_return Sections(sections);
        }
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("a"))->Push([] { return New<Endless>("b"); });
    Wait(1);
    EXPECT_TRUE(device.Shows("Body a"));
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, AFailingScreenRemovesItself) {
    // Fails in one of these stages: the screen's set-up, a widget's set-up, or the widget's unmounting.
    enum Stage { InSetup, InWidget, AtUnmount, Stages };
    struct BrokenWidget : UI::CompositeWidget {
        Stage stage;
        explicit BrokenWidget(Stage stage) : stage(stage) {}
        Handle<UI::Widget> Setup() override {
            if (stage == InWidget) throw Error("widget");
            OnUnmount([] { throw Error("unmount"); });
            return New<UI::Box>();
        }
    };
    struct Broken : SmallRoute {
        Stage stage;
        explicit Broken(Stage stage) : SmallRoute("b"), stage(stage) {}
        Task<RouteContent> Setup() override {
            co_await Frame::Next();
            if (stage == InSetup) throw Error("setup");
            co_return Widgets({New<UI::Box>()->Height(50), nullptr, New<BrokenWidget>(stage), New<UI::Box>()});
        }
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    for (int stage = 0; stage < Stages; ++stage) {
        router->Push([=] { return New<Broken>(static_cast<Stage>(stage)); });
        Wait(1);
        if (stage == AtUnmount) device.PressKey(Loop::Key::Escape);
        Wait(0.6);
        EXPECT_EQ(router->Routes().Value().Size(), 1) << stage;
        EXPECT_TRUE(device.Shows("Body a")) << stage;
        EXPECT_EQ(Scene::Object::Find("Canvas")->Children()[3]->Children().size(), 1u) << "only one screen is there";
    }
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, ABannerReachesOverTheScreenOrAsFarAsItsPicture) {
    using Picture = Handle<Draw::Texture>;
    struct Decorated : SmallRoute {
        Banner banner;
        explicit Decorated(Banner banner) : SmallRoute("a"), banner(std::move(banner)) {}
        Task<RouteContent> Setup() override {
            auto content = co_await SmallRoute::Setup();
            co_return content.WithBackgrounds(CreateBanner(banner));
        }
    };
    std::vector<Picture> given;
    Ref<int> source{0};
    auto get = [&](CancellationToken) {
        Completion<Picture> done;
        done.TryComplete(given.emplace_back(New<Draw::Texture>(4, 2)));
        return done.GetTask();
    };
    for (bool fullWidth : {false, true}) {
        given.clear();
        auto router = New<MainRouter>()->Activate()->Push([&] {
            return New<Decorated>(Banner{.getTexture = get, .fullWidth = fullWidth, .scrollable = true, .deps = {source}});
        });
        Wait(1);
        source.Set(source.Value() + 1);
        ASSERT_EQ(given.size(), 2);
        EXPECT_FALSE(given[0]->Exists());
        EXPECT_THROW(device.Find(given[1]), Error) << "it fades in from nothing";
        Wait(0.25);
        Scene::Object& band = device.Find(given[1]);
        EXPECT_EQ(band.Size(), (Vector2{fullWidth ? 1600.0f : 600.0f, 300}));
        EXPECT_EQ(band.Get<Scene::RawImage>()->uv.height, fullWidth ? 0.1875f : 1);
        EXPECT_FLOAT_EQ(band.GetGroup()->alpha, 0.4f);
        float top = band.Place().Bounds().Max().y;
        device.Drag({800, 300}, {800, 600}, 20);
        EXPECT_GT(band.Place().Bounds().Max().y, top + 20);
        EXPECT_LT(band.GetGroup()->alpha, 0.39f);
        router->RemoveAll();
        Wait(0.6);
        EXPECT_FALSE(given[1]->Exists());
    }
}

TEST_F(LayoutTest, ALoadingScreenReportsItsResultOrThatItWasLeft) {
    static int begun = 0;
    struct Work : LoadingRoute<int> {
        Task<int> work;
        explicit Work(Task<int> work) : work(std::move(work)) {}
        UI::Widgets GetContent() override { return {New<UI::Common::Lbl>()->Text("Own")->Height(50)}; }
        Task<int> Load() override {
            progress.Set(0.5f);
            loading.Set("Halfway");
            ++begun;
            co_return co_await work;
        }
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    std::string results;
    auto make = [&](const Completion<int>& work) {
        return [&, task = work.GetTask()] {
            return New<Work>(task)->OnNext([&](int value) { results += ToText(value).ToStd() + " "; })
                ->OnCancel([&] { results += "left "; });
        };
    };
    for (int way = 0; way < 6; ++way) {
        Completion<int> work;
        router->Push(make(work));
        Wait(0.6);
        EXPECT_TRUE(device.Shows("Own") && device.Shows("Halfway"));
        Vector2 bar = device.Find("Halfway").Place().Bounds().Center() - Vector2{0, 45};
        EXPECT_NE(device.ColorAt(bar - Vector2{20, 0}), device.ColorAt(bar + Vector2{20, 0}));
        device.Drag({800, 600}, {800, 200}, 20);
        if (way == 5) {
            device.Tap({50, 750});
            Wait(0.3);
            EXPECT_TRUE(device.Shows("Back") && !device.Shows("Refresh"));
            device.PressKey(Loop::Key::Escape);
            Wait(0.3);
        }
        if (way == 0) work.TryComplete(7);
        if (way == 1) work.TryFail(std::make_exception_ptr(Error("work")));
        Wait(0.1);
        if (way == 2) device.Tap({1550, 750});  // the back button
        else device.PressKey(Loop::Key::Escape);
        Wait(0.1);
        if (way < 4) work.TryComplete(8);  // while the screen closes
        Wait(0.5);
        if (way == 4) work.TryComplete(9);  // after it has closed
    }
    EXPECT_EQ(results, "7 0 left left left left ");
    EXPECT_EQ(begun, 6) << "work that is under way does not begin again when the screen is pulled";
    router->Push(make({}))->Push(Small("b"));
    Wait(0.6);
    router->RemoveAll();
    Wait(0.6);
    EXPECT_EQ(results, "7 0 left left left left left ") << "it was never shown, but somebody may wait for it";
}

TEST_F(LayoutTest, ALoadingScreenIsSeenWholeInEveryWindow) {
    struct Work : LoadingRoute<int> {
        Handle<UI::Widget> picture = MakePicture(560, 240, New<UI::Common::Div>());
        UI::Widgets GetContent() override { return {New<UI::Common::Div>()->Height(140), picture}; }
        Task<int> Load() override {
            loading.Set("Working");
            co_await Frame::Delay(1e9, token);
            co_return 0;
        }
    };
    for (auto [width, height, scale] : {std::tuple{1422, 800, 1.25f}, {800, 1422, 1.0f}, {960, 1080, 1.25f}}) {
        SCOPED_TRACE(width);
        Display::SetSize(width, height);
        Settings::UI::Scale.Set(scale);
        Wait(0.5);
        auto router = New<MainRouter>()->Activate()->Push([] { return New<Work>(); });
        Wait(0.6);
        EXPECT_GT(device.Find("Working").Place().Bounds().y, 50) << "the bar lies below it";
        auto work = router->Routes().Value()[0].route.Value().As<Work>();
        Rect seen = work->picture->GetObject().Place().Bounds();
        EXPECT_GT(seen.width, 100);
        EXPECT_GE(seen.x, 0);
        EXPECT_LE(seen.Max().x, width - 100) << "icons lie beside it";
        router->RemoveAll();
        Wait(0.6);
    }
}

TEST_F(LayoutTest, WhatIsCoveredTakesNoKeys) {
    int submits = 0;
    struct Form : SmallRoute {
        int& submits;
        explicit Form(int& submits) : SmallRoute("form"), submits(submits) {}
        Task<RouteContent> Setup() override {
            co_return Widgets({New<UI::Common::TxtInput>()->Value(Ref("name"))->OnSubmit([this] { ++submits; })});
        }
    };
    auto router = New<MainRouter>()->Activate()->Push([&] { return New<Form>(submits); });
    Wait(0.6);
    Handle<Route> form = router->Routes().Value()[0].route.Value();
    auto ask = [&] { Spawn(router->ShowConfirmation([] { return Dep<String>("Sure?"); })); };
    auto work = [&] { Spawn(form->Load([] { return Frame::Delay(0.3); })); };
    auto leave = [&] { router->Push(Small("next")); };
    for (const std::function<void()>& cover : {std::function<void()>(ask), std::function<void()>(work), std::function<void()>(leave)}) {
        device.TapOn(String("name"));
        submits = 0;
        device.PressKey(Loop::Key::Return);
        EXPECT_EQ(submits, 1);
        cover();
        device.PressKey(Loop::Key::Return);
        Wait(0.5);
        device.PressKey(Loop::Key::Return);
        EXPECT_EQ(submits, 1);
        if (device.Shows("Sure?")) device.TapOn("Cancel");
        Wait(0.5);
    }
    router->BackToHome();
    auto other = New<MainRouter>()->Push(Small("other"));  // such as another tab of a room
    Wait(0.6);
    device.TapOn(String("name"));
    submits = 0;
    other->RemoveAll();
    Wait(0.6);
    device.PressKey(Loop::Key::Return);
    EXPECT_EQ(submits, 1) << "what happens elsewhere ends nobody's typing";
    router->RemoveAll();
    Wait(0.6);
}

TEST_F(LayoutTest, GuardedWorkBlocksTheScreenAndEndsOnceItIsCovered) {
    struct Launcher : LoadingRoute<int> {
        Task<> stage;
        explicit Launcher(Task<> stage) : stage(std::move(stage)) {}
        UI::Widgets GetContent() override { return UI::Widgets(std::vector<Handle<UI::Widget>>()); }
        Task<int> Load() override {
            co_await BlockExit([task = stage] { return task; }, [](auto) { return Frame::Next(); });
            CheckActive();
            co_return 1;
        }
    };
    auto router = New<MainRouter>()->Activate()->Push(Small("a"));
    Wait(0.6);
    Completion<> stage;
    std::string results;
    router->Push([&, task = stage.GetTask()] {
        return New<Launcher>(task)->OnNext([&](int) { results += "next "; })->OnCancel([&] { results += "left "; });
    });
    Wait(0.6);
    device.Tap({1550, 750});  // the back button
    device.Drag({800, 600}, {800, 200}, 20);
    Wait(0.6);
    EXPECT_EQ(router->Routes().Value().Size(), 2);
    EXPECT_EQ(results, "");
    router->Push(Small("over"));
    Wait(0.6);
    stage.TryComplete();
    Wait(0.6);
    EXPECT_EQ(results, "left ");
    EXPECT_EQ(router->Routes().Value().Size(), 2);
    EXPECT_TRUE(device.Shows("Body over"));
    router->RemoveAll();
    Wait(0.6);
}
