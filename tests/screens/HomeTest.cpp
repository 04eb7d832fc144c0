#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "AppData/Collections.h"
#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "Home/CleanRepository.h"
#include "Home/Home.h"
#include "Home/TitleTheme.h"
#include "Logging/LoggingSystem.h"
#include "Resources/Cache.h"
#include "Resources/Repository.h"
#include "Routing/MainRouter.h"
#include "Settings/Settings.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "draw/Picture.h"
#include "loop/Display.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace std::literals;

namespace {

struct HomeTest : testing::Test {
    StartedApp app;
    Device& device = app.device;
    Testing::ContentServer& server = app.hosts.server;

    // Waits until the screen has come to rest, then goes back.
    void GoBack() {
        device.Advance(1);
        device.TapOn(Assets::AngleLeft.Get());
    }
    std::string ShownThemes() const { return Files::ReadLatest(app.hosts.folder / "Misc/Title").value_or(""); }
    void ServeInfo(const std::string& version, std::initializer_list<const char*> themes) {
        app.hosts.ServeInfo(version, themes, version.c_str());
        auto update = Content::ContentSystem::UpdateContent({});
        device.WaitUntil([&] { return update.IsDone(); });
        update.Result();
    }
};

TEST_F(HomeTest, ANewPlayerComesFromTheTitleOverTheFirstStepsToTheHomeMenu) {
    server.Serve("/list.json", {200, R"([{"name":"de","title":"Deutsch"}])"});
    server.Serve("/de.json",
        {200, R"([{"key":"Common.Next","value":"Weiter"},{"key":"Title.TapToStart","value":"Los geht's"}])"});

    Routes::StartTitle();
    EXPECT_EQ(ShownThemes(), R"({"value":["000001"]})");
    device.Advance(3.4);
    device.Tap({700, 400});  // too early
    device.WaitUntil([] {
        auto logs = Logging::LoggingSystem::Logs();
        return std::ranges::any_of(logs, [](auto& line) { return line.View().contains("Cleaned repository"); });
    });
    device.WaitAndTap("Tap to Start");
    device.WaitFor("Deutsch");

    GoBack();
    device.WaitAndTap("Tap to Start");
    EXPECT_EQ(ShownThemes(), "");
    device.WaitAndTap("Deutsch");
    device.WaitAndTap("Weiter");
    device.WaitFor("Dark");
    EXPECT_TRUE(Settings::Global::IsNewPlayer.Value());
    device.WaitAndTap("Weiter");
    device.TapOn("Weiter");
    device.WaitFor("Play");
    EXPECT_FALSE(Settings::Global::IsNewPlayer.Value());
    device.Advance(1);
    Canvas::CanvasSystem::SetBackgroundImage(Draw::MakeTexture({1, 1, {255, 255, 255, 255}}));
    EXPECT_LT(device.ColorAt({5, 400}).r, 0.6f) << "behind the menus, a picture is not as bright as on the title";

    GoBack();
    device.WaitAndTap("Los geht's");
    device.WaitFor("Play");
}

TEST_F(HomeTest, TheTitlesCircleFitsIntoAnUprightWindow) {
    Display::SetSize(800, 1422);
    Routes::StartTitle();
    device.WaitFor("Tap to Start");
    EXPECT_EQ(device.Find(Assets::Backdrop.Get()).Place().Bounds(), (Rect{0, 311, 800, 800}));
}

TEST_F(HomeTest, TitlesShowEveryThemeOnHandBeforeOneComesBack) {
    ServeInfo("1.0.0", {"A", "B", "C", "D", "E"});
    for (const char* name : {"A", "C", "E"}) {
        Files::Write(AppData::Repository::GetPath(AppData::Repository::GetHash(name)).ToStd(), name);
    }
    server.TakeLines();
    std::set<std::string> names;
    for (size_t length : {1, 2, 3, 1}) {
        Routes::TitleTheme::Pick();
        auto shown = Testing::Json::parse(ShownThemes())["value"];
        EXPECT_EQ(shown.size(), length);
        names.insert(shown.back().get<std::string>());
    }
    EXPECT_EQ(names, (std::set{"A"s, "C"s, "E"s}));
    device.WaitUntil([&] { return !server.Requests().empty(); });
}

TEST_F(HomeTest, WhatWasNotUsedForLongestMakesRoom) {
    auto write = [&](char name, int megabytes, int day) {
        std::string path = AppData::Repository::GetPath(std::string(40, name)).ToStd();
        Files::Write(path, "");
        std::filesystem::resize_file(path, int64_t(megabytes) << 20);
        timespec times[2] = {{86400 * day, 0}, {0, UTIME_OMIT}};
        utimensat(AT_FDCWD, path.c_str(), times, 0);
        return path;
    };
    std::string kept = write('a', 200, 1), oldest = write('b', 60, 2), middle = write('c', 50, 3), last = write('d', 30, 4);
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine", .bannerHash = std::string(40, 'a')});
    Settings::Repository::AutoCleanSize.Set(100);
    for (char name : {'b', 'c'}) AppData::Cache::Set(std::string(1, name), std::string(40, name), "1", nullptr);

    CancellationSource left;
    left.Cancel();
    for (auto token : {left.Token(), CancellationToken()}) {
        EXPECT_TRUE(Files::Exists(oldest));
        auto cleaning = Routes::CleanRepository(token);
        device.WaitUntil([&] { return cleaning.IsDone(); });
        cleaning.Result();
    }
    EXPECT_FALSE(Files::Exists(oldest));
    for (auto& path : {kept, middle, last}) EXPECT_TRUE(Files::Exists(path));
    EXPECT_FALSE(AppData::Cache::TryGet("b"));
    EXPECT_TRUE(AppData::Cache::TryGet("c"));
    auto logs = Logging::LoggingSystem::Logs();
    EXPECT_TRUE(std::ranges::any_of(logs, [](auto& line) { return line.ToStd().ends_with("Cleaned repository: removed=1"); }));
}

TEST_F(HomeTest, TheMenuOpensEachOfItsScreens) {
    Settings::SettingsSystem::RemoveTip("CustomServerHelp");
    app.hosts.SignIn();
    auto router = New<Routing::MainRouter>()->Activate()->Push(Routes::Home);
    device.WaitUntil([&] {  // the user may have changed the profile on another device
        return std::ranges::any_of(server.TakeLines(), [](auto& line) { return line.ends_with("/user/info"); });
    });
    constexpr std::pair<const char*, const char*> Ways[] = {
        {"Play", "Custom Servers"}, {"Account", "Sign out"}, {"Link", "Enter text link..."}, {"About", "Support"},
    };
    for (auto& [button, text] : Ways) {
        device.WaitAndTap(button);
        device.WaitFor(text);
        GoBack();
    }
    for (bool isFirstTime : {true, false}) {
        device.WaitAndTap("Settings");
        if (isFirstTime) device.WaitAndTap("Ok");  // closes the tip
        device.WaitFor("Graphics");
        device.Advance(1);
        EXPECT_FALSE(device.Shows("Ok"));
        GoBack();
    }
}

TEST_F(HomeTest, EachNewVersionIsToldOfOnce) {
    app.hosts.ServeInfo("1.1.5", {}, "first");
    app.Restart();
    device.WaitUntil([] { return bool(Content::ContentSystem::Info().Get()); });
    auto router = New<Routing::MainRouter>()->Activate()->Push(Routes::Home);
    // Leaves the menu and returns to it, which asks for the latest version. The answer has come when its theme is known.
    auto comeBack = [&, visits = 0](const char* version) mutable {
        device.WaitAndTap("About");
        device.WaitFor("A Letter from the Developer");
        std::string theme = "Visit " + std::to_string(++visits);
        app.hosts.ServeInfo(version, {theme.c_str()}, theme.c_str());
        GoBack();
        device.WaitFor("Play");
        device.WaitUntil([&] { return bool(Content::ContentSystem::FindTheme("theme-" + theme)); });
        device.Advance(1);
    };
    comeBack("1.1.5");
    EXPECT_FALSE(device.Shows("Update Available"));
    ServeInfo("1.2.0", {});
    device.WaitAndTap("About");
    device.WaitFor("A Letter from the Developer");
    server.Hold("/info.json");
    GoBack();
    device.WaitUntil([&] { return server.Held() == 1; });
    device.Advance(1);
    router->Deactivate();  // as when a level begins meanwhile
    device.Advance(1);
    server.Release("/info.json");
    device.Advance(1);
    router->Activate();
    device.WaitAndTap("Cancel");
    device.Advance(1);
    comeBack("1.2.0");
    EXPECT_FALSE(device.Shows("Update Available"));
    comeBack("1.3.0");
    device.WaitAndTap("Open");
    device.WaitUntil([] { return Loop::OpenedOutside() == "https://vantrel.example/"; });
}

TEST_F(HomeTest, TellsOfTheProgram) {
    server.Serve("/contributors.json", {200, R"(["Ann","Bob"])"});
    auto router = New<Routing::MainRouter>()->Activate()->Push(Routes::About);
    device.WaitAndTap("Email");
    std::string line = "%0A" + std::string(50, '-');
    EXPECT_EQ(Loop::OpenedOutside(), "mailto:support@vantrel.example?body=" + line.substr(3) +
        "%0AVersion%3A%201.1.5%0APlatform%3A%20Linux%0AAccount%3A%20-" + line);
    device.TapOn(Assets::Localization.Get());
    device.WaitFor("Ann\nBob");
    device.TapOn(Assets::Letter.Get());
    device.Advance(1);
    device.TapOn(Assets::Copy.Get());
    EXPECT_TRUE(Loop::GetClipboard().starts_with("Hello, I'm Corvin"));

    std::string words(230, 'w');
    Log(LogLevel::Log, words);
    Log(LogLevel::Log, words + "and so on, as long as it takes");
    router->Push(Routes::DiagnosticLogs);
    device.WaitAndTap("Copy");
    auto logs = Logging::LoggingSystem::Logs();
    EXPECT_TRUE(device.Shows(logs[1]));
    EXPECT_TRUE(device.Shows(Join(logs[0].View().substr(0, 256), "...")));
    EXPECT_TRUE(Loop::GetClipboard().starts_with(Join(logs[0], "\n\n", logs[1], "\n\n").View()));
}

}  // namespace
