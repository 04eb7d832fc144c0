// Addresses of servers, as users type them and as links name them.
#pragma once
#include "base/String.h"
#include "web/Uri.h"

namespace Vantrel::Clients {

// Chooses http for IPv4 addresses, as in a home network, and https for all other hosts.
Web::Uri WithAutomaticScheme(Web::Uri uri);

// Gives an address the one form in which servers and accounts sign it: with a scheme, the host in lower case, and without the
// usual port, blanks around it or "/" at its end. What is no address stays as it was typed.
String SanitizeInputAddress(const String& typed);

// One text for all addresses that lead to the same server, also if it has moved from http to https. Only for comparing.
String NormalizeAddress(const String& address);

// Whether both addresses lead to the same server, however they are spelled.
bool IsSameServer(const String& address, const String& other);

// The title of a server that has not told its own yet: the last part of its address.
String GetDefaultTitle(const String& address);

}  // namespace Vantrel::Clients
