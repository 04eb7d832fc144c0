#include "Clients/CustomServerClient.h"

#include <gtest/gtest.h>

#include "Animation/AnimationSystem.h"
#include "AppData/AppDataSystem.h"
#include "AppData/Session.h"
#include "AppData/UserState.h"
#include "Clients/ClientSystem.h"
#include "Clients/VilClient.h"
#include "Core/LevelData.h"
#include "Resources/Repository.h"
#include "Settings/Configurations.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ContentSystem.h"
#include "base/WallClock.h"
#include "files/Gzip.h"
#include "support/Errors.h"
#include "support/MakersHosts.h"
#include "support/SampleItems.h"
#include "support/ScriptedPopups.h"

using namespace Vantrel;
using namespace Vantrel::Clients;
using Core::ItemType, Core::Vrl, Core::Server::ServerFormData;
using Lines = std::vector<std::string>;

namespace {

const std::string Languages = "?localization=en&fallbackLocalization=en";

class CustomServerClientTest : public testing::Test {
protected:
    MakersHosts hosts;
    Testing::ContentServer& server = hosts.server;
    Ref<double> clock{0.0};
    Handle<ScriptedPopups> popups = New<ScriptedPopups>();
    Ref<String> loading{String()};
    Ref<float> progress{0.0f};
    Web::RequestConfig config{loading, progress, {}, popups};
    Handle<CustomServerClient> client = New<CustomServerClient>("Test", server.Address());

    CustomServerClientTest() {
        Animation::AnimationSystem::Initialize(clock);
        ClientSystem::Initialize();
        AppData::AppDataSystem::Initialize();
        Content::ContentSystem::Initialize();
        Settings::SettingsSystem::Initialize();
    }

    // The requests since the last call, without /info.json, which the program requests at its start.
    std::vector<Testing::Request> TakeRequests() {
        auto log = server.Requests();
        log.erase(log.begin(), log.begin() + std::exchange(taken_, std::ssize(log)));
        std::erase_if(log, [](auto& request) { return request.path == "/info.json"; });
        return log;
    }
    // The same requests as lines, without the languages, but with the session.
    Lines TakeLines() {
        Lines lines;
        for (auto& request : TakeRequests()) {
            std::string line = request.Line(), session = request.Header("vantrel-session");
            if (size_t at = line.find(Languages); at != line.npos) line.erase(at, Languages.size());
            lines.push_back(session.empty() ? line : line + " as " + session);
        }
        return lines;
    }
    Lines TakePopups() {
        Lines lines;
        for (auto& message : std::exchange(popups->messages, {})) lines.push_back(message.Get().ToStd());
        return lines;
    }
    auto GetPosts(Web::RequestConfig requestConfig) { return client->GetList(ItemType::Post, {}, {}, requestConfig); }
    Core::VL Place() const { return *client->GetVL(); }

private:
    ptrdiff_t taken_ = 0;
};

template <class T> std::string FailureOf(const Task<T>& task) {
    return ErrorOf([&] { Await(task); });
}

const std::string Statement = "POST /user/authenticate/server", SignInToServer = "POST /vantrel/authenticate",
                  Posts = "GET /vantrel/posts/list&page=0";

}  // namespace

TEST_F(CustomServerClientTest, ARequestCarriesLanguagesOptionsAndQueriesInThisOrder) {
    Configurations::Server::Options(Place()).Set({{"mode", "1"}, {"page", "stored"}});
    Await(client->GetList(ItemType::Level, {{"keywords", "a b&c"}, {"localization", "ja"}}, {}, config));
    EXPECT_EQ(TakeLines(),
        (Lines{"GET /vantrel/levels/list?localization=ja&fallbackLocalization=en&mode=1&page=0&keywords=a%20b%26c"}));
    EXPECT_EQ(loading.Value(), "Loading levels...");
    EXPECT_EQ(New<CustomServerClient>(nullptr, Join(client->address, "/"))->address, client->address) << "as items may name it";

    server.ServeNext("/vantrel/levels/list", {500, R"({"message":"busy"})"});
    EXPECT_EQ(FailureOf(client->GetList(ItemType::Level, {}, {INT32_MAX, ""}, config)), "busy");
    EXPECT_TRUE(TakeLines()[0].ends_with("&page=stored&cursor="));
    EXPECT_EQ(TakePopups(), (Lines{"Failed to load levels at page 2147483648.\n\nServer response: busy"}));
}

TEST_F(CustomServerClientTest, EachOperationHasItsPlace) {
    ItemTarget item{ItemType::Level, "a b/c", "T"};
    ServerFormData form{{{"type", "x"}, {"k", "ä"}}, {}};
    WantedFiles none{"k1", Array<String>({})};
    auto run = [&](auto task) { Await(task); };
    Await(client->Create(ItemType::Engine, form, config));
    EXPECT_EQ(TakeRequests().back().body, R"({"values":"type=x&k=%C3%A4"})");
    run(client->GetServerInfo(config));
    run(client->GetInfo(ItemType::Effect, nullptr, config));
    run(client->GetInfo(ItemType::User, "new", config));
    run(client->GetCommunityInfo(item, config));
    run(client->GetCommunityCommentList(item, {2}, config));
    run(client->GetLeaderboardDetails(item, "l/1", config));
    run(client->GetLeaderboardRecordList(item, "l", {0, "n2"}, config));
    run(client->GetLeaderboardRecordDetails(item, "l", "r", config));
    run(client->Upload(ItemType::Engine, form, none, config));
    run(client->SubmitAction(item, form, config));
    run(client->UploadAction(item, form, none, config));
    run(client->SubmitCommunityAction(item, nullptr, form, config));
    run(client->UploadCommunityAction(item, nullptr, form, none, config));
    run(client->SubmitCommunityAction(item, "c", form, config));
    run(client->UploadCommunityAction(item, "c", form, none, config));
    run(client->GetLevelResultInfo(config));
    EXPECT_THROW(run(client->GetDetails({ItemType::Skin, "..", "T"}, {})), Error);
    const std::string level = " /vantrel/levels/a%20b%2Fc";
    EXPECT_EQ(TakeLines(), (Lines{"GET /vantrel/info", "GET /vantrel/effects/info", "GET /vantrel/users/info&type=new",
        "GET" + level + "/community/info", "GET" + level + "/community/comments/list&page=2",
        "GET" + level + "/leaderboards/l%2F1", "GET" + level + "/leaderboards/l/records/list&cursor=n2",
        "GET" + level + "/leaderboards/l/records/r", "POST /vantrel/engines/upload",
        "POST" + level + "/submit", "POST" + level + "/upload", "POST" + level + "/community/submit",
        "POST" + level + "/community/upload", "POST" + level + "/community/comments/c/submit",
        "POST" + level + "/community/comments/c/upload", "GET /vantrel/levels/result/info", "GET /vantrel/skins/.."}));
}

// ---- Signing in ----

TEST_F(CustomServerClientTest, AServerThatWantsToKnowWhoAsksIsToldOnceTheUserAgrees) {
    server.guarded = {"posts"};
    hosts.SignIn();
    TakeLines();
    EXPECT_EQ(FailureOf(GetPosts(config)), "Sign in") << "the user declines";
    EXPECT_EQ(TakeLines(), (Lines{Posts}));
    EXPECT_EQ(TakePopups(), (Lines{"This server requires sign in.\n\nSign in as \"Ann#0042\" and continue?",
        "Failed to load posts at page 1.\n\nServer response: Sign in"}));

    popups->isActive = false;
    Await(New<CustomServerClient>(nullptr, "HTTP" + server.Address().substr(4))->Login(config));  // as somebody may type it
    client->Logout();
    popups->isActive = true;
    TakeLines();
    popups->answers = {true, false};
    EXPECT_EQ(Await(GetPosts(config))->items.Size(), 1);
    EXPECT_EQ(TakeLines(), (Lines{Posts, Statement, SignInToServer, Posts + " as s2"}));
    EXPECT_EQ(TakePopups()[1], "Do you want to automatically sign in when visiting this server?");
    EXPECT_TRUE(New<CustomServerClient>(nullptr, server.Address())->IsAuthenticated()) << "all clients of the server are";

    client->Logout();
    Await(client->Login(config));
    EXPECT_TRUE(TakePopups().empty()) << "the question is asked once";

    client->Logout();
    TakeLines();
    popups->answers = {true};
    auto one = GetPosts(config), other = GetPosts(config);  // as the parts of a screen do
    EXPECT_EQ(Await(one)->items.Size() + Await(other)->items.Size(), 2);
    EXPECT_EQ(TakePopups().size(), 1u);
    EXPECT_EQ(std::ranges::count(TakeLines(), SignInToServer), 1);

    client->Logout();
    CancellationSource leaving;
    Web::RequestConfig screenConfig = config;
    screenConfig.token = leaving.Token();
    popups->answers = {true, true};
    auto left = GetPosts(screenConfig), stays = GetPosts(config);
    RunFramesUntil([&] { return !popups->messages.empty(); });
    leaving.Cancel();
    EXPECT_EQ(Await(stays)->items.Size(), 1) << "the question that nobody has answered is asked anew";

    client->Logout();
    server.Hold("/vantrel/authenticate");
    auto login = client->Login({});
    RunFramesUntil([&] { return server.Held() == 1; });
    AppData::UserState::Login("another token", *AppData::UserState::Info().Get());
    server.Release("/vantrel/authenticate");
    Await(login);
    EXPECT_FALSE(client->IsAuthenticated()) << "the session belongs to who was signed in before";
    AppData::UserState::Logout();
    EXPECT_EQ(FailureOf(client->Login({})), "Not logged in");
}

TEST_F(CustomServerClientTest, ASessionEndsWithARefusalUnlessItHasBeenRenewed) {
    hosts.SignIn();
    auto set = [&](const char* session) { AppData::Session::Set(server.Address(), session, 9999999999999); };
    server.guarded = {"posts"};
    set("old");
    EXPECT_EQ(FailureOf(GetPosts({})), "Sign in");
    EXPECT_TRUE(client->IsAuthenticated()) << "nobody was there to be asked";
    server.Hold("/vantrel/posts/list");
    auto refused = GetPosts(config);
    RunFramesUntil([&] { return server.Held() == 1; });
    set("s1");
    server.Release("/vantrel/posts/list");
    EXPECT_EQ(FailureOf(refused), "Sign in");
    EXPECT_EQ(AppData::Session::TryGet(server.Address())->session, "s1");
    set("old");
    EXPECT_EQ(FailureOf(GetPosts(config)), "Sign in");
    EXPECT_FALSE(client->IsAuthenticated());
    EXPECT_EQ(TakePopups().size(), 2u) << "only to try again";
}

TEST_F(CustomServerClientTest, SigningInByItselfHappensOnceAndGivesUpWhenItFails) {
    hosts.SignIn();
    TakeLines();
    auto isAutomatic = [&] { return Configurations::Server::AutoLogin(Place()); };
    isAutomatic().Set(true);
    server.ServeNext("/vantrel/authenticate", {200, R"({"session":"s1","expiration":0})"}, 2);
    Await(GetPosts({}));
    EXPECT_EQ(TakeLines(), (Lines{Statement, SignInToServer, Posts})) << "too old from the start";
    Await(GetPosts(config));
    EXPECT_EQ(TakeLines(), (Lines{Statement, SignInToServer, Posts}));
    EXPECT_EQ(TakePopups(), (Lines{"Your session has expired.\n\nSign in as \"Ann#0042\" again and continue?"}));

    server.ServeNext("/vantrel/authenticate", {500, "{}"});
    Await(GetPosts({}));
    popups->isActive = false;
    server.ServeNext("/vantrel/authenticate", {500, "{}"});
    Await(GetPosts(config));
    popups->isActive = true;
    EXPECT_TRUE(isAutomatic().Get()) << "nobody was asked";
    TakeLines();
    for (const char* session : {"s1\\r\\nX: 1", "s1"}) {  // ignored if it cannot be a header's value
        server.ServeNext("/vantrel/authenticate", {200, R"({"session":")" + std::string(session) + R"(","expiration":9999999999999})"});
        isAutomatic().Set(true);
        Await(GetPosts(config));
        EXPECT_EQ(isAutomatic().Get(), client->IsAuthenticated());
    }
    EXPECT_EQ(TakeLines(), (Lines{Statement, SignInToServer, Posts, Statement, SignInToServer, Posts + " as s1"}));

    AppData::Session::Remove(server.Address());
    server.ServeNext("/vantrel/authenticate", {.close = true});
    for (int i = 0; i < 2; ++i) Await(GetPosts(config));
    EXPECT_EQ(TakeLines(), (Lines{Statement, SignInToServer, Posts, Posts}));
    RunFrame(301);
    Await(GetPosts(config));
    EXPECT_TRUE(client->IsAuthenticated()) << "only the connection was missing";

    AppData::Session::Remove(server.Address());
    server.ServeNext("/vantrel/authenticate", {.close = true});
    server.ServeNext("/vantrel/posts/list", {.body = "{}", .breakOffAfter = 1});
    popups->answers = {false, true};
    TakePopups();
    Await(GetPosts(config));
    EXPECT_TRUE(client->IsAuthenticated()) << "the server is back, and so may be the rest";
    EXPECT_EQ(TakePopups().size(), 2u);
}

TEST_F(CustomServerClientTest, AnAddressIsAServersWhenItAnswersAsOne) {
    EXPECT_TRUE(Await(client->CheckServerInfo({})));
    EXPECT_TRUE(Await(client->CheckDetails(ItemType::Level, "unknown", {}))) << "refused, but by a server";
    server.SetVersion("");
    EXPECT_TRUE(Await(client->CheckList(ItemType::Level, {}, 0, {})));
    EXPECT_FALSE(Await(client->CheckDetails(ItemType::Level, "unknown", {})));
    EXPECT_FALSE(Await(New<CustomServerClient>(nullptr, "file:///etc")->CheckServerInfo({})));
    EXPECT_TRUE(TakePopups().empty());
}

// ---- Files ----

TEST_F(CustomServerClientTest, AFileOfAnItemIsKeptUnderItsHashAndComesFromTheWebAlone) {
    server.Serve("/vantrel/repository/x", {200, "abc", {{"ETag", "1"}}});
    auto level = *SampleItem(ItemType::Level, "l").As<Core::LevelItem>();
    level.bgm = Vrl{.url = "/vantrel/repository/x"};
    for (int i = 0; i < 2; ++i) {
        auto kept = Await(client->GetVrl(Resources::LevelBgm, level, config));
        EXPECT_EQ(*kept, (Vrl{.hash = "a9993e364706816aba3e25717850c26c9cd0d89d"}));
        EXPECT_EQ(Files::Read(AppData::Repository::GetPath(kept->hash).ToStd()), "abc");
    }
    EXPECT_EQ(TakeLines(), (Lines{"GET /vantrel/repository/x"}));

    auto countKept = [&] { return Files::List(hosts.folder / "Repository").size(); };
    size_t before = countKept();
    Files::Write(hosts.folder / "secret", "token");
    for (std::string url : {"file://" + hosts.folder / "secret", hosts.folder / "secret", std::string("FILE:/etc/passwd")}) {
        level.bgm = Vrl{.url = url};
        EXPECT_THROW(Await(client->GetVrl(Resources::LevelBgm, level, config)), Error) << url;
    }
    EXPECT_EQ(countKept(), before);
}

TEST_F(CustomServerClientTest, TheLogSaysOnceWhichFileMakesNoSense) {
    auto level = *SampleItem(ItemType::Level, "l").As<Core::LevelItem>();
    level.data = Vrl{.url = "/vantrel/repository/x?ticket=secret"};
    Lines logged;
    auto before = SetLogSink([&](LogLevel, std::string_view text) { logged.emplace_back(text.substr(0, text.find("\nat "))); });
    for (auto& body : {std::string("[]"), Files::Gzip("[]")}) {
        server.Serve("/vantrel/repository/x", {200, body});
        auto data = client->Get(Resources::LevelData, level, config);
        Spawn(data);  // must not log the failure once more
        EXPECT_THROW(Await(data), Error);
    }
    SetLogSink(before);
    std::string place = "\nfor " + server.Address() + "/vantrel/repository/x";
    EXPECT_EQ(logged, (Lines{"Error: Not a gzip stream" + place,
        "Failure: Invalid JSON: $: an object is expected (byte 0)" + place}));
}

TEST_F(CustomServerClientTest, AnUploadSendsWhatTheServerWantsAndTheSameAgain) {
    String stored = Await(AppData::Repository::Save(std::string("stored")));
    ServerFormData form{{}, {{"f2", Bytes("two")}, {"f1", Bytes("one")}, {"f0", Bytes("zero")}, {stored, nullptr}}};
    server.ServeNext("/vantrel/levels/upload", {500, ""});
    popups->answers = {true};
    Await(client->Upload(ItemType::Level, form, {"k1", {stored, "f1", "f2"}}, config));
    auto requests = TakeRequests();
    ASSERT_EQ(requests.size(), 2u);
    for (auto& request : requests) {
        Lines parts;
        for (auto& part : request.parts) parts.push_back(part.name + " " + part.fileName + " " + part.body);
        EXPECT_EQ(parts, (Lines{"files " + stored.ToStd() + " stored", "files f1 one", "files f2 two"}));
        EXPECT_EQ(request.Header("vantrel-upload-key"), "k1");
    }
    EXPECT_EQ(progress.Value(), 1);
    TakePopups();

    EXPECT_EQ(FailureOf(client->Upload(ItemType::Level, form, {"k1", {"f1", "f9"}}, config)), "File not found: hash=f9");
    EXPECT_EQ(TakePopups(), (Lines{"Failed to create level in \"Test\"."}));
    EXPECT_TRUE(TakeLines().empty()) << "nothing is sent without it";

    std::vector<String> tooMany(5001, "f1");
    EXPECT_TRUE(FailureOf(client->Upload(ItemType::Level, form, {"k1", tooMany}, {})).starts_with("Too many files wanted"));

    std::vector<String> wanted(50, stored);
    wanted.push_back("f9");
    auto upload = client->Upload(ItemType::Level, form, {"k1", wanted}, {});
    for (int frame = 0; frame < 10; ++frame) {
        Workers::Stop();
        RunFrame();
    }
    EXPECT_TRUE(upload.IsDone()) << "a file is read once, however often it is wanted";
}

TEST_F(CustomServerClientTest, AResultBringsTheFilesOfItsReplay) {
    String data = Await(AppData::Repository::Save(std::string("data")));
    auto replay = *SampleItem(ItemType::Replay, "r").As<Core::ReplayItem>();
    replay.data = Vrl{.hash = data};
    ServerFormData form{{{"type", "score"}}, {{replay.configuration->hash, Bytes("from the form")}}};
    Await(client->SubmitLevelResult(replay, form, config));
    Await(client->UploadLevelResult(replay, form, {"u1", {data, replay.configuration->hash}}, config));
    auto requests = TakeRequests();
    EXPECT_TRUE(requests[0].body.ends_with(R"("values":"type=score"})"));
    EXPECT_EQ(requests[1].parts[0].body, "data");
    EXPECT_EQ(requests[1].parts[1].body, "from the form");
}

// ---- Rooms ----

TEST_F(CustomServerClientTest, ThereIsOneRoomAtATime) {
    EXPECT_EQ(FailureOf(client->JoinRoom("r", "R", "", {}, {})), "Not logged in");
    hosts.SignIn();
    server.Hold("/vantrel/rooms/a%20b%2Fc");
    auto joining = client->JoinRoom("a b/c", "Room", "rk", {{"q", "1"}}, config);
    RunFramesUntil([&] { return server.Held() == 1; });
    auto request = TakeRequests().back();
    EXPECT_EQ(FailureOf(client->JoinRoom("r", "R", "", {}, config)), "Already in room") << "on the way into one";
    server.Release("/vantrel/rooms/a%20b%2Fc");
    {
        auto place = Await(joining);
        joining = client->JoinRoom("r", "R", "", {}, {});
        EXPECT_EQ(FailureOf(joining), "Already in room");
        EXPECT_EQ(FailureOf(client->CreateRoom({})), "Already in room");
        EXPECT_EQ(Join(place.userId, " ", place.room, " ", place.title, " ", place.session), "7 a b/c Room rs1");
    }
    EXPECT_TRUE(TakeLines().empty());
    EXPECT_EQ(TakePopups(), (Lines{"You are already in a multiplayer room."}));
    EXPECT_TRUE(request.Line().ends_with("/vantrel/rooms/a%20b%2Fc" + Languages + "&q=1"));
    EXPECT_EQ(request.Header("vantrel-room-key"), "rk");
    EXPECT_TRUE(server.account.HasSigned(request.body, request.Header("vantrel-signature")));
    EXPECT_EQ(Await(client->CreateRoom(config))->name, "r1") << "the user has left";

    server.ServeNext("/vantrel/rooms/r", {500, "{}"});
    joining = client->JoinRoom("r", "R", "", {}, config);
    RunFramesUntil([&] { return !popups->messages.empty(); });
    EXPECT_FALSE(IsInRoom() || joining.IsDone()) << "while it is asked whether to try again";
}

// ---- Items that are named by server and name ----

TEST_F(CustomServerClientTest, ManyWhoAskForOneItemShareTheRequest) {
    auto items = New<VilClient>(ItemType::Level);
    Core::Vil vil{server.Address(), "test-level"};
    const std::string path = "/vantrel/levels/test-level";
    server.Hold(path);
    CancellationSource first, second;
    auto a = items->Get(vil, first.Token()), b = items->Get(vil, {});
    RunFramesUntil([&] { return server.Held() == 1; });
    first.Cancel();
    EXPECT_TRUE(a.IsCancelled());
    server.Release(path);
    EXPECT_EQ(Await(b)->Name(), "test-level");
    EXPECT_FALSE(Await(items->Get({server.Address(), "unknown"}, {})));
    EXPECT_EQ(TakeLines(), (Lines{"GET " + path, "GET /vantrel/levels/unknown"}));

    server.Hold(path);
    auto c = items->Get(vil, second.Token());
    RunFramesUntil([&] { return server.Held() == 1; });
    second.Cancel();
    auto d = items->Get(vil, {});
    RunFramesUntil([&] { return server.HungUp() == 1; });
    server.Release(path);
    EXPECT_EQ(Await(d)->Name(), "test-level") << "by a request of its own";
    EXPECT_TRUE(c.IsCancelled());
}

TEST_F(CustomServerClientTest, OnlyTheLatestItemsAreWaitedFor) {
    auto items = New<VilClient>(ItemType::Level);
    Testing::Port silent;
    String address("http://127.0.0.1:" + std::to_string(silent.Number()));
    std::vector<Task<Shared<Core::IItem>>> asked;
    for (int i = 0; i < 101; ++i) asked.push_back(items->Get({address, ToText(i)}, {}));
    RunFramesUntil([&] { return asked[0].IsDone(); });
    EXPECT_FALSE(asked[0].Result());
    EXPECT_FALSE(asked[1].IsDone());
}
