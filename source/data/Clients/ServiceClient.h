// The program's only way to the maker's account service: signing in, profiles, and statements by which others accept the
// user. A call sends who is signed in at that moment. When the service no longer knows that user, the user is signed out.
#pragma once
#include "Core/Service/ServiceAccount.h"
#include "Web/PopupHost.h"

namespace Vantrel::Clients::ServiceClient {

using Core::Service::ServiceUserInfo, Core::Service::ServiceUserProfile, Web::RequestConfig;
using UserInfo = Shared<ServiceUserInfo>;
using UserProfile = Shared<ServiceUserProfile>;

void Initialize();

// ---- Signing in and out ----

// The user goes on in the browser, which comes back with a link (UserLoginDeepLinkHandler).
void StartAppleLogin();
void StartGoogleLogin();
void StartWechatLogin();
// Takes what that link says.
Task<UserInfo> Login(String provider, String state, String code, RequestConfig config);

// Whatever comes of these, the user is then signed out here.
Task<> Logout(RequestConfig config);
Task<> Delete(RequestConfig config);

// ---- Users ----

Task<UserInfo> GetUserInfo(RequestConfig config);
Task<UserProfile> GetUserProfile(String handle, RequestConfig config);
// For the many places that show a user: asks once for each handle and run, however many want to know, unless the service was out
// of reach. Gives null for a user who was not found, and never fails.
Task<UserProfile> GetUserProfileCached(String handle, CancellationToken token);

// Each changes the user's own profile and tells what became of it.
Task<UserInfo> EditName(String name, RequestConfig config);
Task<UserInfo> EditAvatar(Core::Service::ServiceEditAvatar::Request avatar, RequestConfig config);
Task<UserInfo> EditBanner(String bannerType, RequestConfig config);
Task<UserInfo> EditAboutMe(String aboutMe, RequestConfig config);
Task<UserInfo> EditFavorites(Array<String> favorites, RequestConfig config);

// ---- Signed statements ----

// Who the user is, for one other party to read. It must get these very bytes, as the body of a request with the signature
// in the header "Vantrel-Signature".
struct SignedStatement {
    Bytes data;
    String signature;  // null when the service sent none
};
Task<SignedStatement> AuthenticateServer(String address, RequestConfig config);
Task<SignedStatement> AuthenticateExternal(String url, RequestConfig config);
Task<SignedStatement> AuthenticateMultiplayer(String address, String room, RequestConfig config);

// Whether the account service has signed this. Fails for a signature of less than 64 bytes; what follows them is ignored.
bool Verify(std::string_view data, std::string_view signature);

}  // namespace Vantrel::Clients::ServiceClient
