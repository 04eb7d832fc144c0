#include "DeepLink/DeepLinkHandlers.h"

#include "Core/Service/ServiceUserProfile.h"
#include "I18n/DeepLink.h"
#include "UI/Common/RichTxtV.h"
#include "text/Characters.h"

namespace Vantrel::DeepLink {

void InvalidDeepLinkHandler::Open(const Router& router) const {
    String start = UI::Common::RichTxtV::WithoutLinks(Text::Shorten(url.View(), 100));
    Spawn(router->ShowErrorCancel([start] { return I18n::DeepLink.Invalid.Description(start); }));
}

void PlayerIdDeepLinkHandler::Open(const Router& router) const {
    if (Core::Service::ServiceUserProfile::IsHandle(handle)) ScreenDeepLinkHandler::Open(router);
}

}  // namespace Vantrel::DeepLink
