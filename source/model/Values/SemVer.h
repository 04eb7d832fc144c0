// Versions of the program and of what it talks to: "1.2.3".
#pragma once
#include <compare>
#include <optional>

#include "base/Format.h"

namespace Vantrel {

struct SemVer {
    int major = 0, minor = 0, patch = 0;

    // Exactly three numbers.
    static std::optional<SemVer> TryParse(std::string_view text) {
        int numbers[3];
        for (int& number : numbers) {
            size_t end = &number == &numbers[2] ? text.size() : text.find('.');
            auto parsed = end == text.npos ? std::nullopt : ParseInt(text.substr(0, end));
            if (!parsed) return {};
            number = *parsed;
            text.remove_prefix(std::min(end + 1, text.size()));
        }
        return SemVer{numbers[0], numbers[1], numbers[2]};
    }
    static SemVer ParseOrZeros(std::string_view text) { return TryParse(text).value_or(SemVer()); }

    String ToString() const { return Format("{0}.{1}.{2}", major, minor, patch); }
    auto operator<=>(const SemVer&) const = default;
};

}  // namespace Vantrel
