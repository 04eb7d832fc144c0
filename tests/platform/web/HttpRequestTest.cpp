#include "web/HttpRequest.h"

#include <gtest/gtest.h>

#include <thread>

#include "files/Files.h"
#include "support/LocalServer.h"
#include "support/TestFolder.h"

using namespace Vantrel;
using Testing::Answer;
using Web::HttpRequest;

namespace {

HttpRequest Sent(HttpRequest request) {
    request.Send();
    while (!request.IsDone()) std::this_thread::yield();
    return request;
}

class HttpRequestTest : public testing::Test {
protected:
    Testing::LocalServer server;
    std::string At(const char* path) { return server.Address() + path; }
};

}  // namespace

TEST_F(HttpRequestTest, AnswersArriveByteForByteWithTheirHeaders) {
    std::string bytes("\x1f\x8b\0\r\n", 5);
    server.Serve("/a%20b", {200, bytes, {{"ETag", "\"x\""}, {"Content-Encoding", "gzip"}}});
    auto request = HttpRequest::Get(At("/a b?q=1#top"));
    request.SetHeader("Vantrel-Session", "a");
    request.SetHeader("vantrel-session", "s");
    Sent(request);
    EXPECT_EQ(request.GetResult(), HttpRequest::Result::Success);
    EXPECT_EQ(request.Status(), 200);
    EXPECT_EQ(*request.Body(), bytes) << "nothing is unpacked on the way";
    EXPECT_EQ(request.Header("etag"), "\"x\"");
    EXPECT_TRUE(request.Header("Last-Modified").IsNull());
    auto seen = server.Requests().at(0);
    EXPECT_EQ(seen.Line(), "GET /a%20b?q=1");
    EXPECT_EQ(seen.Header("vantrel-session"), "s");
    EXPECT_EQ(seen.Header("accept-encoding"), "");

    auto head = HttpRequest::Head(At("/a%20b"));
    head.SetHeader("If-None-Match", "\"x\"");
    Sent(head);
    EXPECT_EQ(head.GetResult(), HttpRequest::Result::Success);
    EXPECT_EQ(head.Status(), 304);
}

TEST_F(HttpRequestTest, BodiesAreSentAsGiven) {
    Sent(HttpRequest::Post(At("/json"), "{\"a\":1}", "application/json;charset=UTF-8"));
    Sent(HttpRequest::PostForm(At("/form"), {{"files", std::string("a\0b", 3), "hash1"}, {"files", std::string(), "hash2"}}));
    auto log = server.Requests();
    EXPECT_EQ(log[0].body, "{\"a\":1}");
    EXPECT_EQ(log[0].Header("content-type"), "application/json;charset=UTF-8");
    ASSERT_EQ(log[1].parts.size(), 2u);
    EXPECT_EQ(log[1].parts[0].name, "files");
    EXPECT_EQ(log[1].parts[0].fileName, "hash1");
    EXPECT_EQ(log[1].parts[0].body, std::string("a\0b", 3));
    EXPECT_EQ(log[1].parts[1].body, "");
}

TEST_F(HttpRequestTest, EachFailureIsToldApart) {
    server.Serve("/refused", {403, "why"});
    server.Serve("/broken", {200, "0123456789", {}, 4});
    server.Serve("/closed", {.close = true});
    Answer flood;
    for (int i = 0; i < 2000; ++i) flood.headers["X" + std::to_string(i)] = "x";
    server.Serve("/flood", flood);
    server.Serve("/picture", {200, "no picture"});
    auto refused = Sent(HttpRequest::Get(At("/refused")));
    EXPECT_EQ(refused.GetResult(), HttpRequest::Result::HttpError);
    EXPECT_EQ(refused.ErrorText(), "HTTP/1.1 403 Forbidden");
    EXPECT_EQ(*refused.Body(), "why");
    for (const char* path : {"/broken", "/closed", "/flood"}) {
        auto request = Sent(HttpRequest::Get(At(path)));
        EXPECT_EQ(request.GetResult(), HttpRequest::Result::ConnectionError) << path;
        EXPECT_NE(request.ErrorText(), "") << path;
    }
    auto picture = HttpRequest::Get(At("/picture"));
    picture.SetDecoder([](std::string_view) -> std::any { throw Error("cannot decode"); });
    Sent(picture);
    EXPECT_EQ(picture.GetResult(), HttpRequest::Result::DecoderError);
    EXPECT_THROW(picture.Decoded<int>(), Error);

    server.Hold("/slow");
    auto slow = HttpRequest::Get(At("/slow"));
    slow.SetTimeout(0.05);
    EXPECT_EQ(Sent(slow).GetResult(), HttpRequest::Result::ConnectionError);

    for (const char* url : {"", "/path", "file:///etc/passwd", "ftp://host/x", "http://", "http://a b/"}) {
        EXPECT_THROW(HttpRequest::Get(url), Error) << url;
    }
    EXPECT_THROW(HttpRequest::Get("http://h").SetHeader("Vantrel-Session", "a\r\nX: y"), Error);
}

TEST_F(HttpRequestTest, ADroppedRequestIsAborted) {
    server.Hold("/held");
    {
        auto request = HttpRequest::Get(At("/held"));
        request.Send();
        while (server.Held() == 0) std::this_thread::yield();
    }
    while (server.HungUp() == 0) std::this_thread::yield();
    EXPECT_EQ(server.Held(), 0);
}

TEST_F(HttpRequestTest, RedirectsKeepSecretsAtHome) {
    Testing::LocalServer elsewhere;
    server.Serve("/away", {302, "", {{"Location", elsewhere.Address() + "/end"}}});
    server.Serve("/near", {301, "", {{"Location", "/end"}}});
    server.Serve("/file", {302, "", {{"Location", "file:///etc/passwd"}}});
    server.Serve("/loop", {302, "", {{"Location", "/loop"}}});
    server.Serve("/end", {200, "near"});
    elsewhere.Serve("/end", {200, "away"});
    for (const char* path : {"/near", "/away"}) {
        auto request = HttpRequest::Get(At(path));
        request.SetHeader("Vantrel-Session", "secret");
        request.SetHeader("If-None-Match", "x");
        EXPECT_EQ(*Sent(request).Body(), path + 1);
    }
    EXPECT_EQ(server.Requests().at(1).Header("vantrel-session"), "secret");
    EXPECT_EQ(elsewhere.Requests().at(0).Header("vantrel-session"), "");
    EXPECT_EQ(elsewhere.Requests().at(0).Header("if-none-match"), "x");
    for (const char* path : {"/file", "/loop"}) {
        EXPECT_EQ(Sent(HttpRequest::Get(At(path))).GetResult(), HttpRequest::Result::HttpError) << "leads nowhere";
    }
    EXPECT_EQ(Sent(HttpRequest::Post(At("/near"), "x", "text/plain")).Status(), 301);
}

TEST_F(HttpRequestTest, FilesAnswerLikeServers) {
    TestFolder folder;
    std::string path = folder / "a%20#b c";
    Files::Write(path, "abc");
    auto found = Sent(HttpRequest::ReadFile(path)), missing = Sent(HttpRequest::ReadFile(folder / "none"));
    EXPECT_EQ(found.GetResult(), HttpRequest::Result::Success);
    EXPECT_EQ(*found.Body(), "abc");
    EXPECT_EQ(missing.GetResult(), HttpRequest::Result::HttpError);
    EXPECT_EQ(missing.Status(), 404);
}
