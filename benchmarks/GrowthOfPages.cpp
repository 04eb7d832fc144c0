// Whether the time for pages from strangers grows only linearly with their size.
#include "Animation/AnimationSystem.h"
#include "Assets/Assets.h"
#include "Benchmark.h"
#include "Browsing/Forms.h"
#include "Clients/CustomServerClient.h"
#include "Details/ItemDetails.h"
#include "Json/Json.h"
#include "Routing/MainRouter.h"
#include "base/Frame.h"
#include "loop/FrameLoop.h"
#include "support/ContentServer.h"
#include "support/StartedApp.h"
#include "text/TextLayout.h"

namespace Vantrel::Benchmarks {
namespace {

using Testing::Json;

void RunFrame() { Loop::RunFrame(Frame::Time() + 1 / 60.0); }

// Opens a screen, waits until no more widgets appear, and closes it.
void OpenAndClose(const Routing::MakeRoute& make, int widgets) {
    auto router = New<Routing::MainRouter>()->Activate()->Push(make);
    for (int resting = 0, live = 0; resting < 10; ++resting) {
        RunFrame();
        bool isGrowing = std::exchange(live, UI::Widget::Live()) != live;
        if (isGrowing || live < widgets) resting = 0;
    }
    router->RemoveAll();
    while (router->IsInTransition()) RunFrame();
}

Json MakeOption(int number) {
    return {{"type", "toggle"}, {"query", std::to_string(number)}, {"name", "One"}, {"required", false}, {"def", true}};
}
Shared<Core::Server::ServerForm> MakeForm(int options) {
    Json form{{"type", "long"}, {"title", "Long"}, {"requireConfirmation", false}, {"options", Json::array()}};
    for (int i = 0; i < options; ++i) form["options"].push_back(MakeOption(i));
    return Vantrel::Json::Deserialize<Core::Server::ServerForm>(form.dump());
}
auto OpenForms(const Array<Shared<Core::Server::ServerForm>>& forms, int widgets) {
    return [=] {
        OpenAndClose([=] {
            Routes::FormsRoute::Purpose purpose{Assets::Plus, "Purpose", Assets::Plus, Assets::Plus, {}, Assets::Check, "Send"};
            return New<Routes::FormsRoute>(purpose, Routes::FormsContent{forms, {}, nullptr});
        }, widgets);
    };
}

const Benchmark forms("growth/forms", [](Race& race) {
    StartedApp app;
    race.Grow(40, [](int size) { return OpenForms(std::vector(static_cast<size_t>(size), MakeForm(1)), 10 * size); });
});
const Benchmark options("growth/options-of-a-form", [](Race& race) {
    StartedApp app;
    race.Grow(100, [](int size) { return OpenForms({MakeForm(size)}, 5 * size); });
});

Json MakeItemSections(int count) {
    Json section{{"title", "One"}, {"description", "Words"}, {"itemType", "post"}, {"items", Json::array()}};
    return std::vector(static_cast<size_t>(count), section);
}
const Benchmark info("growth/sections-of-items", [](Race& race) {
    StartedApp app;
    Testing::ContentServer server;
    auto source = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    race.Grow(40, [&](int size) {
        Testing::Answer page{200, Json{{"sections", MakeItemSections(size)}}.dump()};
        return [=, &server] {
            server.Serve("/vantrel/posts/info", page);
            OpenAndClose([=] { return Routes::ItemInfo(Core::ItemType::Post, source, nullptr, nullptr); }, 5 * size);
        };
    });
});
const Benchmark details("growth/sections-of-details", [](Race& race) {
    StartedApp app;
    Testing::ContentServer server;
    auto source = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    race.Grow(70, [&](int size) {
        Json page = Testing::Content::Sample().documents["vantrel/skins/test-skin"];
        page["sections"] = MakeItemSections(size);
        std::string name = std::to_string(size);
        server.Serve("/vantrel/skins/" + name, {200, page.dump()});
        return [=] {
            OpenAndClose([=] {
                return Routes::ItemDetails({Core::ItemType::Skin, String(name), Ref(Shared<Core::IItem>()), source, nullptr});
            }, 5 * size);
        };
    });
});

const Benchmark marks("growth/marks-on-a-letter", [](Race& race) {
    race.Grow(1000, [](int size) {
        std::string letter = "a";
        for (int i = 0; i < size; ++i) letter += "\u0301";
        // A new text each time, since layouts are cached.
        return [letter, run = 0]() mutable { Keep(Text::LayOut(Join(std::to_string(++run), letter))); };
    });
});

const Benchmark tweens("growth/tweens", [](Race& race) {
    StartedApp app;
    race.Grow(300, [](int size) {
        return [owners = std::vector<Handle<Counted>>(static_cast<size_t>(size))]() mutable {
            for (auto& owner : owners) {
                owner = New<Counted>();
                Spawn(Animation::AnimationSystem::Tween(owner, nullptr, [](float) {}, Animation::Easing::Linear, 0, 1, 0));
            }
            RunFrame();
        };
    });
});

}  // namespace
}  // namespace Vantrel::Benchmarks
