// The program's only way to the maker's account service: signing in, profiles, and signed statements that prove to others
// who the user is. Calls are made as the user who is signed in at that moment. If the service rejects their token, they are
// signed out.
#pragma once
#include "Core/Service/ServiceAccount.h"
#include "Web/PopupHost.h"

namespace Vantrel::Clients::ServiceClient {

using Core::Service::ServiceUserInfo, Core::Service::ServiceUserProfile, Web::RequestConfig;
using UserInfo = Shared<ServiceUserInfo>;
using UserProfile = Shared<ServiceUserProfile>;

void Initialize();

// ---- Signing in and out ----

// The sign-in continues in the browser, which comes back with a link (UserLoginDeepLinkHandler).
void StartAppleLogin();
void StartGoogleLogin();
void StartWechatLogin();
// Finishes the sign-in with the values from that link.
Task<UserInfo> Login(String provider, String state, String code, RequestConfig config);

// Even if these fail, the user is signed out in the program.
Task<> Logout(RequestConfig config);
Task<> Delete(RequestConfig config);

// ---- Users ----

Task<UserInfo> GetUserInfo(RequestConfig config);
Task<UserProfile> GetUserProfile(String handle, RequestConfig config);
// For the many places that show a user: asks the service only once for each handle and run, unless it could not be reached.
// Returns null if there is no such user or no answer; never fails.
Task<UserProfile> GetUserProfileCached(String handle, CancellationToken token);

// Each changes the user's own profile and returns the new one.
Task<UserInfo> EditName(String name, RequestConfig config);
Task<UserInfo> EditAvatar(Core::Service::ServiceEditAvatar::Request avatar, RequestConfig config);
Task<UserInfo> EditBanner(String bannerType, RequestConfig config);
Task<UserInfo> EditAboutMe(String aboutMe, RequestConfig config);
Task<UserInfo> EditFavorites(Array<String> favorites, RequestConfig config);

// ---- Signed statements ----

// Tells one other party who the user is. Send these very bytes as the request's body, and the signature in the header
// "Vantrel-Signature".
struct SignedStatement {
    Bytes data;
    String signature;  // null when the service sent none
};
Task<SignedStatement> AuthenticateServer(String address, RequestConfig config);
Task<SignedStatement> AuthenticateExternal(String url, RequestConfig config);
Task<SignedStatement> AuthenticateMultiplayer(String address, String room, RequestConfig config);

// Whether the account service has signed the data. Throws if the signature has less than 64 bytes; ignores any further ones.
bool Verify(std::string_view data, std::string_view signature);

}  // namespace Vantrel::Clients::ServiceClient
