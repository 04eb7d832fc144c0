#include "Clients/ServerAddress.h"

namespace Vantrel::Clients {

using Web::Uri;

Uri WithAutomaticScheme(Uri uri) {
    uri.scheme = uri.HasIPv4Host() ? "http" : "https";
    return uri;
}

// "example.org:8080" reads as an address with the scheme "example.org", but nobody means that.
static bool IsWholeAddress(std::string_view text) {
    auto uri = Uri::Parse(text);
    return uri && (!uri->host.empty() || !std::isdigit(static_cast<unsigned char>(uri->path[0])));
}

String SanitizeInputAddress(const String& typed) {
    std::string_view text = typed.ViewOrEmpty();
    constexpr std::string_view Blanks = " \t\r\n";
    text.remove_prefix(std::min(text.find_first_not_of(Blanks), text.size()));
    text = text.substr(0, text.find_last_not_of(Blanks) + 1);
    std::string address(text);
    if (!IsWholeAddress(text)) {
        auto uri = Uri::Parse("vantrel://" + address);
        if (uri && !uri->host.empty()) address = WithAutomaticScheme(*uri).Text();
    }
    while (address.ends_with('/')) address.pop_back();
    return address;
}

String GetDefaultTitle(const String& address) {
    std::string_view text = address.ViewOrEmpty();
    return text.substr(text.rfind('/') + 1);
}

}  // namespace Vantrel::Clients
