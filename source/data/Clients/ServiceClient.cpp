#include "Clients/ServiceClient.h"

#include <unordered_map>

#include "AppData/LoginState.h"
#include "AppData/UserState.h"
#include "Clients/AuthSystem.h"
#include "Core/Product.h"
#include "Core/Service/ServiceAuthenticate.h"
#include "I18n/Clients.h"
#include "Logging/AnalyticsSystem.h"
#include "Values/Base64Url.h"
#include "Web/Hrq.h"
#include "Web/WebUtils.h"
#include "crypto/Crypto.h"
#include "text/Characters.h"
#include "web/Uri.h"

namespace Vantrel::Clients::ServiceClient {

namespace Hrq = Web::Hrq;
namespace LoginState = AppData::LoginState;
namespace UserState = AppData::UserState;
using Core::Service::ServiceAuthenticate, Core::Service::ServiceAuthenticateExternal,
    Core::Service::ServiceAuthenticateMultiplayer, Core::Service::ServiceAuthenticateServer, Core::Service::ServiceDelete,
    Core::Service::ServiceEditAboutMe, Core::Service::ServiceEditAvatar, Core::Service::ServiceEditBanner,
    Core::Service::ServiceEditFavorites, Core::Service::ServiceEditName, Core::Service::ServiceLogin,
    Core::Service::ServiceLogout;
using Web::HttpRequest, Web::WebUtils::TaskTexts, Web::WebUtils::TextsOf;

namespace {

// ---- How every call runs ----

String Address(const String& path) { return Join(Product::Current().accountService, path); }

// Returns the token that the request carried: somebody else may be signed in when the answer arrives.
Task<String> SendAsUser(HttpRequest hrq, RequestConfig config) {
    String token = UserState::Token().Get();
    UserProfile user = UserState::Profile().Get();
    Hrq::WithHeader(hrq, "Vantrel-User-Id", user ? user->id : nullptr);
    Hrq::WithHeader(hrq, "Vantrel-User-Token", token);
    std::exception_ptr refusal;
    try {
        co_await Hrq::Send(hrq, config.token);
        co_return token;
    } catch (const Web::ServerHttpException&) {
        refusal = std::current_exception();
    }
    if (hrq.Status() == 401 && token == UserState::Token().Get()) {
        UserState::Logout();
        if (config.router) co_await config.router->ShowErrorCancel(I18n::Clients.Service.AuthenticationError, config.token);
    }
    std::rethrow_exception(refusal);
}

// `MakeRequest` builds the request, anew for each attempt. `ReadAnswer` turns the answer into the call's result.
using MakeRequest = std::function<HttpRequest()>;
template <class T> using ReadAnswer = std::function<T(const HttpRequest& answer, const String& token)>;

template <class T> Task<T> Ask(HttpRequest hrq, ReadAnswer<T> read, RequestConfig config) {
    String token = co_await SendAsUser(hrq, config);
    co_return read(hrq, token);
}

template <class T> Task<T> Get(MakeRequest makeRequest, TaskTexts texts, ReadAnswer<T> read, RequestConfig config) {
    return Web::WebUtils::RunTask<T>(texts, config, [=] { return Ask<T>(makeRequest(), read, config); });
}
// Offers no retry, since the request changes something.
template <class T> Task<T> Post(MakeRequest makeRequest, TaskTexts texts, ReadAnswer<T> read, RequestConfig config) {
    std::function<Task<T>()> ask = [=] { return Ask<T>(makeRequest(), read, config); };
    return Web::WebUtils::Once<T>([=] { return Web::WebUtils::Attempt<T>(ask, texts.loading, config); }, texts.error, config);
}

template <class Call> MakeRequest MakePost(typename Call::Request request) {
    return [=] { return Hrq::Post(Address(Call::GetUrl()), Validator::Validate(request)); };
}
template <class T> Shared<T> ReadJson(const HttpRequest& answer, const String&) { return Hrq::Json<T>(answer); }

void ShowSuccess(const RequestConfig& config, const I18n::TitledI18n& texts) {
    if (config.router) config.router->ShowSuccess([&texts]() -> Dep<String> { return texts.Title; });
}

// ---- Profiles by handle ----

struct Profiles {
    std::unordered_map<String, UserProfile> known;  // null for users who were not found
    std::unordered_map<String, std::vector<Completion<UserProfile>>> awaited;
};
[[clang::no_destroy]] Profiles profiles;

void AnswerAwaited(const String& handle, const UserProfile& profile) {
    auto awaited = profiles.awaited.extract(handle);
    if (!awaited) return;
    for (auto& waiter : awaited.mapped()) waiter.TryComplete(profile);
}
void UpdateUserProfileCache(const String& handle, UserProfile profile) {
    profiles.known[handle] = profile;
    AnswerAwaited(handle, profile);
}
void UpdateUserProfileCache(const UserProfile& profile) { UpdateUserProfileCache(profile->handle, profile); }

UserInfo KeepUserInfo(const HttpRequest& answer, const String& token) {
    auto info = Hrq::Json<ServiceUserInfo>(answer);
    if (token == UserState::Token().Get()) UserState::Update(info);
    UpdateUserProfileCache(info->profile);
    return info;
}

}  // namespace

void Initialize() { profiles = {}; }

// ---- Signing in and out ----

static void StartWebLogin(const char* provider) {
    auto [state, challenge] = LoginState::Start();
    String queries = Join("?state=", Web::Escape(state), "&challenge=", Web::Escape(challenge));
    Auth::AuthSystem::OpenWeb(Address(Join(ServiceLogin::GetUrl(provider), "/start", queries)));
}
void StartAppleLogin() { StartWebLogin("apple"); }
void StartGoogleLogin() { StartWebLogin("google"); }
void StartWechatLogin() {
    if (Auth::AuthSystem::GetIsWechatInstall()) Auth::AuthSystem::OpenWechatNative(LoginState::Start().state);
    else StartWebLogin("wechat");
}

static HttpRequest MakeLoginRequest(const String& provider, const String& state, const String& code) {
    constexpr std::string_view Providers[] = {"apple", "google", "wechat", "wechat-native"};
    auto refuse = [](const char* what, const String& value) { throw Error(Join(what, value).ToStd()); };
    bool isKnown = std::ranges::find(Providers, provider.ViewOrEmpty()) != std::end(Providers);
    if (!isKnown) refuse("Invalid provider: provider=", provider);
    if (state.IsNull()) refuse("Invalid state: state=", state);
    if (code.IsNull()) refuse("Invalid code: code=", code);
    String verifier = LoginState::TryContinue(state);
    if (verifier.IsNull()) refuse("Failed state continue: state=", state);
    return Hrq::Post(Address(ServiceLogin::GetUrl(provider)), ServiceLogin::Request{code, verifier});
}

Task<UserInfo> Login(String provider, String state, String code, RequestConfig config) {
    auto& texts = I18n::Clients.Service.Login;
    using Answer = Shared<ServiceLogin::Response>;
    auto answer = co_await Post<Answer>([=] { return MakeLoginRequest(provider, state, code); }, TextsOf(texts),
        ReadJson<ServiceLogin::Response>, config);
    auto success = answer.As<ServiceLogin::SuccessResponse>();
    if (!success) {
        bool isBanned = !answer.As<ServiceLogin::BannedResponse>().IsNull();
        Dep<String> reason = isBanned ? texts.Banned.Description : texts.Deleted.Description;
        if (config.router) co_await config.router->ShowErrorCancel([=] { return reason; }, config.token);
        throw Error(isBanned ? "Failed to login: banned" : "Failed to login: deleted");
    }
    UserState::Login(success->token, success->userInfo);
    UpdateUserProfileCache(success->userInfo->profile);
    if (success->created) Analytics::AnalyticsSystem::LogSignUpEvent(provider);
    else Analytics::AnalyticsSystem::LogLoginEvent(provider);
    ShowSuccess(config, success->created ? texts.Success.New : texts.Success.Old);
    co_return success->userInfo;
}

// Somebody else may have signed in while the service was asked.
static void SignOut(const String& token) {
    if (token == UserState::Token().Get()) UserState::Logout();
}

Task<> Logout(RequestConfig config) {
    auto& texts = I18n::Clients.Service.Logout;
    String token = UserState::Token().Get();
    std::exception_ptr failure;
    try {
        UpdateUserProfileCache(co_await Post<UserProfile>(MakePost<ServiceLogout>({}), TextsOf(texts),
            ReadJson<ServiceUserProfile>, config));
    } catch (...) {
        failure = std::current_exception();
    }
    SignOut(token);
    ShowSuccess(config, texts.Success);
    if (failure) std::rethrow_exception(failure);
}

Task<> Delete(RequestConfig config) {
    auto& texts = I18n::Clients.Service.Delete;
    String token = UserState::Token().Get();
    std::exception_ptr failure;
    try {
        co_await Post<Shared<ServiceDelete::Response>>(MakePost<ServiceDelete>({}), TextsOf(texts),
            ReadJson<ServiceDelete::Response>, config);
        ShowSuccess(config, texts.Success);
    } catch (...) {
        failure = std::current_exception();
    }
    SignOut(token);
    if (failure) std::rethrow_exception(failure);
}

// ---- Users ----

static int answeredEdits = 0;  // how many edits the service has answered

// Ignores an answer that was on its way while the user edited the profile, since it is outdated: the next edit of the
// favorites sends the whole list, and would undo the last one.
Task<UserInfo> GetUserInfo(RequestConfig config) {
    auto editsBefore = std::make_shared<int>();
    auto makeRequest = [editsBefore] {
        *editsBefore = answeredEdits;
        return Hrq::Get(Address(ServiceUserInfo::GetUrl()));
    };
    auto read = [editsBefore](const HttpRequest& answer, const String& token) {
        bool isOld = *editsBefore != answeredEdits && token == UserState::Token().Get();
        return isOld ? UserState::Info().Value() : KeepUserInfo(answer, token);
    };
    return Get<UserInfo>(makeRequest, TextsOf(I18n::Clients.Service.UserInfo), read, config);
}

Task<UserProfile> GetUserProfile(String handle, RequestConfig config) {
    auto sent = std::make_shared<std::optional<HttpRequest>>();
    auto makeRequest = [=] {
        if (!ServiceUserProfile::IsHandle(handle)) throw Error(Join("Invalid handle: handle=", handle).ToStd());
        return sent->emplace(Hrq::Get(Address(ServiceUserProfile::GetUrl(handle))));
    };
    auto& texts = I18n::Clients.Service.UserProfile;
    try {
        auto profile = co_await Get<UserProfile>(
            makeRequest, TextsOf(texts, Join("#", handle)), ReadJson<ServiceUserProfile>, config);
        UpdateUserProfileCache(profile);
        UpdateUserProfileCache(handle, profile);  // the service may spell the handle differently
        co_return profile;
    } catch (const Web::ConnectionException&) {  // not cached, so that the next caller tries again
        AnswerAwaited(handle, nullptr);
        throw;
    } catch (const std::exception&) {
        bool isUnknown = !*sent || (*sent)->Status() == 404;  // otherwise the service may only be busy
        if (isUnknown) UpdateUserProfileCache(handle, nullptr);
        else AnswerAwaited(handle, nullptr);
        throw;
    }
}

Task<UserProfile> GetUserProfileCached(String handle, CancellationToken token) {
    if (auto known = profiles.known.find(handle); known != profiles.known.end()) co_return known->second;
    Completion<UserProfile> waiter;
    auto task = waiter.GetTask();
    auto [awaited, isNew] = profiles.awaited.try_emplace(handle);
    awaited->second.push_back(waiter);
    if (isNew) {
        Within app(&Lifetime::App());  // continues even if the first caller is gone
        (void)GetUserProfile(handle, {});  // answers all who wait, whether or not it succeeds
    }
    auto registration = token.Register([=] { waiter.TryCancel(); });
    co_return co_await task;
}

template <class Edit, class Group>
static Task<UserInfo> Change(typename Edit::Request request, Group texts, RequestConfig config) {
    auto read = [](const HttpRequest& answer, const String& token) {
        ++answeredEdits;
        return KeepUserInfo(answer, token);
    };
    auto info = co_await Post<UserInfo>(MakePost<Edit>(request), TextsOf(texts), read, config);
    ShowSuccess(config, texts.Success);
    co_return info;
}
Task<UserInfo> EditName(String name, RequestConfig config) {
    return Change<ServiceEditName>({name}, I18n::Clients.Service.EditName, config);
}
Task<UserInfo> EditAvatar(ServiceEditAvatar::Request avatar, RequestConfig config) {
    return Change<ServiceEditAvatar>(avatar, I18n::Clients.Service.EditAvatar, config);
}
Task<UserInfo> EditBanner(String bannerType, RequestConfig config) {
    return Change<ServiceEditBanner>({bannerType}, I18n::Clients.Service.EditBanner, config);
}
Task<UserInfo> EditAboutMe(String aboutMe, RequestConfig config) {
    return Change<ServiceEditAboutMe>({aboutMe}, I18n::Clients.Service.EditAboutMe, config);
}
Task<UserInfo> EditFavorites(Array<String> favorites, RequestConfig config) {
    return Change<ServiceEditFavorites>({favorites}, I18n::Clients.Service.EditFavorites, config);
}

// ---- Signed statements ----

static Task<SignedStatement> Authenticate(MakeRequest makeRequest, RequestConfig config) {
    auto& texts = I18n::Clients.Service.Authenticate;
    auto read = [](const HttpRequest& answer, const String&) {
        return SignedStatement{Hrq::Bytes(answer), answer.Header("Vantrel-Signature")};
    };
    auto statement = co_await Post<SignedStatement>(makeRequest, TextsOf(texts), read, config);
    String fault = Validator::GetValidationResult(Json::DeserializeOrDefault<ServiceAuthenticate::Response>(statement.data));
    if (fault.IsNull()) co_return statement;
    auto reason = []() -> Dep<String> { return texts.TimeError; };
    if (config.router) co_await config.router->ShowErrorCancel(reason, config.token);
    throw ValidationException("$" + fault.ToStd());
}
Task<SignedStatement> AuthenticateServer(String address, RequestConfig config) {
    return Authenticate(MakePost<ServiceAuthenticateServer>({address}), config);
}
Task<SignedStatement> AuthenticateExternal(String url, RequestConfig config) {
    return Authenticate(MakePost<ServiceAuthenticateExternal>({url}), config);
}
Task<SignedStatement> AuthenticateMultiplayer(String address, String room, RequestConfig config) {
    return Authenticate(MakePost<ServiceAuthenticateMultiplayer>({address, room}), config);
}

static std::string ReadCoordinate(const String& text) {
    return Crypto::FromBase64(Base64Url::Unescape(text.ToStd())).value_or("");
}
bool Verify(std::string_view data, std::string_view signature) {
    if (signature.size() < 64) throw RangeError("signature of " + std::to_string(signature.size()) + " bytes");
    auto& product = Product::Current();
    std::string key = ReadCoordinate(product.signatureKeyX) + ReadCoordinate(product.signatureKeyY);
    return Text::IsValidUtf8(data) && Crypto::IsSignedBy(key, data, signature.substr(0, 64));
}

}  // namespace Vantrel::Clients::ServiceClient
