#include <gmock/gmock.h>

#include <filesystem>

#include "App.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Logging/LoggingSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "files/Files.h"
#include "loop/FrameLoop.h"
#include "support/Device.h"
#include "support/MakersHosts.h"

using namespace Vantrel;

namespace {

class AppTest : public testing::Test {
protected:
    MakersHosts hosts;
};

}  // namespace

TEST_F(AppTest, StartsEverySystemAndThenTheTitle) {
    Files::Write(hosts.folder / "Temp/old/file", "left by an earlier run");
    Device device;
    bool isOpen = false;
    auto start = App::Main([&] { isOpen = true; });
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

TEST_F(AppTest, ASecondStartHandsItsLinkToTheFirst) {
    int status = App::Run("", [] {
        Watch(Lifecycle::LifecycleSystem::PendingLink(), [] { Loop::Quit(); });
        EXPECT_EQ(App::Run("vantrel://levels/1", [] { ADD_FAILURE() << "two programs work on one folder"; }), 0);
    });
    EXPECT_EQ(status, 0);
}

TEST_F(AppTest, AFailedStartEndsTheProgramWithAnErrorStatus) {
    EXPECT_EQ(App::Run("", [] { throw Error("There is no title"); }), 1);
    Files::Write(hosts.folder / "file", "where a folder should be");
    Files::DataFolder::Set(hosts.folder / "file");
    EXPECT_EQ(App::Run("", [] { ADD_FAILURE() << "the program cannot work here"; }), 1);
}
