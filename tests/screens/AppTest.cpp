#include <gmock/gmock.h>

#include <filesystem>

#include "Animation/AnimationSystem.h"
#include "App.h"
#include "Devices/CameraSystem.h"
#include "Devices/TouchSystem.h"
#include "I18n/Common.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Logging/LoggingSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Routing/Screens.h"
#include "files/Files.h"
#include "loop/FrameLoop.h"
#include "support/FullDisk.h"
#include "support/StartedApp.h"

using namespace Vantrel;

namespace {

class AppTest : public testing::Test {
protected:
    MakersHosts hosts;
    static std::function<void()>& Title() { return Routing::GetScreens().startTitle; }
};

}  // namespace

TEST_F(AppTest, StartsEverySystemAndThenTheTitle) {
    Files::Write(hosts.folder / "Temp/old/file", "left by an earlier run");
    Device device;
    bool isOpen = false;
    Title() = [&] { isOpen = true; };
    auto start = App::Main();
    EXPECT_FALSE(isOpen);
    device.WaitUntil([&] { return start.IsDone(); });
    start.Result();
    EXPECT_TRUE(isOpen);

    std::set<std::string> temporary;
    for (auto& entry : std::filesystem::recursive_directory_iterator(hosts.folder / "Temp")) {
        temporary.insert(entry.is_directory() ? "folder" : entry.path().filename().string());
    }
    EXPECT_EQ(temporary, (std::set<std::string>{"folder", "BgmMain.mp3", "BgmStart.mp3"}));
    EXPECT_THAT(Logging::LoggingSystem::Logs().back().ToStd(),
        testing::MatchesRegex("\\[[0-9]+\\.[0-9]{3}:Log\\] Logging system initialized: version=1\\.1\\.5 platform=Linux"));
}

TEST_F(AppTest, KeepsWhatItCouldNotReadUntilTheUserChangesIt) {
    std::vector<std::string> paths;
    for (const char* name :
        {"AppData/User", "AppData/Blacklist", "AppData/Cache", "AppData/CustomServers", "AppData/Collections",
            "AppData/Login", "Settings/Bools", "Settings/Ints", "Settings/Floats", "Settings/Strings",
            "Settings/MultiValues", "Settings/Visibilities", "Settings/Localizations", "Settings/Tips"}) {
        Files::Write(paths.emplace_back(hosts.folder / name), "damaged");
    }
    // A new translation and a new address of the sample server change defaults during the start.
    hosts.server.Serve("/en.json", {200, R"([{"key":"Common.Grade","value":"Note"}])"});
    Product product = Product::Current();
    product.sampleServer = hosts.server.Address();
    Product::Replace(product);
    Device device;
    Title() = [] {};
    auto start = App::Main();
    device.WaitUntil([&] { return start.IsDone(); });
    device.WaitUntil([] { return I18n::Common.Grade.Value() == "Note"; });
    I18n::Common.Grade.Ref().Set("Grade");
    Files::FinishWrites();
    for (auto& path : paths) EXPECT_TRUE(Files::Exists(path) && Files::Read(path) == "damaged") << path;
}

TEST(FrameTest, MovesAnimationsThenTakesTouchesThenPaintsAndThenAsksScreens) {
    StartedApp app;
    constexpr Color Red{1, 0, 0};
    auto touches = [] { return Touch::TouchSystem::Touches().size(); };
    size_t seenByTween = 9, seenByScreen = 9;
    Spawn(Animation::AnimationSystem::Tween(nullptr, nullptr, [&](float) {
        seenByTween = touches();
        Camera::CameraSystem::SetTo(Red);
    }, Animation::Easing::Linear, 0, 1, 0));
    Watch(Lifecycle::LifecycleSystem::Time(), [&] {
        seenByScreen = touches();
        EXPECT_EQ(Camera::CameraSystem::BackgroundColor(), Red);
    });
    app.device.Press({9, 9});
    EXPECT_EQ(seenByTween, 0u);
    EXPECT_EQ(seenByScreen, 1u);
}

TEST_F(AppTest, StartsWithAFullDiskSoThatTheUserCanMakeRoom) {
    Device device;
    bool isOpen = false;
    Title() = [&] { isOpen = true; };
    FullDisk full;
    auto start = App::Main();
    device.WaitUntil([&] { return start.IsDone(); });
    start.Result();
    EXPECT_TRUE(isOpen);
    device.Advance(3);  // without music
}

TEST_F(AppTest, ASecondStartHandsItsLinkToTheFirst) {
    int titles = 0;
    Title() = [&] {
        Watch(Lifecycle::LifecycleSystem::PendingLink(), [] { Loop::Quit(); });
        if (++titles == 1) EXPECT_EQ(App::Run("vantrel://levels/1"), 0);
    };
    EXPECT_EQ(App::Run(""), 0);
    EXPECT_EQ(titles, 1);
}

TEST_F(AppTest, AFailedStartEndsTheProgramWithAnErrorStatusAndItsReason) {
    std::string told;
    auto run = [&] { return App::Run("", [] {}, [&](auto& reason) { told = reason; }); };
    Title() = [] { throw Error("There is no title"); };
    EXPECT_EQ(run(), 1);
    EXPECT_EQ(told, "There is no title");
    Files::Write(hosts.folder / "file", "where a folder should be");
    Files::DataFolder::Set(hosts.folder / "file");
    Title() = [] { ADD_FAILURE() << "the program cannot work here"; };
    EXPECT_EQ(run(), 1);
    EXPECT_THAT(told, testing::HasSubstr(hosts.folder / "file"));
}
