#include "Clients/CustomServerClient.h"

#include <unordered_map>

#include "AppData/Session.h"
#include "AppData/UserState.h"
#include "Clients/ServiceClient.h"
#include "Core/Server/ServerAuthenticate.h"
#include "Core/ServerAddress.h"
#include "I18n/Clients.h"
#include "Resources/ResourceClient.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "base/Frame.h"

namespace Vantrel::Clients {

namespace Hrq = Web::Hrq;
namespace Session = AppData::Session;
namespace UserState = AppData::UserState;
using Core::Server::ServerAuthenticate, Web::HttpRequest, Web::WebUtils::Retry;

static const auto& Texts = I18n::Clients.CustomServer.Authentication;

// Items may write their server with a "/" at the end, or without https. Its session and its settings must be the same.
CustomServerClient::CustomServerClient(String title, String serverAddress)
    : ResourceServerClient(std::move(title), Core::GetDefaultTitle(Core::SanitizeInputAddress(serverAddress))),
      address(Core::SanitizeInputAddress(serverAddress)),
      vl_(Core::VL{Core::ServerType::CustomServer, address}) {}

Core::RL CustomServerClient::ToRL(const Core::Vrl& vrl) const { return ResourceClient::ToRL(vrl, address); }

// ---- Sending requests ----

// The state of automatic sign-in, by the server's address.
struct AutomaticLogin {
    double errorSeenAt = -std::numeric_limits<double>::infinity();  // when it last showed the user a connection error
    bool isServerAway = false;                                      // whether the server has been unreachable since then
};
[[clang::no_destroy]] static std::unordered_map<String, AutomaticLogin> automaticLogins;

// If a key occurs more than once, the last value counts, in the place of the first.
String CustomServerClient::GetUrl(const String& path, const Queries& queries) const {
    auto language = Configurations::Server::Localization(*vl_).Get();
    auto fallback = Configurations::Server::FallbackLocalization(*vl_).Get();
    Form all;
    all.values.Set("localization", language ? language->name : Settings::UI::Localization.Get().name);
    all.values.Set("fallbackLocalization", fallback ? fallback->name : Settings::UI::FallbackLocalization.Get().name);
    for (auto& [key, value] : Configurations::Server::Options(*vl_).Get()) all.values.Set(key, value);
    for (auto& [key, value] : queries) all.values.Set(key, value);
    return Join(address, path, "?", all.SerializedValues());
}

// Starts over after each sign-in, and when the session turns out to have expired.
Task<HttpRequest> CustomServerClient::Exchange(Call call, MakeRequest makeRequest, Config config) {
    String url = GetUrl(call.path, call.queries);
    for (bool isFirst = true;; isFirst = false) {
        if (!config.loading.IsAbsent()) config.loading.Set(call.texts.loading.Get());
        if (!config.progress.IsAbsent()) config.progress.Set(0);
        if (isFirst) co_await LoginAutomatically(config);  // only once: a server may keep issuing expired sessions

        auto session = Session::TryGet(address);
        if (session && session->isExpired) {
            if (config.router) co_await LoginOnce([=] { return AskToSignIn(Texts.Expired.Description, config); }, config);
            continue;
        }
        HttpRequest hrq = Hrq::WithHeader(makeRequest(url), "Vantrel-Session", session ? session->session : nullptr);
        std::exception_ptr refusal;
        try {
            Hrq::Progress report;
            if (!config.progress.IsAbsent()) report = [progress = config.progress](float value) { progress.Set(value); };
            co_await Hrq::Send(hrq, report, config.token);
            if (!config.progress.IsAbsent()) config.progress.Set(1);
            co_return hrq;
        } catch (const Web::ConnectionException&) {
            automaticLogins[address].isServerAway = true;
            throw;
        } catch (const Web::ServerHttpException&) {
            if (!config.router || hrq.Status() != 401) throw;
            refusal = std::current_exception();
        }
        if (session) Session::Remove(address, session->session);
        if (session || !co_await LoginOnce([=] { return OfferToSignIn(config); }, config)) std::rethrow_exception(refusal);
    }
}

template <class T>
Task<bool> CustomServerClient::Check(String path, Queries queries, CancellationToken token, auto... kind) {
    std::optional<HttpRequest> hrq;
    try {
        hrq = Hrq::Get(GetUrl(path, queries));
        auto session = Session::TryGet(address);
        if (session && !session->isExpired) Hrq::WithHeader(*hrq, "Vantrel-Session", session->session);
        co_await Hrq::Send(*hrq, token);
        Hrq::Json<T>(*hrq, kind...);
        co_return true;
    } catch (const std::exception&) {
        co_return hrq && !hrq->Header("Vantrel-Version").IsNullOrEmpty();
    }
}

Task<bool> CustomServerClient::CheckServerInfo(CancellationToken token) {
    return Check<Core::Server::ServerInfo>(Core::Server::ServerInfo::GetUrl(), {}, token);
}
Task<bool> CustomServerClient::CheckInfo(Core::ItemType kind, String type, CancellationToken token) {
    Queries queries;
    if (!type.IsNull()) queries.Set("type", type);
    return Check<Core::Server::ServerItemInfo>(Core::Server::ServerItemInfo::GetUrl(kind), queries, token, kind);
}
Task<bool> CustomServerClient::CheckList(Core::ItemType kind, Queries queries, int32_t page, CancellationToken token) {
    queries.Set("page", ToText(page));
    return Check<Core::Server::ServerItemList>(Core::Server::ServerItemList::GetUrl(kind), queries, token, kind);
}
Task<bool> CustomServerClient::CheckDetails(Core::ItemType kind, String name, CancellationToken token) {
    return Check<Core::Server::ServerItemDetails>(Core::Server::ServerItemDetails::GetUrl(kind, name), {}, token, kind);
}

// ---- Signing in ----

static bool HasAccount() { return !UserState::Token().Get().IsNull(); }

Task<bool> CustomServerClient::AskToSignIn(I18n::FormatText<1> question, Config config) {
    auto user = UserState::Profile().Get();
    auto ask = [=, name = user ? user->FullName() : ""] { return question(name); };
    return config.router->ShowConfirmation(ask, config.token);
}

// For a request that the server has refused because it came without a session.
Task<bool> CustomServerClient::OfferToSignIn(Config config) {
    if (!HasAccount()) {
        auto reason = []() -> Dep<String> { return Texts.Required.NotLoggedInError.Description; };
        co_await config.router->ShowAccountError(reason, config.token);
        config.token.ThrowIfCancelled();  // the user may have left the screen meanwhile
    }
    co_return HasAccount() && co_await AskToSignIn(Texts.Required.Confirmation.Description, config);
}

// Requests that a screen sends together are refused together. Only the first one asks the user, and the others wait for the
// answer. If the first one's screen is left before there is an answer, the next request asks.
Task<bool> CustomServerClient::LoginOnce(std::function<Task<bool>()> askUser, Config config) {
    [[clang::no_destroy]] static std::unordered_map<String, CancellationToken> loginsUnderWay;  // by address
    if (IsAuthenticated()) co_return true;
    auto [first, isFirst] = loginsUnderWay.try_emplace(address, config.token);
    if (!isFirst) {
        auto asker = first->second;
        co_await Frame::Until([server = address] { return !loginsUnderWay.contains(server); }, config.token);
        co_return asker.IsCancelled() ? co_await LoginOnce(askUser, config) : IsAuthenticated();
    }
    struct End {
        String server;
        ~End() { loginsUnderWay.erase(server); }
    } end{address};
    if (!co_await askUser()) co_return false;
    co_await Login(config);
    co_return true;
}

bool CustomServerClient::IsAuthenticated() const {
    auto session = Session::TryGet(address);
    return session && !session->isExpired;
}

static Task<Shared<ServerAuthenticate::Response>> PresentStatement(
    String url, ServiceClient::SignedStatement statement, Web::RequestConfig config) {
    if (!config.loading.IsAbsent()) config.loading.Set(Texts.Login.Loading.Value());
    auto hrq = Hrq::WithHeader(Hrq::PostRawJson(url, *statement.data), "Vantrel-Signature", statement.signature);
    co_await Hrq::Send(hrq, config.token);
    auto answer = Hrq::Json<ServerAuthenticate::Response>(hrq);
    Hrq::WithHeader(hrq, "Vantrel-Session", answer->session);  // throws here, once, if no request can carry the session
    co_return answer;
}

Task<> CustomServerClient::Login(Config config) {
    config.progress = {};
    co_await RequireAccount(Texts.NotLoggedInError.Description, config);
    String user = UserState::Token().Get();
    auto statement = co_await ServiceClient::AuthenticateServer(address, config);
    String url = Join(address, ServerAuthenticate::GetUrl());
    auto answer = co_await Retry<Shared<ServerAuthenticate::Response>>(
        [=] { return PresentStatement(url, statement, config); },
        Web::WebUtils::TextsOf(Texts.Login, Title()).error, config);
    if (user != UserState::Token().Get()) co_return;  // somebody else has signed in meanwhile, whose session it is not
    Session::Set(address, answer->session, answer->expiration);

    auto isAutomatic = Configurations::Server::AutoLogin(*vl_), wasAsked = Configurations::Server::AskAutoLogin(*vl_);
    if (!config.router || !config.router->IsActive() || isAutomatic.Get() || wasAsked.Get()) co_return;
    auto question = []() -> Dep<String> { return Texts.AutoLogin.Description; };
    if (co_await config.router->ShowConfirmation(question, config.token)) isAutomatic.Set(true);
    wasAsked.Set(true);
}

static Task<bool> AlreadyAgreed() { co_return true; }

// Signs in before a request if the user has agreed to that. If this fails, the request goes out without a session. Once the
// user has seen the failure, no further attempt is made: for 5 minutes after a connection error, for good after any other.
// But if the server itself could not be reached in these 5 minutes either, the next request tries to sign in again, without
// showing a failure: the connection may be back.
Task<> CustomServerClient::LoginAutomatically(Config config) {
    auto isAutomatic = Configurations::Server::AutoLogin(*vl_);
    if (!isAutomatic.Get() || IsAuthenticated()) co_return;
    constexpr double PauseSeconds = 300;
    AutomaticLogin& login = automaticLogins[address];
    bool isPaused = Frame::Time() - login.errorSeenAt < PauseSeconds;
    if (isPaused && !login.isServerAway) co_return;
    if (isPaused) config.router = nullptr;
    auto isFailureSeen = [config] { return config.router && config.router->HasScreen(); };
    try {
        co_await LoginOnce(AlreadyAgreed, config);
    } catch (const Web::ConnectionException&) {
        if (isFailureSeen()) login.errorSeenAt = Frame::Time();
    } catch (const std::exception&) {
        if (isFailureSeen()) isAutomatic.Set(false);
    }
    login.isServerAway = false;
}

void CustomServerClient::Logout() {
    Session::Remove(address);
    Configurations::Server::AutoLogin(*vl_).Set(false);
}

Task<> CustomServerClient::RequireAccount(I18n::PlainText message, Config config) {
    if (!HasAccount() && config.router) {
        co_await config.router->ShowAccountError([=]() -> Dep<String> { return message; }, config.token);
    }
    if (!HasAccount()) throw Error("Not logged in");
}

}  // namespace Vantrel::Clients
