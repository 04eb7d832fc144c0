#include "Clients/ServiceClient.h"

#include <gtest/gtest.h>

#include "AppData/LoginState.h"
#include "AppData/UserState.h"
#include "Clients/AuthSystem.h"
#include "DeepLink/DeepLinkUtils.h"
#include "Logging/AnalyticsSystem.h"
#include "Values/Base64Url.h"
#include "base/WallClock.h"
#include "crypto/Crypto.h"
#include "files/Files.h"
#include "support/Errors.h"
#include "support/MakersHosts.h"
#include "support/ScriptedPopups.h"
#include "web/HttpRequest.h"

using namespace Vantrel;
using namespace Vantrel::AppData;
using namespace Vantrel::Clients;
using Lines = std::vector<std::string>;

namespace {

class ServiceClientTest : public testing::Test {
protected:
    MakersHosts hosts;
    Testing::LocalServer& server = hosts.server;
    Testing::AccountService& service = hosts.account;
    Handle<ScriptedPopups> popups = New<ScriptedPopups>();

    ServiceClientTest() {
        LoginState::Initialize();
        UserState::Initialize();
        ServiceClient::Initialize();
    }

    // Loads the page that the program has opened in the browser, and returns its link back into the program.
    static Handle<DeepLink::UserLoginDeepLinkHandler> TakeLink() {
        auto page = Web::HttpRequest::Get(Loop::OpenedOutside());
        page.Send();
        RunFramesUntil([&] { return page.IsDone(); });
        return DeepLink::DeepLinkUtils::Parse(Testing::AccountService::LinkOn(*page.Body()), true).As<DeepLink::UserLoginDeepLinkHandler>();
    }
    auto Finish(const Handle<DeepLink::UserLoginDeepLinkHandler>& link) {
        return Await(ServiceClient::Login(link->provider, link->state, link->code, {.router = popups}));
    }
    void SignIn() {
        ServiceClient::StartGoogleLogin();
        Finish(TakeLink());
        TakePopups();
        server.TakeLines();
    }

    // The first line of each popup and notice since the last call.
    Lines TakePopups() {
        Lines lines;
        for (auto& message : std::exchange(popups->messages, {})) {
            std::string text = message.Get().ToStd();
            lines.push_back(text.substr(0, text.find('\n')));
        }
        return lines;
    }
    bool IsSignedIn() const { return Files::ReadLatest(hosts.folder / "AppData/User").has_value(); }
};

template <class T> std::string FailureOf(const Task<T>& task) {
    return ErrorOf([&] { Await(task); });
}

const std::string Expired = "Your Vantrel authentication has expired.";

}  // namespace

TEST_F(ServiceClientTest, TheBrowserSignsInAcrossARestartAndOnlyOnce) {
    ServiceClient::StartAppleLogin();
    auto link = TakeLink();
    LoginState::Initialize();
    EXPECT_EQ(Finish(link)->profile->FullName(), "Ann#0042");
    EXPECT_EQ(TakePopups(), Lines{"Signed up"});
    EXPECT_EQ(UserState::Token().Get(), "token1");
    EXPECT_EQ(FailureOf(ServiceClient::Login("apple", link->state, link->code, {.router = popups})),
        "Failed state continue: state=" + link->state.ToStd());
    EXPECT_EQ(TakePopups(), Lines{"Failed to sign in."});
    EXPECT_TRUE(IsSignedIn());

    ServiceClient::StartWechatLogin();
    Finish(TakeLink());
    EXPECT_EQ(TakePopups(), Lines{"Signed in"});
    auto& events = Analytics::AnalyticsSystem::GetRecorded().events;
    EXPECT_EQ(events[events.size() - 2].name, "sign_up");
    EXPECT_EQ(events.back().name, "login");

    // A messaging app can sign the user in by itself. It gets only the state.
    Auth::AuthSystem::wechat = [&](const String& state) { link->state = state; };
    ServiceClient::StartWechatLogin();
    Auth::AuthSystem::wechat = nullptr;
    EXPECT_EQ(FailureOf(ServiceClient::Login("other", link->state, "c", {})), "Invalid provider: provider=other");
    EXPECT_EQ(FailureOf(ServiceClient::Login("wechat-native", nullptr, "c", {})), "Invalid state: state=");
    server.Serve("/user/login/wechat-native", {200, R"({"type":"banned"})"});
    EXPECT_EQ(FailureOf(ServiceClient::Login("wechat-native", link->state, "c", {.router = popups})),
        "Failed to login: banned");
    EXPECT_EQ(TakePopups(), Lines{"Your Vantrel account has been banned."});
}

TEST_F(ServiceClientTest, AnExpiredSignInIsForgottenAndSaid) {
    SignIn();
    server.ServeNext("/user/info", {401, ""});
    server.ServeNext("/user/info", {500, ""});
    popups->answers = {false, true, false};
    EXPECT_NE(FailureOf(ServiceClient::GetUserInfo({.router = popups})), "");
    EXPECT_EQ(TakePopups(), (Lines{Expired, "Failed to load user info.", "Failed to load user info."}));
    EXPECT_FALSE(IsSignedIn());
    auto requests = server.Requests();
    EXPECT_EQ(requests[requests.size() - 2].Header("vantrel-user-token"), "token1");
    EXPECT_EQ(requests[requests.size() - 2].Header("vantrel-user-id"), "7");
    for (const char* header : {"vantrel-user-token", "vantrel-user-id"}) EXPECT_FALSE(requests.back().headers.contains(header));

    SignIn();
    server.ServeNext("/user/edit/name", {500, ""});
    EXPECT_NE(FailureOf(ServiceClient::EditName("Anna", {.router = popups})), "");
    EXPECT_EQ(TakePopups(), Lines{"Failed to edit name."});
    EXPECT_TRUE(IsSignedIn());
}

TEST_F(ServiceClientTest, ALateAnswerForAnotherUserChangesNothing) {
    for (int status : {200, 401}) {
        SignIn();
        server.Hold("/user/info");
        server.ServeNext("/user/info", {status, "{\"profile\":" + service.Profile().dump() + "}"});
        auto late = ServiceClient::GetUserInfo({.router = popups});
        RunFramesUntil([&] { return server.Held() == 1; });
        auto other = *UserState::Info().Get()->profile;
        other.id = "8";
        UserState::Login("other", Core::Service::ServiceUserInfo{other});
        server.Release("/user/info");
        RunFramesUntil([&] { return late.IsDone(); });
        EXPECT_EQ(UserState::Token().Get(), "other");
        EXPECT_EQ(UserState::Profile().Get()->id, "8");
        EXPECT_EQ(TakePopups(), status == 200 ? Lines{} : Lines{"Failed to load user info."});
    }
}

TEST_F(ServiceClientTest, ALateAnswerUndoesNoEdit) {
    SignIn();
    server.Hold("/user/info");
    server.ServeNext("/user/info", {200, "{\"profile\":" + service.Profile().dump() + "}"});
    auto late = ServiceClient::GetUserInfo({});
    RunFramesUntil([&] { return server.Held() == 1; });
    Await(ServiceClient::EditAboutMe("I play at night.", {}));
    server.Release("/user/info");
    Await(late);
    EXPECT_EQ(UserState::Profile().Get()->aboutMe, "I play at night.");
}

TEST_F(ServiceClientTest, SigningOutWorksWithoutTheService) {
    SignIn();
    Await(ServiceClient::Logout({.router = popups}));
    EXPECT_EQ(TakePopups(), Lines{"Signed out"});
    EXPECT_FALSE(IsSignedIn());
    SignIn();
    Await(ServiceClient::Delete({.router = popups}));
    EXPECT_EQ(TakePopups(), Lines{"Deleted Account"});
    EXPECT_FALSE(IsSignedIn());

    server.Serve("/user/logout", {.close = true});
    server.Serve("/user/delete", {.close = true});
    SignIn();
    EXPECT_NE(FailureOf(ServiceClient::Logout({.router = popups})), "");
    EXPECT_EQ(TakePopups(), (Lines{"Failed to sign out.", "Signed out"}));
    EXPECT_FALSE(IsSignedIn());
    SignIn();
    EXPECT_NE(FailureOf(ServiceClient::Delete({.router = popups})), "");
    EXPECT_EQ(TakePopups(), Lines{"Failed to delete account."});
    EXPECT_FALSE(IsSignedIn());
}

TEST_F(ServiceClientTest, AProfileIsAskedForOnceHoweverManyWantIt) {
    auto get = [](const char* handle) { return ServiceClient::GetUserProfileCached(handle, {}); };
    server.Hold("/users/handle/0042");
    CancellationSource source;
    auto gone = ServiceClient::GetUserProfileCached("0042", source.Token());
    std::vector<Task<ServiceClient::UserProfile>> waiting;
    for (int i = 0; i < 9; ++i) waiting.push_back(get("0042"));
    source.Cancel();
    EXPECT_TRUE(gone.IsCancelled());
    server.Release("/users/handle/0042");
    for (auto& task : waiting) EXPECT_EQ(Await(task)->name, "Ann");
    EXPECT_EQ(server.TakeLines(), Lines{"GET /users/handle/0042"});

    // A user who was not found is not requested again, unless somebody asks directly.
    server.ServeNext("/users/handle/a%20b", {404, ""});
    EXPECT_TRUE(Await(get("a b")).IsNull());
    EXPECT_TRUE(get("a b").Result().IsNull());
    server.Serve("/users/handle/a%20b", {200, service.Profile().dump()});  // under another handle than the one asked for
    Await(ServiceClient::GetUserProfile("a b", {}));
    EXPECT_EQ(get("a b").Result()->handle, "0042");
    EXPECT_EQ(server.TakeLines().size(), 2u);

    server.ServeNext("/users/handle/0043", {.close = true}, 2);  // a broken request is repeated once by itself
    EXPECT_TRUE(Await(get("0043")).IsNull());
    EXPECT_FALSE(Await(get("0043")).IsNull()) << "only the connection had kept it back";
    server.TakeLines();

    for (const char* handle : {"", "12345678901234567"}) {
        EXPECT_TRUE(get(handle).Result().IsNull());
        EXPECT_EQ(FailureOf(ServiceClient::GetUserProfile(handle, {})), std::string("Invalid handle: handle=") + handle);
    }
    EXPECT_EQ(server.TakeLines(), Lines{});
}

TEST_F(ServiceClientTest, EditsAreSeenEverywhereAtOnce) {
    SignIn();
    Await(ServiceClient::EditName("Anna", {.router = popups}));
    Await(ServiceClient::EditAvatar({"default", "fish", "#000000", "default", "#FFFFFF"}, {.router = popups}));
    Await(ServiceClient::EditBanner("theme-x", {.router = popups}));
    Await(ServiceClient::EditAboutMe("Hi", {.router = popups}));
    Await(ServiceClient::EditFavorites({"vantrel://h/levels/x"}, {.router = popups}));
    EXPECT_EQ(TakePopups(), (Lines{"Name Edited", "Avatar Edited", "Banner Edited", "About Me Edited", "Favorites Edited"}));
    auto profile = UserState::Profile().Get();
    EXPECT_EQ(ToText(*profile), ToText(*ServiceClient::GetUserProfileCached("0042", {}).Result()));
    EXPECT_EQ(Join(profile->name, profile->avatarForegroundType, profile->bannerType, profile->aboutMe, profile->favorites[0]),
        "Annafishtheme-xHivantrel://h/levels/x");

    server.TakeLines();
    EXPECT_EQ(FailureOf(ServiceClient::EditFavorites({String()}, {.router = popups})), "$.Favorites[0] is null");
    EXPECT_EQ(server.TakeLines(), Lines{}) << "what makes no sense is never sent";
    EXPECT_EQ(TakePopups(), Lines{"Failed to edit favorites."});
}

TEST_F(ServiceClientTest, StatementsReachOthersByteForByte) {
    SignIn();
    auto [data, signature] = Await(ServiceClient::AuthenticateMultiplayer("http://h", "a b", {.router = popups}));
    EXPECT_TRUE(service.HasSigned(*data, signature.ToStd()));
    std::string bytes = *Crypto::FromBase64(signature);
    EXPECT_TRUE(ServiceClient::Verify(*data, bytes));
    EXPECT_FALSE(ServiceClient::Verify(*data + " ", bytes));
    for (auto& task : {ServiceClient::AuthenticateServer("http://h", {}), ServiceClient::AuthenticateExternal("http://h", {})}) {
        auto statement = Await(task);
        EXPECT_TRUE(service.HasSigned(*statement.data, statement.signature.ToStd()));
    }

    std::string now = "{\"time\":" + std::to_string(WallClock::UnixMilliseconds()) + " }";
    for (auto& [body, fault] : {std::pair<std::string, std::string>(now, ""), {"", "$ is null"},
             {R"({"time":0})", "$.Time is out of range"}}) {
        server.ServeNext("/user/authenticate/server", {200, body});
        auto task = ServiceClient::AuthenticateServer("http://h", {.router = popups});
        EXPECT_EQ(FailureOf(task), fault);
        EXPECT_EQ(TakePopups(), fault.empty() ? Lines{} : Lines{"Your system time is incorrect."});
        if (fault.empty()) EXPECT_TRUE(*task.Result().data == body && task.Result().signature.IsNull());
    }
}

// The key and the signature are a published test vector for ECDSA with P-256 and SHA-256.
TEST_F(ServiceClientTest, OnlyTheServicesOwnSignatureCounts) {
    Product product;
    product.signatureKeyX = "YP7UuiVanTHJYet0xjVtaMBJuJI7Yfps5mliLmDyn7Y";
    product.signatureKeyY = "eQP-EAi4vJmkGunpVii8ZPLxsgwtfp9Rd6PClNRGIpk";
    Product::Replace(product);
    std::string signature = *Crypto::FromBase64(
        Base64Url::Unescape("79SLKqy2qP0RQN2c1F6B1p0sh3tWqvmRw00OqE6vNxb3yxyULWV8QdQ2x6G24p9l8-kA27mv9AZNxKsvhDrNqA"));
    EXPECT_TRUE(ServiceClient::Verify("sample", signature));
    EXPECT_TRUE(ServiceClient::Verify("sample", signature + "x")) << "what follows is ignored";
    EXPECT_FALSE(ServiceClient::Verify("samplE", signature));
    EXPECT_FALSE(ServiceClient::Verify("sampl\xff", signature));
    EXPECT_THROW(ServiceClient::Verify("sample", signature.substr(1)), Error);
}
