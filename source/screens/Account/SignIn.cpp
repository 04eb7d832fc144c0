// Handles links from a browser: the end of a sign-in, or a web page that asks who the user is.
#include "AppData/UserState.h"
#include "Account/Account.h"
#include "Clients/ServiceClient.h"
#include "Core/Server/ServerMessage.h"
#include "I18n/Routes.h"
#include "Internationalization/TextKeys.h"
#include "Links/WaitingRoute.h"
#include "Routing/MainRouter.h"
#include "UI/Popup/PopupExtensions.h"
#include "Web/Hrq.h"
#include "Web/WebUtils.h"
#include "text/Characters.h"
#include "web/Uri.h"

namespace Vantrel::Routes {

namespace Hrq = Web::Hrq;
namespace ServiceClient = Clients::ServiceClient;
namespace UserState = AppData::UserState;
using Routing::Router;
using ServiceClient::SignedStatement, ServiceClient::UserInfo;

void FinishSignIn(const DeepLink::UserLoginDeepLinkHandler& link, const DeepLink::Router& host) {
    auto router = host.As<Router>();
    Routing::StepResult<UserInfo> user;
    auto signIn = [provider = link.provider, state = link.state, code = link.code] {
        return New<WaitingRoute<UserInfo>>(
            [=](Web::RequestConfig config) { return ServiceClient::Login(provider, state, code, config); });
    };
    Routing::StepChain(router).Step(signIn, user).Complete([=] {
        auto profile = user.Value()->profile;
        OpenProfile(router, profile->name, profile->handle);
        // A LoginRouter is only there for signing in, so going back from the profile must end it. RemoveAll leaves the
        // profile open, since that is still in the router's queue and not yet on the stack.
        if (router.As<Routing::LoginRouter>()) router->RemoveAll();
        else router->Remove(user.Id());
    });
}

// ---- Web pages ----

static const auto& Texts = I18n::Routes.ExternalLogin;

static bool IsSignedIn() { return !UserState::Token().Value().IsNull(); }

// The host as the network knows it: letters of other scripts can look like Latin ones, and some signs like "/".
static String WithoutDisguise(const String& address) {
    auto uri = Web::Uri::Parse(address.View());
    if (!uri || uri->AsciiHost() == uri->host) return address;
    uri->host = uri->AsciiHost();
    return uri->Text();
}

Task<bool> AskForIdentity(String address, Web::RequestConfig config) {
    if (!IsSignedIn()) co_await config.router->ShowAccountError(Texts.NotLoggedInError.Description, config.token);
    config.token.ThrowIfCancelled();
    if (!IsSignedIn()) co_return false;
    auto question = [address = WithoutDisguise(address)] {
        auto user = UserState::Profile().Get();
        constexpr int MaxLength = 300;  // more than a host name can have (253): its end, which shows the owner, must stay
        return Texts.Confirmation.Description(Text::Shorten(address.View(), MaxLength), user ? user->FullName() : "");
    };
    bool isWanted = co_await config.router->ShowConfirmation(question, config.token);
    config.token.ThrowIfCancelled();
    co_return isWanted;
}

// Returns the page's message, which may be null.
static Task<String> Post(String url, SignedStatement statement, Web::RequestConfig config) {
    config.loading.Set(Texts.Login.Loading.Value());
    auto hrq = Hrq::WithHeader(Hrq::PostRawJson(url, *statement.data), "Vantrel-Signature", statement.signature);
    co_await Hrq::Send(hrq, config.token);
    co_return Hrq::Json<Core::Server::ServerMessage>(hrq)->message;
}

static Task<> SignInTo(String url, String site, Web::RequestConfig config) {
    if (!co_await AskForIdentity(url, config)) co_return;
    auto statement = co_await ServiceClient::AuthenticateExternal(url, config);
    String message = co_await Web::WebUtils::Retry<String>(
        [=] { return Post(url, statement, config); }, [site] { return Texts.Login.Error(site); }, config);
    if (!message.IsNullOrEmpty()) {
        auto answer = [message] { return Texts.Success.Description(I18n::MultilineText(message)); };
        Spawn(UI::Popup::ShowInfo(config.router.As<Router>(), Texts.Success.Title, answer, {UI::Popup::MakeOk()}));
    }
    config.router->ShowSuccess(Texts.Success.Title);
}

void SignInOutside(const DeepLink::ExternalLoginDeepLinkHandler& link, const DeepLink::Router& host) {
    auto router = host.As<Router>();
    Routing::StepResult<> end;
    auto signIn = [url = link.url, site = link.host] {
        return New<WaitingRoute<>>([=](Web::RequestConfig config) { return SignInTo(url, site, config); });
    };
    Routing::StepChain(router).Step(signIn, end).Complete([=] { router->Remove(end.Id()); });
}

}  // namespace Vantrel::Routes
