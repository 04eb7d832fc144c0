// Parses and builds absolute web addresses and app links; also percent-escaping.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Values.h"

namespace Vantrel::Web {

// A plain record: set its parts, then call Text. Scheme and host are in lower case. Characters that no address may hold
// (blanks, letters beyond ASCII) are escaped; all else stays as written.
struct Uri {
    std::string scheme, userInfo;
    std::string host;  // may be empty: such a link leads nowhere, but is no error
    std::optional<int> port;
    std::string path;  // "/" when nothing follows the host
    std::string query, fragment;  // without their "?" and "#"

    // Returns nothing if the text has no scheme, or an impossible host or port. Ignores blanks around the text.
    static std::optional<Uri> Parse(std::string_view text);

    bool HasIPv4Host() const;
    // The host as the network knows it: "xn--bcher-kva.example" for "bücher.example".
    std::string AsciiHost() const;
    // The path cut behind each "/": "/a/b" gives "/", "a/" and "b".
    std::vector<std::string> Segments() const;
    std::string Text() const;
};

// The part of an address that may be logged: no user name or password, and nothing after "?" or "#", which may hold a
// ticket. Also takes texts that are no addresses.
std::string_view ForLog(std::string_view address);

// Everything but letters, digits, "-", ".", "_" and "~" becomes "%" and two digits for each byte.
std::string Escape(std::string_view text);
// Invalid escapes stay as they are.
std::string Unescape(std::string_view text);

// Reads what follows the "?" of an address, as web forms write it. Several values of one key are joined by commas; a
// part without "=" is ignored.
OrderedMap<String, String> ReadQuery(std::string_view text);

}  // namespace Vantrel::Web
