#include "web/HttpRequest.h"

#include <dlfcn.h>
#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/tcp.h>

#include <ranges>
#include <thread>

#include "base/Limits.h"
#include "support/LocalServer.h"
#include "web/NetworkChange.h"
#include "web/SilentHosts.h"
#include "web/Uri.h"

using namespace Vantrel;
using Testing::Answer;
using Web::HttpRequest;

// Replaces the C library's function. Names with the first ending are looked up for ten seconds, and not found. Those with the
// second have two addresses, for WebSocketTest.
static constexpr std::string_view Silent = ".silent", Double = ".double";
static std::atomic<bool> isSilentAsked = false;
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found) noexcept(false) {
    static const auto real = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (name && std::string_view(name).ends_with(Double)) {
        int error = real("127.0.0.2", service, hints, found);
        return error ? error : real("127.0.0.1", service, hints, &(*found)->ai_next);
    }
    if (!name || !std::string_view(name).ends_with(Silent)) return real(name, service, hints, found);
    isSilentAsked = true;
    std::this_thread::sleep_for(std::chrono::seconds(10));
    return EAI_AGAIN;
}

namespace {

HttpRequest Sent(HttpRequest request) {
    request.Send();
    while (!request.IsDone()) std::this_thread::yield();
    return request;
}

// A sink that keeps all bytes, or fails like a full disk.
struct Kept final : Files::Sink {
    std::string bytes;
    bool isClosed = false, isFull = false;
    void Write(std::string_view piece) override {
        if (isFull) throw Error("The disk is full");
        bytes += piece;
    }
    void Close() override { isClosed = true; }
};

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

    for (const char* path : {"/levels/..", "/levels/./info"}) {  // items may have such names
        Sent(HttpRequest::Get(At(path)));
        EXPECT_EQ(server.Requests().back().target, path);
    }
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

TEST_F(HttpRequestTest, TellsHowMuchHasCome) {
    server.Serve("/half", {.body = "0123456789", .stopAfter = 4});
    auto request = HttpRequest::Get(At("/half"));
    request.Send();
    while (!request.IsDone() && request.Progress() != 0.4f) std::this_thread::yield();
    EXPECT_FALSE(request.IsDone());
}

TEST_F(HttpRequestTest, EachFailureIsToldApart) {
    server.Serve("/refused", {403, "why"});
    server.Serve("/broken", {200, "0123456789", {}, 4});
    server.Serve("/closed", {.close = true});
    Answer flood;
    for (int i = 0; i < 2000; ++i) flood.headers["X" + std::to_string(i)] = std::string(1000, 'x');
    server.Serve("/flood", flood);
    server.Serve("/long", {200, std::string((64 << 20) + 1, 'x')});
    server.Serve("/stuck", {.body = "0123456789", .stopAfter = 4});
    auto refused = Sent(HttpRequest::Get(At("/refused")));
    EXPECT_EQ(refused.GetResult(), HttpRequest::Result::HttpError);
    EXPECT_EQ(refused.ErrorText(), "HTTP/1.1 403 Forbidden");
    EXPECT_EQ(*refused.Body(), "why");
    Answer numberOnly{100};
    numberOnly.takeOver = [](int socket) { dprintf(socket, "HTTP/1.1 502\r\nContent-Length: 0\r\n\r\n"); };
    server.Serve("/down", numberOnly);
    EXPECT_EQ(Sent(HttpRequest::Get(At("/down"))).ErrorText(), "HTTP/1.1 502 Bad Gateway");
    for (const char* path : {"/broken", "/closed", "/stuck"}) {
        auto request = HttpRequest::Get(At(path));
        request.SetPatience(0.5);
        Sent(request);
        EXPECT_EQ(request.GetResult(), HttpRequest::Result::ConnectionError) << path;
        EXPECT_NE(request.ErrorText(), "") << path;
    }
    EXPECT_NE(Sent(HttpRequest::Get(At("/flood"))).GetResult(), HttpRequest::Result::Success);
    EXPECT_THROW(std::rethrow_exception(Sent(HttpRequest::Get(At("/long"))).Failure()), Excess) << "the server is well";
    server.Hold("/slow");
    auto slow = HttpRequest::Get(At("/slow"));
    slow.SetPatience(0.01);  // counts only once an answer has begun
    slow.SetTimeout(0.05);
    EXPECT_EQ(Sent(slow).GetResult(), HttpRequest::Result::ConnectionError);

    Answer tunnel;  // to a server that does not answer yet
    tunnel.takeOver = [](int socket) {
        for (char heard; read(socket, &heard, 1) > 0;) {}
    };
    server.SetHandler([=](auto&) { return tunnel; });
    setenv("https_proxy", server.Address().c_str(), 1);
    auto start = std::chrono::steady_clock::now();
    auto proxied = HttpRequest::Get("https://example.org/");
    proxied.SetPatience(0);
    proxied.SetTimeout(0.3);
    Sent(proxied);
    unsetenv("https_proxy");
    EXPECT_GE(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(300)) << "only the proxy has answered";

    for (const char* url : {"", "/path", "file:///etc/passwd", "ftp://host/x", "http://", "http://a b/"}) {
        EXPECT_THROW(HttpRequest::Get(url), Error) << url;
    }
    EXPECT_THROW(HttpRequest::Get("http://h").SetHeader("Vantrel-Session", "a\r\nX: y"), Error);
}

TEST_F(HttpRequestTest, WhatIsPostedIsSentOnce) {
    server.Serve("/page", {200, "x"});
    server.Serve("/comment", {.close = true});
    for (auto form : {HttpRequest::Post(At("/comment"), "Hello", "text/plain"), HttpRequest::PostForm(At("/comment"), {})}) {
        Sent(HttpRequest::Get(At("/page")));  // leaves a connection for others to use
        server.TakeLines();
        EXPECT_EQ(Sent(form).GetResult(), HttpRequest::Result::ConnectionError);
        EXPECT_EQ(server.TakeLines(), std::vector<std::string>{"POST /comment"});
    }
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

// Once the machine has changed its network, what is sent on a connection of the old one gets no answer, not even a refusal.
TEST_F(HttpRequestTest, NoConnectionIsTrustedForLongerThanAMinute) {
    server.Hold("/");
    auto request = HttpRequest::Get(At("/"));
    request.Send();
    while (server.Held() == 0) std::this_thread::yield();
    int port = Web::Uri::Parse(server.Address())->port.value(), milliseconds = 0;
    for (int file = 0; file < 1000; ++file) {
        sockaddr_in other{};
        socklen_t size = sizeof other, length = sizeof milliseconds;
        if (getpeername(file, reinterpret_cast<sockaddr*>(&other), &size) != 0 || ntohs(other.sin_port) != port) continue;
        getsockopt(file, IPPROTO_TCP, TCP_USER_TIMEOUT, &milliseconds, &length);
    }
    EXPECT_EQ(milliseconds, 60'000);
    server.Release("/");
}

TEST_F(HttpRequestTest, AConnectionOfAnotherNetworkIsNotUsedAgain) {
    Answer last{200, "before", {{"Content-Length", "6"}}};
    last.takeOver = [](int socket) {
        for (char heard; read(socket, &heard, 1) > 0;) {}  // never answers again
    };
    server.ServeNext("/page", last);
    server.Serve("/page", {200, "after"});
    EXPECT_EQ(*Sent(HttpRequest::Get(At("/page"))).Body(), "before");
    std::this_thread::sleep_for(std::chrono::milliseconds(2100));
    Web::ReportNetworkChange();
    auto request = HttpRequest::Get(At("/page"));
    request.SetTimeout(10);
    EXPECT_EQ(*Sent(request).Body(), "after");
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
    setenv("http_proxy", server.Address().c_str(), 1);  // so that this server answers for another one, at the usual port
    server.Serve("http://xn--bcher-kva.example/a", {302, "", {{"Location", "http://bücher.example:80/b"}}});
    auto named = HttpRequest::Get("http://Bücher.example/a");
    named.SetHeader("Vantrel-Session", "secret");
    Sent(named);
    unsetenv("http_proxy");
    EXPECT_TRUE(server.Requests().back().target.ends_with("/b"));
    EXPECT_EQ(server.Requests().back().Header("vantrel-session"), "secret") << "the port is the same";

    auto form = Sent(HttpRequest::Post(At("/near"), "x", "text/plain"));
    EXPECT_EQ(form.GetResult(), HttpRequest::Result::HttpError) << "nobody has taken what was sent";
    EXPECT_EQ(form.Status(), 301);
}

TEST_F(HttpRequestTest, FilesGoWhereTheyAreWanted) {
    server.Serve("/file", {200, "0123456789"});
    server.Serve("/broken", {200, "0123456789", {}, 4});
    server.Serve("/refused", {403, "why"});
    server.Serve("/moved", {302, "elsewhere", {{"Location", "/file"}}});
    auto get = [&](const char* path, std::shared_ptr<Kept> kept) { return Sent(HttpRequest::GetInto(At(path), kept)); };
    for (const char* path : {"/file", "/moved"}) {
        auto kept = std::make_shared<Kept>();
        EXPECT_EQ(get(path, kept).GetResult(), HttpRequest::Result::Success);
        EXPECT_TRUE(kept->isClosed);
        EXPECT_EQ(kept->bytes, "0123456789");
    }
    for (const char* path : {"/broken", "/refused"}) {
        auto kept = std::make_shared<Kept>();
        EXPECT_NE(get(path, kept).GetResult(), HttpRequest::Result::Success);
        EXPECT_FALSE(kept->isClosed);
        EXPECT_NE(kept->bytes, "why");
    }
    auto full = std::make_shared<Kept>();
    full->isFull = true;
    auto failed = get("/file", full);
    EXPECT_EQ(failed.GetResult(), HttpRequest::Result::Failure);
    EXPECT_THROW(std::rethrow_exception(failed.Failure()), Error);
}

TEST_F(HttpRequestTest, ANameThatNobodyAnswersHoldsUpNeitherOthersNorTheEnd) {
    auto ask = [] {
        auto request = HttpRequest::Get(Join("http://nobody", Silent).View());
        request.Send();
        while (!isSilentAsked) std::this_thread::yield();
    };
    GTEST_FLAG_SET(death_test_style, "threadsafe");  // earlier tests may have left threads
    auto start = std::chrono::steady_clock::now();
    EXPECT_EXIT({ ask(); std::exit(7); }, testing::ExitedWithCode(7), "");
    server.Serve("/page", {200, "x"});
    ask();
    EXPECT_EQ(*Sent(HttpRequest::Get(At("/page"))).Body(), "x");
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(8));
}

TEST_F(HttpRequestTest, AHostIsAskedForSoManyDocumentsAtOnce) {
    server.Hold("/page");
    std::vector<HttpRequest> pages;
    for (int i = 0; i < 40; ++i) {
        pages.push_back(HttpRequest::Get(At("/page")));
        pages.back().Send();
    }
    while (server.Held() < 32) std::this_thread::yield();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(server.Held(), 32);
    server.Release("/page");
    for (auto& page : pages) {
        while (!page.IsDone()) std::this_thread::yield();
    }
}

TEST_F(HttpRequestTest, DocumentsDoNotWaitForFiles) {
    server.Hold("/file");
    std::vector<HttpRequest> files;
    for (int i = 0; i < 20; ++i) {
        files.push_back(HttpRequest::GetInto(At("/file"), std::make_shared<Kept>()));
        files.back().Send();
    }
    while (server.Held() < 8) std::this_thread::yield();
    server.Serve("/document", {200, "text"});
    EXPECT_EQ(*Sent(HttpRequest::Get(At("/document"))).Body(), "text");
    EXPECT_EQ(server.Held(), 8) << "files have so many connections to one host";
    files.back().Abort();  // while it waits for a connection
    while (!files.back().IsDone()) std::this_thread::yield();
    server.Release("/file");
    for (auto& file : files) {
        while (!file.IsDone()) std::this_thread::yield();
    }
}

TEST_F(HttpRequestTest, ASilentHostIsWaitedForOnce) {
    Testing::LocalServer other;
    other.Serve("/moved", {302, "", {{"Location", At("/there")}}});
    other.Serve("/slow", {504});
    for (const char* path : {"/broken", "/late"}) server.Serve(path, {.close = true});
    auto fails = [](const std::string& url) {
        return Sent(HttpRequest::Get(url)).GetResult() == HttpRequest::Result::ConnectionError;
    };
    auto costsNothing = [&](int) {
        auto skippedRequests = Web::RememberSilentHosts();
        return fails(At("/broken")) && !fails(At("/there"));
    };
    EXPECT_TRUE(std::ranges::any_of(std::views::iota(0, 20), costsNothing)) << "but on a busy machine";

    {
        auto skippedRequests = Web::RememberSilentHosts();
        server.Hold("/late");
        other.Hold("/slow");
        auto late = HttpRequest::Get(At("/late")), slow = HttpRequest::Get(other.Address() + "/slow");
        late.Send();
        slow.Send();
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        server.Release("/late");
        other.Release("/slow");
        while (!late.IsDone() || !slow.IsDone()) std::this_thread::yield();
        server.TakeLines();
        EXPECT_TRUE(fails(At("/there")));
        EXPECT_TRUE(fails(other.Address() + "/moved"));
        EXPECT_TRUE(server.TakeLines().empty());
        EXPECT_FALSE(fails(other.Address() + "/there")) << "only one of its pages takes too long";
    }
    EXPECT_FALSE(fails(At("/there"))) << "nobody remembers it any more";
}
