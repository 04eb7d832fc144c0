#include <gmock/gmock.h>

#include "AppData/Collections.h"
#include "Logging/LoggingSystem.h"
#include "Resources/Cache.h"
#include "Resources/Repository.h"
#include "Routing/MainRouter.h"
#include "Settings/Maintenance.h"
#include "support/StartedApp.h"

using namespace Vantrel;
namespace Repository = AppData::Repository;

TEST(MaintenanceTest, DamagedFilesAreRepairedAndOnlyWhatIsInUseIsSpared) {
    StartedApp app(800, 1422);
    Device& device = app.device;
    auto pathOf = [](const char* content) { return Repository::GetPath(Repository::GetHash(content)).ToStd(); };
    auto act = [&](std::initializer_list<const char*> buttons, const char* message, const char* log) {
        for (const char* button : buttons) {
            device.WaitFor(button);
            device.Advance(1);
            device.TapOn(button);
        }
        device.WaitFor(message);
        std::string all;
        for (auto& line : Logging::LoggingSystem::Logs()) all += line.ToStd() + "\n";
        EXPECT_THAT(all, testing::ContainsRegex(log));
    };
    // The number of repaired files depends on the order in which they are checked.
    Files::Write(pathOf("kept"), "kept");
    Files::Write(pathOf("good"), "damaged as well");
    Files::Write(pathOf("moved"), "good");
    Files::Write(pathOf("one"), "other");
    Files::Write(pathOf("other"), "one");
    AppData::Collections::Add(AppData::Collection{.id = "mine", .name = "Mine", .bannerHash = Repository::GetHash("kept")});

    auto router = New<Routing::MainRouter>()->Activate()->Push(Routes::ManageRepository);
    device.WaitFor("Size: 31 B");
    act({"Repair"}, "Repository Repair", "Repaired repository: status=succeeded repaired=[23] total=5");
    EXPECT_EQ(Files::Read(pathOf("good")), "good");
    for (const char* content : {"damaged as well", "one", "other"}) EXPECT_EQ(Files::Read(pathOf(content)), content);
    EXPECT_FALSE(Files::Exists(pathOf("moved")));
    for (const char* button : {"Delete", "Cancel", "Delete"}) device.WaitAndTap(button);
    EXPECT_TRUE(Files::Exists(pathOf("good")));
    act({"Confirm"}, "Repository Deleted", "Deleted repository: status=succeeded deleted=4 total=5");
    EXPECT_FALSE(Files::Exists(pathOf("good")));
    EXPECT_TRUE(Files::Exists(pathOf("kept")));
}

TEST(MaintenanceTest, TheCacheExpiresOrGoesOnceThePlayerHasAgreed) {
    StartedApp app(800, 1422);
    using AppData::Cache::TryGet;
    for (const char* url : {"http://a", "http://b"}) AppData::Cache::Set(url, "hash", "1", nullptr);
    auto router = New<Routing::MainRouter>()->Activate()->Push(Routes::ManageCache);
    auto answer = [&](const char* button, const char* question, const char* choice) {
        app.device.WaitAndTap(button);
        app.device.WaitFor(question);
        app.device.WaitAndTap(choice);
        app.device.Advance(1);
    };
    answer("Expire", "Are you sure to expire all cache?", "Cancel");
    EXPECT_FALSE(TryGet("http://a")->isExpired);
    answer("Expire", "Are you sure to expire all cache?", "Confirm");
    EXPECT_TRUE(TryGet("http://a")->isExpired);
    answer("Delete", "Are you sure to delete all cache?", "Cancel");
    app.device.Find("Cache: 2 entries");
    answer("Delete", "Are you sure to delete all cache?", "Confirm");
    app.device.Find("Cache: 0 entries");
    EXPECT_FALSE(TryGet("http://a"));
}
