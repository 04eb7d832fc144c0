// Whether the screens that players see most are fast: the result of a long play, and a very long list.
#include "Benchmark.h"
#include "Clients/CustomServerClient.h"
#include "Results/Results.h"
#include "Routing/Layout.h"
#include "Routing/MainRouter.h"
#include "Settings/SettingsSystem.h"
#include "UI/Common/Scroll.h"
#include "base/Frame.h"
#include "base/Workers.h"
#include "loop/FrameLoop.h"
#include "support/SampleGame.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {
namespace {

void RunFrames(int count) {
    while (--count >= 0) Loop::RunFrame(Frame::Time() + 1 / 60.0);
}

// Including its graphs.
const Benchmark result("screens/result-of-10000-judgments", [](Race& race) {
    StartedApp app;
    Settings::SettingsSystem::RemoveTip("LevelPlayResult");
    SampleGame game;
    auto play = New<Runtimes::Level::Play::LevelPlayRuntime>(game.MakeSetup(game.Levels()[0]));
    play->Prepare();
    for (int i = 0; i < 10'000; ++i) {
        float late = std::sin(static_cast<float>(i)) * 0.05f;
        play->Context().state.inputs.push_back({static_cast<float>(i % 4), late, static_cast<float>(i % 3), late * 1000});
    }
    race.Run([&] {
        auto router = New<Routing::MainRouter>()->Activate()->Push([&] { return Routes::PlayResult(play); });
        RunFrames(30);
        Workers::Stop();  // waits until all work is done
        RunFrames(2);
        router->RemoveAll();
        while (!router->Routes().Value().IsEmpty()) RunFrames(1);
    }, {{"limit", 50e-3}});
    play->Dispose();
});

class LevelList {
public:
    // All in one page, without pictures to wait for.
    LevelList(StartedApp& app, int levels) {
        Testing::Json level = Testing::Content().MakeItem("levels", "level"), items = Testing::Json::array();
        level["cover"] = {{"hash", ""}, {"url", ""}};
        for (int i = 0; i < levels; ++i) {
            level["name"] = "level-" + std::to_string(i);
            items.push_back(level);
        }
        server_.Serve("/vantrel/levels/list", {200, Testing::Json{{"pageCount", 1}, {"items", items}}.dump()});
        auto source = New<Clients::CustomServerClient>(nullptr, String(server_.Address()));
        router_->Activate()->Push([=] { return Routes::ItemList({Core::ItemType::Level, source, {}}); });
        app.device.WaitFor("#level-1");
        WaitForTransition(router_->Deactivate());
    }
    // Meanwhile, only this list is on the screen.
    void Scroll(int frames) {
        WaitForTransition(router_->Activate());
        auto scroll = router_->Routes().Value()[0].route.Value()->layout->ScrollV();
        for (; frames > 0; --frames) {
            scroll->SetOffset(offset_ = offset_ < 20'000 ? offset_ + 15 : 1000);
            RunFrames(1);
        }
        WaitForTransition(router_->Deactivate());
    }

private:
    static void WaitForTransition(const Handle<Routing::Router>& router) {
        while (router->IsInTransition()) RunFrames(1);
    }

    Testing::LocalServer server_;
    Handle<Routing::Router> router_ = New<Routing::MainRouter>();
    float offset_ = 1000;
};

const Benchmark scrolling("screens/scroll-10000-levels", [](Race& race) {
    StartedApp app;
    LevelList many(app, 10'000), few(app, 100);
    race.Run([&] { many.Scroll(300); }, {{"100-levels", [&] { few.Scroll(300); }}});
});

}  // namespace
}  // namespace Vantrel::Benchmarks
