#include <gtest/gtest.h>

#include "Assets/Assets.h"
#include "Clients/CustomServerClient.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Routing/MainRouter.h"
#include "loop/FrameLoop.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct FirstRoute : Routing::Route {
    Handle<Draw::Texture> MenuIcon() override { return Assets::Play; }
    Task<Routing::RouteContent> Setup() override { co_return Widgets({}); }
};

struct LinksTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> router = New<Routing::MainRouter>()->Main(true)->Activate()->Push([] { return New<FirstRoute>(); });
    std::string place = "vantrel" + server.Address().substr(4);

    ~LinksTest() override {
        router->RemoveAll();
        device.Advance(1);
    }

    LinksTest() { WaitForScreens(0); }
    // As from a text of this source.
    void OpenFromText(const std::string& path, const Handle<Counted>& from) {
        auto link = DeepLink::DeepLinkUtils::Parse(place + path, false);
        Routing::GetScreens().openServerLink(link, server.Address() + path, router, from);
    }
    // Above the first.
    void WaitForScreens(int count) {
        device.WaitUntil([&] { return router->Routes().Value().Size() == count + 1 && !router->IsInTransition(); });
    }
};

TEST_F(LinksTest, LeadToScreensOverTheirServersPage) {
    for (auto [path, screens, document, queries] : {
             std::tuple{"", 1, "/info", ""},
             {"/levels/info?type=new", 2, "/levels/info", "&type=new"},
             {"/levels/list?page=0&keywords=a%20b", 2, "/levels/list", "&keywords=a%20b&page=0"},
             {"/levels/some%20level", 2, "/levels/some%20level", ""},
         }) {
        Loop::SendMessage("ReceiveDeepLink", place + path);
        WaitForScreens(screens);
        std::string asked = Format("GET /vantrel{0}?localization=en&fallbackLocalization=en{1}", document, queries).ToStd();
        device.WaitUntil([&] {
            auto lines = server.TakeLines();
            return std::ranges::find(lines, asked) != lines.end();
        });
        router->BackToHome();
        WaitForScreens(0);
    }
}

TEST_F(LinksTest, InTextsOpenHereOnlyWhereThereIsAServer) {
    auto same = New<Clients::CustomServerClient>(nullptr, String(server.Address()));
    OpenFromText("/levels/info", same);
    WaitForScreens(1);

    OpenFromText("/levels/info", nullptr);
    WaitForScreens(3);

    server.SetVersion("");
    server.Serve("/vantrel/info", {404});
    OpenFromText("", nullptr);
    device.WaitUntil([&] { return Loop::OpenedOutside() == server.Address() + "/"; });
    WaitForScreens(3);
}

}  // namespace
