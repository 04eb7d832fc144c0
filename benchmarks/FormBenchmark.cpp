// Whether a long form opens without a noticeable delay in any frame.
#include "Assets/Assets.h"
#include "Benchmark.h"
#include "Browsing/Forms.h"
#include "Json/Json.h"
#include "Routing/MainRouter.h"
#include "Settings/SettingsSystem.h"
#include "base/Frame.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {

static Shared<Core::Server::ServerForm> MakeForm(int fields) {
    Testing::Json options = Testing::Json::array();
    for (int i = 0; i < fields; ++i) {
        options.push_back({{"type", "slider"}, {"query", std::to_string(i)}, {"name", "Number " + std::to_string(i)},
            {"required", false}, {"def", 1}, {"min", 0}, {"max", 10}, {"step", 1}});
    }
    Testing::Json form{{"type", "long"}, {"title", "Long"}, {"requireConfirmation", false}, {"options", options}};
    return Json::Deserialize<Core::Server::ServerForm>(form.dump());
}

// Measures the longest frame while the screen opens, in the best of several tries.
static void OpenOften(Race& race, const Routing::MakeRoute& make, int widgets) {
    using Clock = std::chrono::steady_clock;
    auto smoothest = Clock::duration::max();
    auto open = [&] {
        auto longest = Clock::duration::zero();
        auto router = New<Routing::MainRouter>()->Activate()->Push(make);
        for (int frame = 0; frame < 200; ++frame) {
            auto start = Clock::now();
            Loop::RunFrame(Frame::Time() + 1 / 60.0);
            longest = std::max(longest, Clock::now() - start);
        }
        if (UI::Widget::Live() < widgets) throw Error("The rows are not there");
        smoothest = std::min(smoothest, longest);
        router->RemoveAll();
        while (!router->Routes().Value().IsEmpty()) Loop::RunFrame(Frame::Time() + 1 / 60.0);
    };
    race.Run(open, {{"limit", 100e-3}});
    if (smoothest > std::chrono::milliseconds(16)) throw Error("A form holds up a frame");
}
static const Benchmark settings("screens/settings", [](Race& race) {
    StartedApp app;
    Display::SetRefreshRates(60, {60, 120});
    Settings::SettingsSystem::RemoveTip("Settings");
    OpenOften(race, Routing::GetScreens().settings, 500);
});
static const Benchmark form("screens/form-of-100-fields", [](Race& race) {
    StartedApp app;
    OpenOften(race, [form = MakeForm(100)] {
        Routes::FormsRoute::Purpose purpose{Assets::Plus, "Purpose", Assets::Plus, Assets::Plus, {}, Assets::Check, "Send"};
        return New<Routes::FormsRoute>(purpose, Routes::FormsContent{{form}, {}, nullptr});
    }, 1000);
});

}  // namespace Vantrel::Benchmarks
