// Signing in to the account service as users do: the program opens a page, and that leads back with a link.
#pragma once
#include "Clients/ServiceClient.h"
#include "DeepLink/DeepLinkUtils.h"
#include "loop/Window.h"
#include "support/AccountService.h"
#include "support/Frames.h"
#include "web/HttpRequest.h"

namespace Vantrel {

inline Handle<DeepLink::UserLoginDeepLinkHandler> TakeSignInLink() {
    auto page = Web::HttpRequest::Get(Loop::OpenedOutside());
    page.Send();
    RunFramesUntil([&] { return page.IsDone(); });
    return DeepLink::DeepLinkUtils::Parse(Testing::AccountService::LinkOn(*page.Body()), true).As<DeepLink::UserLoginDeepLinkHandler>();
}

inline void SignIn() {
    Clients::ServiceClient::StartGoogleLogin();
    auto link = TakeSignInLink();
    Await(Clients::ServiceClient::Login(link->provider, link->state, link->code, {}));
}

}  // namespace Vantrel
