#include "support/ContentServer.h"

#include <gtest/gtest.h>

#include <nlohmann/json.hpp>
#include <thread>

#include "files/Zip.h"
#include "support/TestFolder.h"
#include "web/HttpRequest.h"

using namespace Vantrel;
using Testing::Content, Testing::ContentServer, Testing::Json;

static Json Get(const ContentServer& server, const std::string& path) {
    auto request = Web::HttpRequest::Get(server.Address() + path);
    request.Send();
    while (!request.IsDone()) std::this_thread::yield();
    return request.Status() == 200 ? Json::parse(*request.Body()) : Json(request.Status());
}

TEST(ContentServer, APackageServesWhatTheSampleDoes) {
    TestFolder folder;
    Content sample = Content::Sample();
    for (int i = 0; i < 25; ++i) sample.AddItem("posts", sample.MakeItem("posts", "a b" + std::to_string(i)));
    Files::ZipWriter writer(folder / "package.kvx");
    for (auto& [name, bytes] : sample.entries) writer.Add(name, bytes);
    writer.Close();
    ContentServer direct(sample), packaged(Content::FromPackage(folder / "package.kvx"));

    for (ContentServer* server : {&direct, &packaged}) {
        Json item = Get(*server, "/vantrel/levels/test-level")["item"];
        EXPECT_EQ(item["engine"]["skin"]["source"], server->Address());
        EXPECT_EQ(Get(*server, "/vantrel/posts/a%20b3")["item"]["name"], "a b3");
        EXPECT_EQ(Get(*server, "/vantrel/posts/list?page=1")["items"].size(), 6u);
        EXPECT_EQ(Get(*server, "/vantrel/users/list")["pageCount"], 0);
        EXPECT_EQ(Get(*server, "/vantrel/levels/none"), 404);
        server->endless = {"posts"};
        EXPECT_EQ(Get(*server, "/vantrel/posts/list")["cursor"], "1");
        EXPECT_FALSE(Get(*server, "/vantrel/posts/list?cursor=1").contains("cursor"));
        server->guarded = {"posts"};
        EXPECT_EQ(Get(*server, "/vantrel/posts/list"), 401);
    }
}
