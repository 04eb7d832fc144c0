// The screens for random walks through the program (WalkTest.cpp). Each shows a page of the gallery, and has buttons for
// everything that a screen can open, including plays of the sample game.
#pragma once
#include "Assets/Assets.h"
#include "Results/Results.h"
#include "Routing/LoadingRoute.h"
#include "Routing/MainRouter.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Texts.h"
#include "UI/Popup/PopupExtensions.h"
#include "gallery/Gallery.h"
#include "support/SampleGame.h"

namespace Vantrel::Walk {

// Answers of servers come at different times, so a walk through their screens cannot be repeated. They are included only if
// WALK is set.
inline bool IsRepeatable(const std::string& page) { return !page.starts_with("server-") || std::getenv("WALK"); }

using namespace Routing;
using namespace UI::Common;
using Runtimes::Level::Play::LevelPlayRuntime;

[[clang::no_destroy]] inline Handle<Runtimes::Runtime> run;
inline bool isLoading = false;  // the next run

// Hides the screens until the run ends.
inline Task<> ShowRun(Handle<Router> router, std::function<Task<>(Action onExit)> start) {
    router->Deactivate();
    co_await router->CurrentTransition();
    Completion<> left;
    auto end = left.GetTask();
    co_await start([left] { left.TryComplete(); });
    co_await end;
    std::exchange(run, nullptr)->Dispose();
    router->Activate();
}

inline Task<> Play(int level, bool hasSound, Action onExit) {
    isLoading = true;
    SampleGame game;
    auto files = std::make_shared<TempContainer>();
    auto setup = game.MakeSetup(game.Levels()[level]);
    if (hasSound) co_await SampleGame::LoadSounds(&game, &setup, files.get());
    auto play = New<LevelPlayRuntime>(std::move(setup));
    run = play;
    play->screens = Routes::MakePlayScreens(*play);
    play->launchAgain = onExit;
    play->Prepare();
    isLoading = false;
    co_await play->Start([onExit, files](int, Core::GameplayResult) { onExit(); });
}

inline Task<> StartPage(Gallery::StartRun start, Action onExit) {
    run = start(onExit);
    co_return;
}

// A loading screen that the user may leave at any moment.
struct Work : LoadingRoute<int> {
    UI::Widgets GetContent() override { return {New<Lbl>()->Text("Work")->Height(50)}; }
    Task<int> Load() override {
        co_await Frame::Delay(0.3, token);
        CheckActive();
        co_await BlockExit([] { return Frame::Delay(0.3); }, [](auto) { return Frame::Next(); });
        co_return 1;
    }
};

inline Dep<String> MessageText() { return "What there is to say\n\nhttps://levels.example/new"; }

struct Screen : Route, IStep<int> {
    String page;
    explicit Screen(String page) : page(std::move(page)) {}
    Handle<Draw::Texture> MenuIcon() override { return Assets::Level; }
    String DefaultMenuTitle() override { return page; }

    // Like a save that fails after the user has moved on.
    static Task<> SayLater(Handle<Router> router) {
        co_await Frame::Delay(1.5);
        co_await UI::Popup::ShowErrorCancel(router, MessageText);
    }
    UI::Widgets MakeButtons() {
        std::vector<Handle<UI::Widget>> buttons;
        auto add = [&](const String& title, auto click) {
            buttons.push_back(New<LblBtn>()->Title(title)->Width(180)->Height(50)->OnClick(click));
        };
        add("next", [this] { onNext(1); });
        add("later", [this] { return SayLater(router); });
        add("confirm", [this] { Spawn(router->ShowConfirmation(MessageText)); });
        add("retry", [this] { Spawn(router->ShowErrorRetry(MessageText)); });
        add("account", [this] { Spawn(router->ShowAccountError(MessageText)); });
        add("success", [this] { router->ShowSuccess(MessageText); });
        add("tip", [this] { UI::Popup::ShowTip(router, "Walk", MessageText); });
        add("pull tip", [this] { layout->ShowPullTip("Pull"); });
        add("refresh", [this] { layout->Refresh(); });
        add("remove", [this] { router->Remove(id); });
        add("load", [this] { Spawn(Load([] { return Frame::Delay(0.4); })); });
        add("add", [this] { layout->AddSections({{Assets::Play.Get(), "More", MakeButtons()}}, token); });
        add("update", [this] { layout->UpdateSections({{Assets::Play.Get(), "New", MakeButtons()}}, token); });
        add("chain", [this] {
            StepChain(router).Step([] { return New<Work>(); }).Step([] { return New<Screen>("last"); }).CompleteAndBackTo(id);
        });
        for (int i = 0; i < 4; ++i) add(Format("level {0}", i), [this, i] {
                Spawn(ShowRun(router, [i](const Action& onExit) { return Play(i % 2, i > 1, onExit); }));
            });
        for (auto& [name, entry] : Gallery::Pages()) {
            if (!IsRepeatable(name) || entry.seconds) continue;  // the title leads out of the walk
            if (entry.makeScreen) add(name, [this, open = entry.makeScreen] { router->Push(open); });
            else if (entry.startRun) add(name, [this, start = entry.startRun] {
                Spawn(ShowRun(router, [start](const Action& onExit) { return StartPage(start, onExit); }));
            });
            else if (name != "play") add(name, [this, name] { router->Push([name] { return New<Screen>(name); }); });
        }
        return {New<Grd>()->CellWidth(180)->Gap(10)->Children(buttons)};
    }
    Task<RouteContent> Setup() override {
        co_await Frame::Delay(0.05, token);
        auto shown = Gallery::Pages().find(page.ToStd());
        Handle<UI::Widget> top;
        if (shown != Gallery::Pages().end()) top = shown->second.make()->Height(360);
        co_return Sections({{Assets::Control.Get(), page, {top, MakeButtons()[0]}}});
    }
};

}  // namespace Vantrel::Walk
