// The user's account, and the profiles that players have.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "Routing/Router.h"

namespace Vantrel::Routes {

// Where one signs in and out.
Handle<Routing::Route> Account();

// Of any player; one's own can be edited there. The name is what is known until the profile has come.
Handle<Routing::Route> Profile(String name, String handle);
void OpenProfile(const Handle<Routing::Router>& router, String name, String handle);
// Whether the player sees anything of this one.
Task<> SetBlocked(String handle, bool isBlocked, Web::RequestConfig config);

// ---- What links ask for ----

// The browser has come back. The user's profile follows, or a popup that says why not.
void FinishSignIn(const DeepLink::UserLoginDeepLinkHandler& link, const DeepLink::Router& host);
// Whether the address may get to know who the user is, who is offered to sign in first.
Task<bool> AskForIdentity(String address, Web::RequestConfig config);
// A web page gets a statement of who the user is, if the user agrees.
void SignInOutside(const DeepLink::ExternalLoginDeepLinkHandler& link, const DeepLink::Router& host);

}  // namespace Vantrel::Routes
