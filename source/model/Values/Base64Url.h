// Base64 for URLs: "-" and "_" in place of "+" and "/", and no padding.
#pragma once
#include <algorithm>
#include <string>

namespace Vantrel::Base64Url {

inline std::string Escape(std::string text) {
    std::ranges::replace(text, '+', '-');
    std::ranges::replace(text, '/', '_');
    std::erase(text, '=');
    return text;
}

inline std::string Unescape(std::string text) {
    std::ranges::replace(text, '-', '+');
    std::ranges::replace(text, '_', '/');
    size_t rest = text.size() % 4;
    return text.append(rest < 2 ? 0 : 4 - rest, '=');
}

}  // namespace Vantrel::Base64Url
