#include <gtest/gtest.h>

#include "AppData/Blacklist.h"
#include "AppData/CustomServers.h"
#include "AppData/Session.h"
#include "Resources/Cache.h"
#include "base/WallClock.h"
#include "files/Files.h"
#include "support/Frames.h"
#include "support/StoppedClock.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::AppData;

namespace {

class AppDataTest : public testing::Test {
protected:
    TestFolder folder;
    StoppedClock clock;
    ~AppDataTest() override { Lifetime::EndApp(); }

    // Returns the last piece of each server's address.
    static std::string Servers() {
        std::string text;
        for (auto& server : CustomServers::Value().Get()) text += server->address.ToStd().substr(server->address.View().rfind('/') + 1) + " ";
        return text;
    }
};

}  // namespace

TEST_F(AppDataTest, TheCacheRemembersAddressesForADayAndAcrossRuns) {
    Cache::Initialize();
    Cache::Set("http://a/x", "h1", nullptr, "Monday");
    Cache::Set("http://a/y", "h2", "\"e\"", "");
    EXPECT_EQ(Cache::Count().Get(), 2);
    EXPECT_FALSE(Cache::TryGet("http://a/X"));
    clock.Pass(24 * 3600);
    EXPECT_FALSE(Cache::TryGet("http://a/x")->isExpired);
    clock.Pass(1);
    EXPECT_TRUE(Cache::TryGet("http://a/x")->isExpired);
    clock.Pass(-24 * 3600 - 2);
    EXPECT_TRUE(Cache::TryGet("http://a/x")->isExpired) << "the clock was wrong";

    Lifetime::EndApp();
    Cache::Initialize();
    auto found = Cache::TryGet("http://a/x");
    ASSERT_TRUE(found);
    EXPECT_EQ(found->hash, "h1");
    EXPECT_TRUE(found->eTag.IsNull());
    EXPECT_EQ(found->lastModified, "Monday");
    Cache::Set("http://a/x", "h3", "", nullptr);
    EXPECT_FALSE(Cache::TryGet("http://a/x")) << "nothing to ask the server by";
    Cache::Set("http://a/x", "h3", std::string(100'000, 'e'), nullptr);
    EXPECT_FALSE(Cache::TryGet("http://a/x")) << "every start reads it";
    Cache::Set("http://a/y", "h4", "\"e\"", "");
    Cache::Expire();
    EXPECT_TRUE(Cache::TryGet("http://a/y")->isExpired);
    Cache::Delete();
    EXPECT_EQ(Cache::Count().Get(), 0);
    Lifetime::EndApp();
    Files::FinishWrites();
    EXPECT_FALSE(Files::Exists(folder / "AppData/Cache"));
}

TEST_F(AppDataTest, TheCacheIsWrittenInTheBackgroundOnceForManyChanges) {
    Cache::Initialize();
    for (int i = 0; i < 100; ++i) Cache::Set(std::to_string(i), "hash", "e", "");
    RunFrame(0.5);
    EXPECT_FALSE(Files::Exists(folder / "AppData/Cache"));
    RunFramesUntil([&] { return Files::Exists(folder / "AppData/Cache"); });
    EXPECT_NE(Files::Read(folder / "AppData/Cache").find("\"99\""), std::string::npos);
}

TEST_F(AppDataTest, TheMakersServersComeBackAtTheNextStart) {
    CustomServers::Initialize();
    EXPECT_EQ(Servers(), "official pallas multiplayer.vantrel.example ");
    EXPECT_FALSE(Files::Exists(folder / "AppData/CustomServers"));
    CustomServers::Add(CustomServer{.address = "http://mine", .name = "Mine"});
    CustomServers::Add(CustomServer{.address = "http://mine", .name = "Mine again"});
    CustomServers::RemoveAt(0);
    CustomServers::Move(1, 1);
    CustomServers::Move(0, -1);
    CustomServers::Move(3, 1);
    EXPECT_EQ(Servers(), "pallas mine multiplayer.vantrel.example mine ");
    CustomServers::UpdateBannerHash("http://mine/", "hash");  // however it is spelled
    EXPECT_EQ(CustomServers::Value().Get()[3]->bannerHash, "hash");
    EXPECT_THROW(CustomServers::RemoveAt(4), Error);
    EXPECT_THROW(CustomServers::Replace(-1, CustomServer{}), Error);

    CustomServers::Initialize();
    EXPECT_EQ(Servers(), "official pallas mine multiplayer.vantrel.example mine ");
    while (CustomServers::Value().Get().Size() > 0) CustomServers::RemoveAt(0);
    EXPECT_EQ(Files::ReadLatest(folder / "AppData/CustomServers"), R"({"value":[]})");
}

TEST_F(AppDataTest, BlockedUsersStayBlocked) {
    Blacklist::Initialize();
    Blacklist::Add("1234");
    auto before = Blacklist::Value().Get();
    Blacklist::Add("1234");
    Blacklist::Remove("12");
    EXPECT_EQ(Blacklist::Value().Get(), before) << "nothing has changed";
    Blacklist::Initialize();
    EXPECT_TRUE(Blacklist::Value().Get()->contains("1234"));
    Blacklist::Remove("1234");
    EXPECT_FALSE(Files::ReadLatest(folder / "AppData/Blacklist"));
}

TEST_F(AppDataTest, SessionsEndWithTheirTimeAndTheirAccount) {
    String token;
    Session::Initialize([&] { return token; });
    int64_t inAnHour = WallClock::UnixMilliseconds() + 3'600'000;
    Session::Set("http://a", "s", inAnHour);
    EXPECT_FALSE(Session::TryGet("http://a")) << "nobody was signed in";
    token = "t1";
    Session::Set("http://a", "s", inAnHour);
    Session::Set("http://b", "s", inAnHour);
    EXPECT_FALSE(Session::TryGet("http://a")->isExpired);
    token = "t2";
    EXPECT_FALSE(Session::TryGet("http://b"));
    token = "t1";
    EXPECT_FALSE(Session::TryGet("http://b")) << "it was forgotten";
    clock.Pass(3600);
    EXPECT_TRUE(Session::TryGet("http://a")->isExpired);
    EXPECT_FALSE(Session::TryGet("http://a")) << "told once";
    Session::Set("http://a", "s", INT64_MAX);
    EXPECT_FALSE(Session::TryGet("http://a")->isExpired) << "it never ends";
}
