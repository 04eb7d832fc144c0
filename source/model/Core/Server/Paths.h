// The paths of items on a server, such as /vantrel/levels/NAME/submit. The records in this folder return their own paths,
// without the server's address, and no other code spells one out.
#pragma once
#include <initializer_list>

#include "Core/ItemType.h"
#include "base/String.h"

namespace Vantrel::Core::Server {

// "{0}" and so on in the path stand for the names, which may hold anything.
String GetItemPath(ItemType kind, std::string_view path, std::initializer_list<String> names = {});

// A link to share: the server's address and the path without "/vantrel".
String GetShareLink(const String& address, const String& path);
// The same as a link that opens this program: "vantrel://..." in place of "https://...".
String GetDeepLink(const String& address, const String& path);

}  // namespace Vantrel::Core::Server
