// Absolute web addresses and app links, taken apart and put together again; and percent-escaping.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/Values.h"

namespace Vantrel::Web {

// A plain record: set a part and ask for the text. Scheme and host are in lower case, everything else stays as written, but
// characters that no address may hold (blanks, letters beyond ASCII) are escaped.
struct Uri {
    std::string scheme, userInfo;
    std::string host;  // empty when the link has none: such a link leads nowhere, but is no error
    std::optional<int> port;
    std::string path;  // "/" when nothing follows the host
    std::string query, fragment;  // without their "?" and "#"

    // Nothing for a text without a scheme or with an impossible host or port. Blanks around the text do not count.
    static std::optional<Uri> Parse(std::string_view text);

    bool HasIPv4Host() const;
    // The path cut behind each "/": "/a/b" gives "/", "a/" and "b".
    std::vector<std::string> Segments() const;
    std::string Text() const;
};

// What logs may hold of an address, also of one that is none: what follows its "?" or "#" may be a ticket.
std::string_view ForLog(std::string_view address);

// Everything but letters, digits, "-", ".", "_" and "~" becomes "%" and two digits for each byte.
std::string Escape(std::string_view text);
// What is no escape stays as it is.
std::string Unescape(std::string_view text);

// What follows the "?" of an address, as web forms write it. The values of a key that comes again are joined by commas; a part
// without "=" is nothing.
OrderedMap<String, String> ReadQuery(std::string_view text);

}  // namespace Vantrel::Web
