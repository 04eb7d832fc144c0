// Links into the program: "vantrel://" and the target, or a web address with the same target on the maker's link host.
//
//     vantrel://example.org/levels/x                  an item; /levels/info and /levels/list lead to its kind
//     vantrel://example.org:8080/sub                  any other link: a server
//     vantrel://players/id/0042                       a player
//     vantrel://login?provider=...&state=...&code=... the browser comes back from a sign-in
//     vantrel://external-login/site.example/cb        a web page asks who the user is
//
// Links come from anywhere, so parsing one has no side effects and never fails.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"
#include "web/Uri.h"

namespace Vantrel::DeepLink::DeepLinkUtils {

// Returns null for an empty text. `allowSystem` is for links that the user has opened, and allows the last three kinds: a
// link in a server's text must not start a sign-in. Without it, these count as links to servers.
Handle<IDeepLinkHandler> Parse(const String& url, bool allowSystem);
// Reads the web address of a server, or of something on it. Unlike a link, it tells whether the server speaks http or https.
Handle<IDeepLinkHandler> ParseAddress(const Web::Uri& address);

}  // namespace Vantrel::DeepLink::DeepLinkUtils
