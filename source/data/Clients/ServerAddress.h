// Addresses of servers, as users type them and as links name them.
#pragma once
#include "base/String.h"
#include "web/Uri.h"

namespace Vantrel::Clients {

// Servers that are named by numbers, as at home, speak http; all others https.
Web::Uri WithAutomaticScheme(Web::Uri uri);

// Adds the scheme where it is missing, and drops blanks around the address and "/" at its end. A whole address stays as it
// was typed, and so does what is none.
String SanitizeInputAddress(const String& typed);

// Whether both lead to one server, however they are spelled.
bool IsSameServer(const String& address, const String& other);

// What a server is called before it has told its name: the last piece of its address.
String GetDefaultTitle(const String& address);

}  // namespace Vantrel::Clients
