#include "Core/ServerAddress.h"

#include "text/Characters.h"

namespace Vantrel::Core {

using Web::Uri;

Uri WithAutomaticScheme(Uri uri) {
    uri.scheme = uri.HasIPv4Host() ? "http" : "https";
    return uri;
}

// "example.org:8080/sub" reads as an address with the scheme "example.org", but nobody means that.
static bool IsWholeAddress(std::string_view text) {
    auto uri = Uri::Parse(text);
    if (!uri || !uri->host.empty()) return uri.has_value();
    size_t end = std::min(uri->path.find_first_not_of("0123456789"), uri->path.size());
    bool isPort = end > 0 && (end == uri->path.size() || uri->path[end] == '/');
    return !isPort;
}

String SanitizeInputAddress(const String& typed) {
    std::string_view text = Text::Trim(typed.ViewOrEmpty());
    std::string address(text);
    if (!IsWholeAddress(text)) {
        auto uri = Uri::Parse("vantrel://" + address);
        if (uri && !uri->host.empty()) address = WithAutomaticScheme(*uri).Text();
    } else if (auto uri = Uri::Parse(text); uri->scheme == "http" || uri->scheme == "https") {
        if (uri->port == (uri->scheme == "http" ? 80 : 443)) uri->port.reset();
        address = uri->Text();
    }
    while (address.ends_with('/')) address.pop_back();
    return address;
}

String GetServerKey(const String& address) {
    String sanitized = SanitizeInputAddress(address);
    auto uri = Uri::Parse(sanitized.View());
    if (!uri) return sanitized;
    uri->scheme = "https";
    uri->host = uri->AsciiHost();
    return SanitizeInputAddress(uri->Text());
}
bool IsSameServer(const String& address, const String& other) {
    return GetServerKey(address) == GetServerKey(other);
}

String GetDefaultTitle(const String& address) {
    std::string_view text = address.ViewOrEmpty();
    return text.substr(text.rfind('/') + 1);
}

}  // namespace Vantrel::Core
