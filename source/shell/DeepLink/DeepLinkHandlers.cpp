#include "DeepLink/DeepLinkHandlers.h"

#include "Core/Service/ServiceUserProfile.h"
#include "I18n/DeepLink.h"

namespace Vantrel::DeepLink {

void InvalidDeepLinkHandler::Open(const Router& router) const {
    Spawn(router->ShowErrorCancel([text = url] { return I18n::DeepLink.Invalid.Description(text); }));
}

void PlayerIdDeepLinkHandler::Open(const Router& router) const {
    if (Core::Service::ServiceUserProfile::IsHandle(handle)) ScreenDeepLinkHandler::Open(router);
}

}  // namespace Vantrel::DeepLink
