// Links into the program: "vantrel://" and what is to be opened, or the same on the web, on the maker's link host.
//
//     vantrel://example.org/levels/x                  an item; /levels/info and /levels/list lead to its kind
//     vantrel://example.org:8080/sub                  any other link: a server
//     vantrel://players/id/0042                       a player
//     vantrel://login?provider=...&state=...&code=... the browser comes back from a sign-in
//     vantrel://external-login/site.example/cb        a web page asks who the user is
//
// They come from anywhere, so reading one has no effect but what it gives, and never fails.
#pragma once
#include "DeepLink/DeepLinkHandlers.h"

namespace Vantrel::DeepLink::DeepLinkUtils {

// Null for no text. The last three kinds are only for links that the user has opened: in a text that a server sent they
// would start a sign-in, and count as servers.
Handle<IDeepLinkHandler> Parse(const String& url, bool allowSystem);

}  // namespace Vantrel::DeepLink::DeepLinkUtils
