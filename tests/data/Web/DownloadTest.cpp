#include <gtest/gtest.h>

#include "Resources/Cache.h"
#include "Resources/PackagedResources.h"
#include "Resources/Repository.h"
#include "Resources/ResourceClient.h"
#include "Settings/Settings.h"
#include "draw/Picture.h"
#include "files/Files.h"
#include "support/Frames.h"
#include "support/LocalServer.h"
#include "support/StoppedClock.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using namespace Vantrel::Clients;
using Core::RL;
using Lines = std::vector<std::string>;

namespace {

const String AbcHash = "a9993e364706816aba3e25717850c26c9cd0d89d";

class DownloadTest : public testing::Test {
protected:
    TestFolder folder;
    std::unique_ptr<Testing::LocalServer> server = std::make_unique<Testing::LocalServer>();
    String url = server->Address() + "/abc";
    StoppedClock clock;

    DownloadTest() {
        Settings::Cache::AlwaysRevalidate.Ref<bool>::operator=(Ref(false));
        AppData::Cache::Initialize();
        ResourceClient::Initialize();
        server->Serve("/abc", {200, "abc", {{"ETag", "\"1\""}}});
    }
    ~DownloadTest() override { Lifetime::EndApp(); }
    void PassHours(int hours, int seconds = 0) { clock.Pass(hours * 3600 + seconds); }
    static std::string Get(RL rl) {
        try {
            return *Await(ResourceClient::GetRaw(rl, {}, {}));
        } catch (const std::exception& failure) {
            return failure.what();
        }
    }
};

}  // namespace

TEST_F(DownloadTest, ManyCallersShareOneDownload) {
    server->Hold("/abc");
    CancellationSource first, second, third;
    Ref<float> progress(0.0f);
    auto a = ResourceClient::GetHash({nullptr, url}, {}, first.Token());
    auto b = ResourceClient::GetHash({nullptr, url}, progress, second.Token());
    auto c = ResourceClient::GetRaw({nullptr, url}, progress, third.Token());
    auto d = ResourceClient::GetRaw({nullptr, url}, {}, third.Token());
    RunFramesUntil([&] { return server->Held() == 1; });
    first.Cancel();
    EXPECT_TRUE(a.IsCancelled()) << "at once";
    server->Release("/abc");
    EXPECT_EQ(Await(b), AbcHash);
    EXPECT_EQ(Await(c).Pointer(), Await(d).Pointer()) << "the very same bytes";
    EXPECT_EQ(progress.Get(), 1);
    EXPECT_EQ(server->TakeLines(), (Lines{"GET /abc"}));
    third.Cancel();
    EXPECT_EQ(Get({nullptr, url}), "abc") << "a late cancellation disturbs nobody";
}

TEST_F(DownloadTest, ADownloadEndsWithItsLastCallerAndANewOneCanBegin) {
    server->Hold("/abc");
    CancellationSource source;
    auto a = ResourceClient::GetRaw({nullptr, url}, {}, source.Token()),
         b = ResourceClient::GetRaw({nullptr, url}, {}, source.Token());
    RunFramesUntil([&] { return server->Held() == 1; });
    source.Cancel();
    EXPECT_TRUE(a.IsCancelled() && b.IsCancelled());
    auto c = ResourceClient::GetRaw({nullptr, url}, {}, {});
    RunFramesUntil([&] { return server->HungUp() == 1; });
    server->Release("/abc");
    EXPECT_EQ(*Await(c), "abc");
    EXPECT_TRUE(ResourceClient::GetRaw({nullptr, url}, {}, source.Token()).IsCancelled());
}

TEST_F(DownloadTest, AnAddressIsAskedAboutOnceADay) {
    struct Step {
        const char* when;
        std::function<void()> change;
        Lines expected;
    };
    Settings::Cache::AlwaysRevalidate.Set(false);
    for (auto& [when, change, expected] : std::vector<Step>{
             {"first", [] {}, {"GET /abc"}},
             {"again", [] {}, {}},
             {"after a day", [&] { PassHours(24); }, {}},
             {"and a second", [&] { PassHours(0, 1); }, {"HEAD /abc"}},
             {"renewed", [] {}, {}},
             {"forced", [] { Settings::Cache::AlwaysRevalidate.Set(true); }, {"HEAD /abc"}},
             {"changed", [&] { server->Serve("/abc", {200, "abc", {{"ETag", "\"2\""}}}); }, {"HEAD /abc", "GET /abc"}},
             {"refused", [&] { server->ServeNext("/abc", {500}, 2); }, {"HEAD /abc", "GET /abc"}},
             {"file lost", [&] { Files::DeleteFolder(folder / "Repository"); }, {"HEAD /abc", "GET /abc"}},
             {"emptied by a power cut", [&] { Files::Write(AppData::Repository::GetPath(AbcHash).ToStd(), ""); }, {"HEAD /abc", "GET /abc"}},
         }) {
        change();
        EXPECT_EQ(Get({nullptr, url}), "abc") << when;
        EXPECT_EQ(server->TakeLines(), expected) << when;
    }
    EXPECT_EQ(server->Requests()[1].Header("if-none-match"), "\"1\"");
    PassHours(25);
    server.reset();
    EXPECT_EQ(Get({nullptr, url}), "abc") << "without a network";
}

TEST_F(DownloadTest, WhichWayALocatorTakes) {
    server->Serve("/plain", {200, "plain"});
    String plain = server->Address() + "/plain", none = server->Address() + "/none";
    String lost(std::string(40, '0'));
    Await(AppData::Repository::Save(std::string("abc")));
    struct Case {
        const char* what;
        RL rl;
        std::string result;
        Lines expected;
    };
    for (auto& [what, rl, result, expected] : std::vector<Case>{
             {"hash, stored", {AbcHash, nullptr}, "abc", {}},
             {"hash and address, stored", {AbcHash, none}, "abc", {}},
             {"hash and address, lost", {lost, plain}, "plain", {"GET /plain"}},
             {"address that cannot be remembered", {"", plain}, "plain", {"GET /plain"}},
             {"no hash at all", {"../../AppData/User", plain}, "plain", {"GET /plain"}},
             {"address", {nullptr, url}, "abc", {"GET /abc"}},
             {"address and a hash that is none of ours", {"900150983cd24fb0d6963f7d28e17f72", url}, "abc", {"HEAD /abc"}},
             {"nothing there", {lost, none}, "Not found", {"GET /none"}},
             {"empty", {nullptr, ""}, "Request failed: rl.Hash= rl.Url=", {}},
             {"a file of ours", {nullptr, Join("file://", folder / "Repository/", AbcHash)},
                 Join("Not a web address: file://", folder / "Repository/", AbcHash).ToStd(), {}},
         }) {
        EXPECT_EQ(Get(rl), result) << what;
        EXPECT_EQ(server->TakeLines(), expected) << what;
    }
    Files::DeleteFolder(folder / "Repository");
    Files::Write(folder / "Repository", "in the way");
    EXPECT_EQ(Get({lost, plain}), Join("Failed to save: rl.Hash=", lost, " rl.Url=", plain).ToStd());
}

TEST_F(DownloadTest, LargeFilesGoStraightToTheRepository) {
    std::string bytes(5'000'000, 'x');
    for (size_t i = 0; i < bytes.size(); i += 1000) bytes[i] = static_cast<char>(i >> 8);
    server->Serve("/large", {200, bytes});
    RL rl{nullptr, server->Address() + "/large"};
    String hash = AppData::Repository::GetHash(bytes);
    EXPECT_EQ(Await(ResourceClient::GetHash(rl, {}, {})), hash);
    EXPECT_EQ(Get({hash, nullptr}), bytes);
    EXPECT_TRUE(Files::List(folder / "Temp").empty());
    server->ServeNext("/large", {200, bytes, {}, 4'000'000});
    EXPECT_NE(Get(rl), bytes) << "it broke off";
    EXPECT_TRUE(Files::List(folder / "Temp").empty());
    EXPECT_EQ(Files::List(folder / "Repository").size(), 1u);

    Files::Write(AppData::Repository::GetPath(hash).ToStd(), "damaged");
    EXPECT_EQ(Get(rl), bytes) << "what is there counts only when it is whole";
}

TEST_F(DownloadTest, PackagedResourcesAreCopiedOnFirstUse) {
    int loads = 0;
    AppData::PackagedResources::Get() = {{AbcHash}, [&](String) {
                                             ++loads;
                                             return RunOnWorker([]() -> Bytes { return std::string("abc"); });
                                         }};
    EXPECT_EQ(Get({AbcHash, nullptr}), "abc");
    EXPECT_EQ(Get({AbcHash, nullptr}), "abc");
    EXPECT_EQ(loads, 1);
    AppData::PackagedResources::Get() = {};
}

TEST_F(DownloadTest, WhatNobodyWaitsForIsNotOpened) {
    static CancellationToken given;
    static Completion<std::any> never;
    given = {};
    auto manager = New<Web::HrqManager>([](String, CancellationToken token) {
        given = token;
        return never.GetTask();
    });
    CancellationSource one, other;
    auto a = manager->Get({nullptr, url}, {}, one.Token()), b = manager->Get({nullptr, url}, {}, other.Token());
    RunFramesUntil([] { return given.CanBeCancelled(); });
    one.Cancel();
    EXPECT_FALSE(given.IsCancelled());
    other.Cancel();
    EXPECT_TRUE(given.IsCancelled());
}

TEST_F(DownloadTest, EachGetterReadsTheSameResourceItsOwnWay) {
    std::string document = R"({"hash":"h"})", packed = Files::Gzip(document);
    server->Serve("/json.gz", {200, packed, {{"Content-Encoding", "gzip"}}});
    server->Serve("/json", {200, document});
    RL rl{nullptr, server->Address() + "/json.gz"}, unpacked{nullptr, server->Address() + "/json"};
    EXPECT_EQ(*Await(ResourceClient::GetRaw(rl, {}, {})), packed);
    EXPECT_EQ(*Await(ResourceClient::GetBinary(rl, {}, {})), document);
    EXPECT_THROW(Await(ResourceClient::GetBinary(unpacked, {}, {})), Error);
    EXPECT_THROW(Await(ResourceClient::GetZip(rl, {}, {})), Error);

    server->TakeLines();
    server->Serve("/picture", {200, Draw::EncodePng({1, 1, {1, 2, 3, 255}}), {{"ETag", "1"}}});
    RL picture{nullptr, server->Address() + "/picture"};
    int64_t held = Draw::Texture::HeldBytes();
    auto a = ResourceClient::GetTexture2D(picture, {}, {}), b = ResourceClient::GetTexture2D(picture, {}, {});
    auto first = Await(a), second = Await(b), third = Await(ResourceClient::GetTexture2D(picture, {}, {}));
    EXPECT_EQ(Draw::Texture::HeldBytes() - held, 4) << "all have the same pixels";
    first->Destroy();
    second->Pixels()[1] = 9;
    EXPECT_EQ(third->Pixels()[1], 2);
    second->Destroy();
    third->Pixels()[1] = 9;
    EXPECT_EQ(Await(ResourceClient::GetTexture2D(picture, {}, {}))->Pixels()[1], 2) << "also when its only user has changed it";
    third->Destroy();
    Counted::EmptyBin();
    EXPECT_EQ(Draw::Texture::HeldBytes(), held);
    EXPECT_EQ(Await(ResourceClient::GetTexture2D(picture, {}, {}))->Pixels()[1], 2) << "from the repository";
    EXPECT_EQ(server->TakeLines(), (Lines{"GET /picture"}));

    // A network may send its sign-in page in place of a file. The next request gets the file.
    server->ServeNext("/other", {200, "Please sign in", {{"ETag", "1"}}});
    server->Serve("/other", {200, Draw::EncodePng({1, 1, {1, 2, 3, 255}}), {{"ETag", "2"}}});
    RL other{nullptr, server->Address() + "/other"};
    EXPECT_THROW(Await(ResourceClient::GetTexture2D(other, {}, {})), Error);
    EXPECT_EQ(Await(ResourceClient::GetTexture2D(other, {}, {}))->Pixels()[1], 2);
    PassHours(25);
    server->Serve("/other", {200, "Please sign in", {{"ETag", "3"}}});
    for (int i = 0; i < 2; ++i) {
        EXPECT_EQ(Await(ResourceClient::GetTexture2D(other, {}, {}))->Pixels()[1], 2) << "a page does not replace a picture";
    }
    server->ServeNext("/json.gz", {200, "Please sign in", {{"ETag", "1"}}});
    EXPECT_THROW(Await(ResourceClient::GetBinary(rl, {}, {})), Error);
    EXPECT_EQ(*Await(ResourceClient::GetBinary(rl, {}, {})), document);
}
