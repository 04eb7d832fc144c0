#include "web/Uri.h"

#include <arpa/inet.h>
#include <idn2.h>

#include <charconv>

namespace Vantrel::Web {

namespace {

bool IsLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }
bool IsDigit(char c) { return c >= '0' && c <= '9'; }
bool IsUnreserved(char c) { return IsLetter(c) || IsDigit(c) || std::string_view("-._~").contains(c); }

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
    }
    return lower;
}

template <class IsKept> std::string EscapeUnless(std::string_view text, IsKept isKept) {
    std::string escaped;
    for (char c : text) {
        constexpr char Digits[] = "0123456789ABCDEF";
        if (isKept(c)) escaped += c;
        else escaped.append({'%', Digits[static_cast<unsigned char>(c) >> 4], Digits[c & 15]});
    }
    return escaped;
}

// Removes and returns the text before the first of these marks; the mark itself stays.
std::string_view TakeUntil(std::string_view& rest, std::string_view marks) {
    auto taken = rest.substr(0, rest.find_first_of(marks));
    rest.remove_prefix(taken.size());
    return taken;
}

bool ReadAuthority(std::string_view authority, Uri& uri) {
    if (size_t at = authority.rfind('@'); at != authority.npos) {
        uri.userInfo = authority.substr(0, at);
        authority.remove_prefix(at + 1);
    }
    size_t afterAddress = authority.starts_with('[') ? authority.find(']') : 0;
    if (afterAddress == authority.npos) return false;
    if (size_t colon = authority.find(':', afterAddress); colon != authority.npos) {
        auto digits = authority.substr(colon + 1);
        authority = authority.substr(0, colon);
        int port = 0;
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), port);
        if (!digits.empty()) {
            if (error != std::errc() || end != digits.data() + digits.size() || port < 0 || port > 65535) return false;
            uri.port = port;
        }
    }
    uri.host = ToLower(authority);
    if (uri.host.starts_with('[')) {
        in6_addr address;
        return uri.host.ends_with(']') &&
               inet_pton(AF_INET6, uri.host.substr(1, uri.host.size() - 2).c_str(), &address) == 1;
    }
    if (uri.host.empty()) return uri.userInfo.empty() && !uri.port;
    return std::ranges::all_of(uri.host, [](char c) { return IsUnreserved(c) || (c & 0x80); });
}

}  // namespace

std::optional<Uri> Uri::Parse(std::string_view text) {
    constexpr std::string_view Blanks = " \t\r\n";
    size_t start = text.find_first_not_of(Blanks);
    if (start == text.npos) return std::nullopt;
    text = text.substr(start, text.find_last_not_of(Blanks) + 1 - start);

    Uri uri;
    uri.scheme = ToLower(TakeUntil(text, ":/?#"));
    bool isScheme = !uri.scheme.empty() && IsLetter(uri.scheme[0]) && std::ranges::all_of(uri.scheme, [](char c) {
        return IsLetter(c) || IsDigit(c) || std::string_view("+-.").contains(c);
    });
    if (!isScheme || !text.starts_with(':')) return std::nullopt;
    text.remove_prefix(1);
    if (text.starts_with("//")) {
        text.remove_prefix(2);
        if (!ReadAuthority(TakeUntil(text, "/?#"), uri)) return std::nullopt;
    }
    auto escape = [](std::string_view part) {
        return EscapeUnless(
            part, [](char c) { return c > ' ' && c < 0x7f && !std::string_view("\"<>\\^`{|}").contains(c); });
    };
    uri.path = escape(TakeUntil(text, "?#"));
    if (uri.path.empty() && !uri.host.empty()) uri.path = "/";
    if (text.starts_with('?')) uri.query = escape(TakeUntil(text, "#").substr(1));
    if (text.starts_with('#')) uri.fragment = escape(text.substr(1));
    return uri;
}

bool Uri::HasIPv4Host() const {
    in_addr address;
    return inet_pton(AF_INET, host.c_str(), &address) == 1;
}

std::string Uri::AsciiHost() const {
    if (std::ranges::all_of(host, [](char c) { return static_cast<signed char>(c) >= 0; })) return host;
    // As curl finds it, with the same library. Only older rules know names with signs, such as a heart.
    char* name = nullptr;
    auto convert = [&](int rules) { return idn2_to_ascii_8z(host.c_str(), &name, rules) == IDN2_OK; };
    bool isName = convert(IDN2_NFC_INPUT | IDN2_NONTRANSITIONAL) || convert(IDN2_TRANSITIONAL);
    std::unique_ptr<char, decltype(&idn2_free)> owned(name, idn2_free);
    std::string ascii = isName ? name : "";
    // Some letters stand for marks that end a name, such as a wide "@". They would lead to another host than is shown.
    return !ascii.empty() && std::ranges::all_of(ascii, IsUnreserved) ? ascii : host;
}

std::vector<std::string> Uri::Segments() const {
    std::vector<std::string> segments;
    for (size_t start = 0; start < path.size();) {
        size_t end = std::min(path.find('/', start), path.size() - 1) + 1;
        segments.push_back(path.substr(start, end - start));
        start = end;
    }
    return segments;
}

std::string Uri::Text() const {
    std::string text = scheme + ":";
    if (!host.empty() || path.starts_with("//")) {  // without "//", such a path would be read as a host
        text += "//";
        if (!userInfo.empty()) text += userInfo + "@";
        text += host;
        if (port) text += ":" + std::to_string(*port);
    }
    text += path;
    if (!query.empty()) text += "?" + query;
    if (!fragment.empty()) text += "#" + fragment;
    return text;
}

// Leaves out a user name or password, and all that comes before it.
std::string_view ForLog(std::string_view address) {
    address = address.substr(0, address.find_first_of("?#"));
    size_t start = address.find("//");
    if (start == address.npos) return address;
    size_t at = address.rfind('@', address.find('/', start + 2));
    return at != address.npos && at > start ? address.substr(at + 1) : address;
}

std::string Escape(std::string_view text) { return EscapeUnless(text, IsUnreserved); }

std::string Unescape(std::string_view text) {
    std::string plain;
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        bool isEscape = text[i] == '%' && i + 2 < text.size() &&
                        std::from_chars(&text[i + 1], &text[i + 3], byte, 16).ptr == &text[i + 3];
        plain += isEscape ? static_cast<char>(byte) : text[i];
        if (isEscape) i += 2;
    }
    return plain;
}

OrderedMap<String, String> ReadQuery(std::string_view text) {
    auto read = [](std::string_view part) {
        std::string escaped(part);
        std::ranges::replace(escaped, '+', ' ');
        return Unescape(escaped);
    };
    OrderedMap<String, std::string> joined;
    while (!text.empty()) {
        auto part = text.substr(0, text.find('&'));
        text.remove_prefix(std::min(part.size() + 1, text.size()));
        size_t equals = part.find('=');
        if (equals == part.npos) continue;
        std::string key = read(part.substr(0, equals)), value = read(part.substr(equals + 1));
        if (std::string* earlier = joined.Find(key)) (*earlier += ',') += value;
        else joined.Set(key, value);
    }
    OrderedMap<String, String> queries;
    for (auto& [key, value] : joined) queries.Set(key, value);
    return queries;
}

}  // namespace Vantrel::Web
