#include "Core/Service/ServiceAccount.h"
#include "Core/Service/ServiceAuthenticate.h"
#include "Json/RecordTable.h"
#include "Values/HtmlColor.h"
#include "base/WallClock.h"
#include "text/Characters.h"
#include "web/Uri.h"

namespace Vantrel::Core::Service {

RECORDS(ServiceUserProfile, ServiceUserInfo)
RECORDS(ServiceLogin::Request, ServiceLogout::Request, ServiceDelete::Request, ServiceDelete::Response)
RECORDS(ServiceEditName::Request, ServiceEditAvatar::Request, ServiceEditBanner::Request, ServiceEditAboutMe::Request,
    ServiceEditFavorites::Request)
RECORDS(ServiceAuthenticate::Response, ServiceAuthenticateServer::Request, ServiceAuthenticateExternal::Request,
    ServiceAuthenticateMultiplayer::Request, ServiceAuthenticateMultiplayer::Response)

KINDS(ServiceLogin::Response, "type",
    ("success", ServiceLogin::SuccessResponse), ("banned", ServiceLogin::BannedResponse),
    ("deleted", ServiceLogin::DeletedResponse))

Color ServiceUserProfile::ParsedAvatarForegroundColor() const {
    return HtmlColor::FromOrDefault(avatarForegroundColor, {0, 0, 0.125f, 1});
}
Color ServiceUserProfile::ParsedAvatarBackgroundColor() const {
    return HtmlColor::FromOrDefault(avatarBackgroundColor, {1, 1, 1, 1});
}

bool ServiceUserProfile::IsHandle(const String& handle) {
    return !handle.IsNullOrEmpty() && Text::CountCharacters(handle) <= 16;
}
String ServiceUserProfile::GetUrl(const String& handle) { return Join("/users/handle/", Web::Escape(handle)); }

String ServiceAuthenticate::Response::GetValidationResult() const {
    constexpr int64_t Limit = 10 * 60 * 1000;
    int64_t now = WallClock::UnixMilliseconds();
    return time > now - Limit && time < now + Limit ? nullptr : ".Time is out of range";
}

String ServiceAuthenticateMultiplayer::Response::GetValidationResult() const {
    return type == "authenticateMultiplayer" ? nullptr : ".Type is invalid";
}

}  // namespace Vantrel::Core::Service
