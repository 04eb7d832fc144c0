#include <gtest/gtest.h>

#include "Routing/MainRouter.h"
#include "Settings/Pickers.h"
#include "Settings/Settings.h"
#include "Theme/ContentSystem.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

struct PickersTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;
    Handle<Routing::Router> router = New<Routing::MainRouter>();

};

TEST_F(PickersTest, ALanguageChangesTheTextsOfTheOpenScreen) {
    server.Serve("/list.json", {200, R"([null,{"name":"de","title":"Deutsch"},{"name":"fr","title":"Français"}])"});
    server.Serve("/de.json", {200, R"([{"key":"Routes.SelectLocalization.Title","value":"Sprache wählen"}])"});
    std::vector<String> chosen;
    router->Activate()->Push([&] {
        return Routes::SelectUILocalization()->OnNext([&](const Routes::Language& now) { chosen.push_back(now ? now->name : "none"); });
    });
    device.WaitAndTap("Français");  // the host has no such translation
    device.WaitAndTap("Cancel");
    device.WaitUntil([&] { return chosen.size() == 1; });
    EXPECT_EQ(Settings::UI::Localization.Get().name, "en");
    device.WaitAndTap("Deutsch");
    device.WaitFor("Sprache wählen");
    EXPECT_EQ(Settings::UI::Localization.Get().name, "de");
    EXPECT_EQ(chosen, (std::vector<String>{"none", "de"}));
}

TEST_F(PickersTest, WhoHasLeftBehindAnErrorChoosesNothing) {
    server.Serve("/list.json", {200, R"([{"name":"de","title":"Deutsch"}])"});
    bool isDone = false;
    router->Activate()->Push([&] { return Routes::SelectUILocalization()->OnNext([&](const Routes::Language&) { isDone = true; }); });
    device.WaitAndTap("Deutsch");
    device.WaitFor("Cancel");
    device.Advance(1);
    router->RemoveAll();
    device.Advance(1);
    EXPECT_FALSE(isDone || device.Shows("Cancel"));
}

TEST_F(PickersTest, AThemeIsUsedOnceItsBackgroundIsThere) {
    app.hosts.ServeInfo("1.0.0", {"Red"}, "new");
    auto update = Content::ContentSystem::UpdateContent({});
    device.WaitUntil([&] { return update.IsDone(); });
    String before = Settings::UI::Theme.Get();
    router->Activate()->Push([] { return Routes::SelectTheme(); });
    device.WaitAndTap("Red");
    device.WaitAndTap("Cancel");
    device.Advance(1);
    EXPECT_EQ(Settings::UI::Theme.Get(), before);
    server.Serve("/background", {200, "a picture"});
    device.WaitAndTap("Red");
    device.WaitUntil([] { return Settings::UI::Theme.Get() == "Red"; });
}

TEST_F(PickersTest, WhoHasChosenAThemeOnTheWaySeesHowToGoOn) {
    app.hosts.ServeInfo("1.0.0", {"A", "B", "C", "D", "E", "F"}, "new");
    auto update = Content::ContentSystem::UpdateContent({});
    device.WaitUntil([&] { return update.IsDone(); });
    router->Activate()->Push([] { return Routes::SelectTheme()->OnNext([] {}); });
    server.Serve("/background", {200, "a picture"});
    device.WaitFor("A");
    device.Advance(1);
    EXPECT_FALSE(device.Shows("Next"));
    device.TapOn("A");
    device.WaitFor("Next");
}

}  // namespace
