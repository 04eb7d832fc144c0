// Addresses of servers: how they are written, and whether two lead to the same server.
#pragma once
#include "base/String.h"
#include "web/Uri.h"

namespace Vantrel::Core {

// Chooses http for IPv4 addresses, as in a home network, and https for all other hosts.
Web::Uri WithAutomaticScheme(Web::Uri uri);

// Gives an address the one form in which it is shown, sent and signed: with a scheme, the host in lower case, and without
// the usual port, blanks around it or "/" at its end. What is no address stays as it was typed.
String SanitizeInputAddress(const String& typed);

// Whether both addresses lead to the same server, however they are spelled, and also if it has moved from http to https.
bool IsSameServer(const String& address, const String& other);
// One text for all addresses of a server, for sets and file names. It is not the address to connect to.
String GetServerKey(const String& address);

// The title of a server that has not told its own yet: the last part of its address.
String GetDefaultTitle(const String& address);

}  // namespace Vantrel::Core
