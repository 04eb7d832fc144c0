#include "Web/Hrq.h"

#include <gtest/gtest.h>

#include "Core/Product.h"
#include "files/Gzip.h"
#include "support/Frames.h"
#include "support/LocalServer.h"

using namespace Vantrel;
using namespace Vantrel::Web;

namespace {

class HrqTest : public testing::Test {
protected:
    Testing::LocalServer server;
    HrqTest() { SetInternetReachable(true); }
    ~HrqTest() override { SetInternetReachable(std::nullopt); }
    HttpRequest Send(HttpRequest hrq) {
        Await(Hrq::Send(hrq, {}));
        return hrq;
    }
    HttpRequest Get(const char* path) { return Send(Hrq::Get(server.Address() + path)); }
};

template <class Failure> std::string MessageOf(const std::function<void()>& action) {
    try {
        action();
    } catch (const Failure& failure) {
        return failure.what();
    } catch (...) {
    }
    return "another outcome";
}

}  // namespace

TEST_F(HrqTest, AnswersAreHeldAgainstOurVersion) {
    Product own;
    own.version = "0.8.2";
    Product::Replace(own);
    server.SetVersion("");
    auto ask = [&](const char* version) {
        server.ServeNext("/x", {200, "x", {{"Vantrel-Version", version}}});
        Get("/x");
    };
    for (const char* version : {"", "0.8.2"}) EXPECT_NO_THROW(ask(version));
    EXPECT_EQ(MessageOf<ServerVersionTooOldException>([&] { ask("0.8.1"); }), "version=0.8.1");
    for (const char* version : {"0.9.0", "1.0.0", "0.8.02", "0.8", "0.8.2.1", "x"}) {
        EXPECT_EQ(MessageOf<ServerVersionTooNewException>([&] { ask(version); }), std::string("version=") + version);
    }
    server.ServeNext("/x", {500, R"({"message":"No"})", {{"Vantrel-Version", "0.9.0"}}});
    EXPECT_EQ(MessageOf<ServerHttpException>([&] { Get("/x"); }), "No") << "a refusal counts before the version";
    Product::Replace({});
}

TEST_F(HrqTest, FailuresAreToldApart) {
    for (const char* body : {"no json", "{}", R"({"message":""})"}) {
        server.ServeNext("/x", {404, body});
        EXPECT_EQ(MessageOf<ServerHttpException>([&] { Get("/x"); }), "HTTP/1.1 404 Not Found") << body;
    }
    server.Serve("/closed", {.close = true});
    EXPECT_NE(MessageOf<ServerConnectionException>([&] { Get("/closed"); }), "another outcome");
    SetInternetReachable(false);
    EXPECT_NE(MessageOf<InternetConnectionException>([&] { Get("/closed"); }), "another outcome");
}

TEST_F(HrqTest, AFailureNamesItsRequestForTheLogWithoutSecrets) {
    server.Serve("/x", {404, ""});
    std::string address = "http://ann:secret@" + server.Address().substr(7) + "/x?token=secret";
    try {
        Send(Hrq::Get(address));
        FAIL();
    } catch (const ServerHttpException& failure) {
        EXPECT_EQ(failure.subject, server.Address() + "/x");
    }
}

TEST_F(HrqTest, CancellingAbortsTheTransferAndIsNoError) {
    server.Hold("/held");
    CancellationSource source;
    auto sending = Hrq::Send(Hrq::Get(server.Address() + "/held"), source.Token());
    RunFramesUntil([&] { return server.Held() == 1; });
    source.Cancel();
    EXPECT_TRUE(sending.IsCancelled());
    RunFramesUntil([&] { return server.HungUp() == 1; });
    EXPECT_TRUE(Hrq::Send(Hrq::Get(server.Address() + "/x"), source.Token()).IsCancelled());
    EXPECT_EQ(server.Requests().size(), 1u) << "nothing is sent for a cancelled call";
}

TEST_F(HrqTest, ReadersGiveTheBodyInEachForm) {
    server.Serve("/text", {200, R"({"value":1})"});
    EXPECT_EQ(Hrq::Text(Get("/text")), R"({"value":1})");
    server.Serve("/packed", {200, Files::Gzip("[1]"), {{"Content-Encoding", "gzip"}}});
    EXPECT_EQ(Hrq::Json<Array<int>>(Get("/packed"))[0], 1);
    server.Serve("/bomb", {200, Files::Gzip("[1" + std::string(10 << 20, ' ') + "]")});
    EXPECT_THROW(Hrq::Json<Array<int>>(Get("/bomb")), Error) << "a few bytes must not hold up the program";
    server.Serve("/null", {200, "null"});
    EXPECT_EQ(MessageOf<ValidationException>([&] { Hrq::Json<Array<int>>(Get("/null")); }), "$ is null");
    std::vector<float> progress;
    auto hrq = Hrq::Get(server.Address() + "/text");
    server.Hold("/text");
    auto sending = Hrq::Send(hrq, [&](float value) { progress.push_back(value); }, {});
    RunFramesUntil([&] { return server.Held() == 1; });
    server.Release("/text");
    Await(sending);
    EXPECT_EQ(progress.back(), 1);
    auto post = Hrq::WithHeader(Hrq::WithHeader(Hrq::PostRawJson(server.Address() + "/post", "{}"), "A", nullptr), "B", "b");
    EXPECT_THROW(Send(post), ServerHttpException);
    auto seen = server.Requests().back();
    EXPECT_EQ(seen.Header("content-type"), "application/json;charset=UTF-8");
    EXPECT_FALSE(seen.headers.contains("a"));
    EXPECT_EQ(seen.Header("b"), "b");
}
