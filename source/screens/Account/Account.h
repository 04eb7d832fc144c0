// The user's account, and the profiles that players have.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "Routing/Router.h"

namespace Vantrel::Routes {

// The screen to sign in and out.
Handle<Routing::Route> Account();

// The profile of any player; users can edit their own. The name is shown until the profile is loaded.
Handle<Routing::Route> Profile(String name, String handle);
void OpenProfile(const Handle<Routing::Router>& router, String name, String handle);
// Blocks or unblocks the player with this handle.
Task<> SetBlocked(String handle, bool isBlocked, Web::RequestConfig config);

// ---- Requests by links ----

// Completes a sign-in when the browser has returned to the program. Then shows the user's profile, or an error.
void FinishSignIn(const DeepLink::UserLoginDeepLinkHandler& link, const DeepLink::Router& host);
// Asks whether the address may learn who the user is. Users who are not signed in first get the chance to sign in.
Task<bool> AskForIdentity(String address, Web::RequestConfig config);
// Sends a web page a signed statement of who the user is, if the user agrees.
void SignInOutside(const DeepLink::ExternalLoginDeepLinkHandler& link, const DeepLink::Router& host);

}  // namespace Vantrel::Routes
