#include "support/ContentServer.h"

#include <gtest/gtest.h>

#include <list>
#include <thread>

#include "files/Gzip.h"
#include "files/Zip.h"
#include "support/Frames.h"
#include "support/TestFolder.h"
#include "web/HttpRequest.h"
#include "web/Uri.h"
#include "web/WebSocket.h"

using namespace Vantrel;
using Testing::Content, Testing::ContentServer, Testing::Json;

namespace {

struct Visitor {
    const ContentServer& server;
    std::string session;

    Json Send(Web::HttpRequest request) const {
        if (!session.empty()) request.SetHeader("Vantrel-Session", session);
        request.Send();
        while (!request.IsDone()) std::this_thread::yield();
        return request.Status() == 200 ? Json::parse(*request.Body(), nullptr, false) : Json(request.Status());
    }
    Json Get(const std::string& path) const { return Send(Web::HttpRequest::Get(server.Address() + path)); }
    // Signs in to the server, with a statement from the account service.
    Json SignIn(const std::string& handle) {
        Json user = const_cast<ContentServer&>(server).account.SignIn(handle);
        auto asked = Web::HttpRequest::Post(
            server.Address() + "/user/authenticate/server", Json{{"address", server.Address()}}.dump(), "application/json");
        asked.SetHeader("Vantrel-User-Token", user["token"].get<std::string>());
        asked.SetHeader("Vantrel-User-Id", user["userInfo"]["profile"]["id"].get<std::string>());
        Send(asked);
        auto request = Web::HttpRequest::Post(server.Address() + "/vantrel/authenticate", *asked.Body(), "application/json");
        request.SetHeader("Vantrel-Signature", asked.Header("Vantrel-Signature").ToStd());
        Json answer = Send(request);
        session = answer.value("session", "");
        return answer;
    }
    Json Upload(const std::string& path, const std::string& key, std::vector<Web::FormSection> files) const {
        auto form = Web::HttpRequest::PostForm(server.Address() + path, std::move(files));
        form.SetHeader("Vantrel-Upload-Key", key);
        return Send(form);
    }
    Json Post(const std::string& path, const Json& body) const {
        return Send(Web::HttpRequest::Post(server.Address() + path, body.dump(), "application/json"));
    }
};

}  // namespace

TEST(ContentServer, APackageServesWhatTheSampleDoes) {
    TestFolder folder;
    Content sample = Content::Sample();
    for (int i = 0; i < 25; ++i) sample.AddItem("posts", sample.MakeItem("posts", "a b" + std::to_string(i)));
    Files::ZipWriter writer(folder / "package.kvx");
    for (auto& [name, bytes] : sample.Entries()) writer.Add(name, bytes);
    writer.Close();
    ContentServer direct(sample), packaged(Content::FromPackage(folder / "package.kvx"));

    for (ContentServer* server : {&direct, &packaged}) {
        Visitor guest{*server, ""};
        EXPECT_EQ(guest.Get("/vantrel/levels/test-level")["item"]["engine"]["skin"]["source"], server->Address());
        EXPECT_EQ(guest.Get("/vantrel/posts/a%20b3")["item"]["name"], "a b3");
        EXPECT_EQ(guest.Get("/vantrel/posts/list?page=1")["items"].size(), 6u);
        EXPECT_EQ(guest.Get("/vantrel/posts/list?keywords=TITLE%20b2")["items"].size(), 6u);
        EXPECT_EQ(guest.Get("/vantrel/levels/none"), 404);
        server->endless = {"posts"};
        EXPECT_EQ(guest.Get("/vantrel/posts/list")["cursor"], "1");
        EXPECT_FALSE(guest.Get("/vantrel/posts/list?cursor=1").contains("cursor"));
        server->guarded = {"posts"};
        EXPECT_EQ(guest.Get("/vantrel/posts/list"), 401);
    }
}

TEST(ContentServer, MembersLeaveItemsCommentsAndResults) {
    ContentServer server;
    server.hasMembers = true;
    Visitor ann{server, ""}, ben = ann;
    EXPECT_EQ(ann.Post("/vantrel/levels/create", {{"values", "type=new"}}), 401);
    ann.SignIn("0042"), ben.SignIn("0043");

    // The server asks only for files that it lacks, and creates the item once they have arrived.
    std::string cover = Testing::HashOf("a cover"), values = "type=new&title=Mine&rating=3&cover=" + cover;
    Json answer = ann.Post("/vantrel/levels/create", {{"values", values}});
    EXPECT_EQ(answer["hashes"], Json::array({cover}));
    answer = ann.Upload("/vantrel/levels/upload", answer["key"], {{"files", std::string("a cover"), cover}});
    std::string name = answer["shouldNavigateToItem"], path = "/vantrel/levels/" + name;
    Json item = ann.Get(path)["item"];
    EXPECT_EQ(item["title"], "Mine");
    EXPECT_EQ(item["author"], "Ann#0042");
    EXPECT_EQ(item["rating"], 3);
    EXPECT_EQ(item["cover"]["hash"], cover);
    EXPECT_EQ(ann.Post("/vantrel/levels/create", {{"values", values}})["hashes"], Json::array());

    for (auto* visitor : {&ann, &ben}) visitor->Post(path + "/submit", {{"values", "type=like"}});
    Json found = ann.Get("/vantrel/levels/list?title=mine")["items"];
    EXPECT_EQ(found.size(), 2u);
    EXPECT_EQ(found[1]["tags"][0]["title"], "2") << "the newest comes first";
    EXPECT_FALSE(ben.Post(path + "/submit", {{"values", "type=delete"}}).contains("shouldRemoveItem")) << "not his own";

    ben.Post(path + "/community/submit", {{"values", "type=comment&content=So%20good"}});
    EXPECT_EQ(ann.Get(path + "/community/info")["topComments"][0]["content"], "So good");
    EXPECT_NE(ann.Get("/vantrel/levels/test-level/community/info")["topComments"][0]["content"], "So good");

    Content files;
    Json replay = files.MakeItem("replays", "r");
    replay["level"] = item;
    replay["data"] = files.AddResource(Files::Gzip(R"({"result":{"arcadeScore":1000001}})"));
    answer = ben.Post("/vantrel/levels/result/submit", {{"replay", replay}, {"values", "type=score"}});
    std::vector<Web::FormSection> sections;
    for (auto& hash : answer["hashes"]) sections.push_back({"files", files.resources.at(hash).stored, hash});
    ben.Upload("/vantrel/levels/result/upload", answer["key"], sections);
    ben.Post("/vantrel/levels/result/submit", {{"replay", replay}, {"values", "type=score"}});  // no better than before
    Json records = ann.Get(path + "/leaderboards/score")["topRecords"];
    EXPECT_EQ(records.size(), 2u);
    EXPECT_EQ(records[0]["player"], "Ben#0043");
    EXPECT_EQ(records[1]["rank"], "2");
    Json watched = ann.Get(path + "/leaderboards/score/records/" + records[0]["name"].get<std::string>())["replays"][0];
    EXPECT_EQ(watched["data"], replay["data"]);

    // When a replay is deleted, the player's next best takes its place, and in the end those of others.
    for (size_t left : {2u, 1u}) {
        std::string best = records[0]["name"], place = "/vantrel/replays/" + best + "/submit";
        EXPECT_EQ(ben.Post(place, {{"values", "type=delete"}})["shouldRemoveItem"], true);
        records = ann.Get(path + "/leaderboards/score")["topRecords"];
        EXPECT_EQ(records.size(), left);
        EXPECT_NE(records[0]["name"], best);
        EXPECT_EQ(records[0]["rank"], "1");
        EXPECT_EQ(ann.Get(path + "/leaderboards/score/records/" + best)["replays"], Json::array());
    }

    EXPECT_EQ(ann.Post(path + "/submit", {{"values", "type=delete"}})["shouldRemoveItem"], true);
    EXPECT_EQ(ann.Get(path), 404);
}

TEST(ContentServer, MembersFindEverythingAgainAtTheNextStart) {
    TestFolder folder;
    std::string token, name, key;
    for (bool isFirst : {true, false}) {
        ContentServer server;
        server.KeepIn(folder / "server");
        if (isFirst) key = server.account.keyX;
        EXPECT_EQ(server.account.keyX, key);
        Visitor ann{server, ""};
        if (isFirst) {
            token = server.account.SignIn("0043")["token"];
            ann.SignIn("0042");
            std::string cover = Testing::HashOf("a cover");
            Json answer = ann.Post("/vantrel/levels/create", {{"values", "type=new&title=Mine&cover=" + cover}});
            name = ann.Upload(
                "/vantrel/levels/upload", answer["key"], {{"files", std::string("a cover"), cover}})["shouldNavigateToItem"];
            ann.Post("/vantrel/levels/" + name + "/community/submit", {{"values", "content=Hi"}});
        }
        EXPECT_EQ(ann.Get("/vantrel/levels/" + name + "/community/info")["topComments"][0]["content"], "Hi");
        auto cover = Web::HttpRequest::Get(
            server.Address() + ann.Get("/vantrel/levels/" + name)["item"]["cover"]["url"].get<std::string>());
        ann.Send(cover);
        EXPECT_EQ(*cover.Body(), "a cover");
        auto user = Web::HttpRequest::Get(server.Address() + "/user/info");
        user.SetHeader("Vantrel-User-Token", token);
        user.SetHeader("Vantrel-User-Id", "8");
        EXPECT_EQ(ann.Send(user)["profile"]["name"], "Ben");
    }
}

TEST(ContentServer, ANewItemHasWhatItsFormShows) {
    ContentServer server(Content::SampleServer());
    Visitor ann{server, ""};
    ann.SignIn("0042");
    for (auto [values, rating] : {std::pair("", 5.0), {"&rating=7.5", 7.5}}) {
        Json answer = ann.Post("/vantrel/levels/create", {{"values", std::string("type=make&title=Mine") + values}});
        EXPECT_EQ(ann.Get("/vantrel/levels/" + answer["shouldNavigateToItem"].get<std::string>())["item"]["rating"], rating);
    }
}

TEST(ContentServer, AnItemWithoutItsFilesIsNotPublished) {
    ContentServer server(Content::SampleServer());
    Visitor ann{server, ""};
    ann.SignIn("0042");
    Json item = ann.Get("/vantrel/levels/list")["items"][0];
    auto publish = [&] {
        return ann.Post("/vantrel/levels/create", {{"values", "type=publish&item=" + Web::Escape(item.dump())}});
    };
    EXPECT_TRUE(publish().contains("shouldNavigateToItem"));
    item["engine"]["skin"]["data"] = Json::object();
    EXPECT_EQ(publish(), 400);
}

TEST(ContentServer, AnAccountCountsOnEveryServerThatKnowsItsKey) {
    TestFolder folder;
    ContentServer home, other, stranger;
    home.account.KeepIn(folder / "accounts");
    other.account.UseKeyOf(folder / "accounts");
    Json statement = {{"userProfile", home.account.Profile()}};
    std::string signature = home.account.SignStatement(statement)["signature"];
    EXPECT_TRUE(other.account.HasSigned(statement.dump(), signature));
    EXPECT_FALSE(other.account.HasSigned("another statement", signature));
    EXPECT_FALSE(other.account.HasSigned(statement.dump(), "nonsense"));
    EXPECT_FALSE(stranger.account.HasSigned(statement.dump(), signature));
}

TEST(ContentServer, RoomsTakeOnlyWhomTheirPlayersAccept) {
    ContentServer server;
    std::list<Web::WebSocket> lines;
    std::string session;  // of the last player who has entered
    auto open = [&](const std::string& address) {
        auto& line = lines.emplace_back(address);
        line.SetHeader("Vantrel-Room-Session", session);
        Await(line.Open({}));
        std::optional<std::string> greeting;
        RunFramesUntil([&] { return (greeting = line.TakeText()).has_value(); });
        return Json::parse(*greeting);
    };
    // Enters a room, and returns the first event that the player receives.
    auto enter = [&](const char* handle, const std::string& address, const std::string& room, const std::string& key,
                     int64_t age = 0) {
        Json statement = {{"type", "authenticateMultiplayer"}, {"address", address}, {"room", room},
            {"time", Testing::Now() - age}, {"userProfile", server.account.Profile(handle)}};
        std::string path = "/vantrel/rooms/" + Web::Escape(room);
        auto request = Web::HttpRequest::Post(server.Address() + path, statement.dump(), "application/json");
        request.SetHeader("Vantrel-Signature", server.account.SignStatement(statement)["signature"].get<std::string>());
        request.SetHeader("Vantrel-Room-Key", key);
        Json place = Visitor{server, ""}.Send(request);
        if (place.is_number()) return place;
        session = place["session"];
        return open(place["url"]);
    };
    EXPECT_EQ(enter("0042", "http://localhost", "r1", ""), 400) << "all others would be thrown out";
    EXPECT_EQ(enter("0042", server.Address(), "Ann's room", "")["title"], "Ann's room");

    EXPECT_EQ(enter("0042", server.Address(), "r1", "")["title"], "r1") << "by a link from before";

    constexpr int64_t Day = 86'400'000;
    EXPECT_EQ(enter("0042", server.Address(), "r2", "", Day)["users"].size(), 1u);
    std::string outdated = session;
    EXPECT_EQ(enter("0043", server.Address(), "r2", "")["users"].size(), 1u) << "who came a day ago makes way";
    session = outdated;
    EXPECT_ANY_THROW(open("ws" + server.Address().substr(4) + "/room")) << "and would throw the others out if he came back";

    Json created = Visitor{server, ""}.Post("/vantrel/rooms/create", Json::object());
    EXPECT_NE(created["name"], "r1") << "somebody is there";
    EXPECT_EQ(enter("0042", server.Address(), created["name"], "")["master"], "7");
    EXPECT_EQ(enter("0043", server.Address(), created["name"], created["key"])["master"], "8") << "who brings the key";
    for (bool isLocked : {false, true}) {  // the first player no longer leads, the one with the key does
        Json lock = {{"type", "updateIsSuggestionsLocked"}, {"isSuggestionsLocked", true}};
        std::prev(lines.end(), isLocked ? 1 : 2)->Send(lock.dump());
        RunFramesUntil([&] { return !server.rooms.TakeCommand("updateIsSuggestionsLocked").is_null(); });
        RunFramesUntil([&] { return server.rooms.Snapshot(created["name"])["isSuggestionsLocked"] == isLocked; });
    }

    lines.back().Send(Json{{"type", "updateLead"}, {"lead", "7"}}.dump());
    RunFramesUntil([&] { return server.rooms.Snapshot(created["name"])["lead"] == "7"; });
    lines.pop_back();
    RunFramesUntil([&] { return server.rooms.Snapshot(created["name"])["users"].size() == 1; });
    Json again = open("ws" + server.Address().substr(4) + "/room");
    EXPECT_EQ(again["master"], "8") << "the line was only broken";
    EXPECT_EQ(again["lead"], "7") << "this was handed on";
}

TEST(ContentServer, SharedLinksLeadFromABrowserIntoTheProgram) {
    ContentServer server;
    server.hasMembers = true;
    for (std::string path :
        {"/levels/test-level", "/users/test-user", "/skins/info", "/posts/list?keywords=a&sort=title", "/rooms/r1"}) {
        auto page = Web::HttpRequest::Get(server.Address() + path);
        Visitor{server, ""}.Send(page);
        std::string link = Testing::AccountService::LinkOn(*page.Body());
        EXPECT_EQ(link, "vantrel" + server.Address().substr(4) + path);
    }
    EXPECT_EQ((Visitor{server, ""}.Get("/levels/none")), 404);
}
