#include "text/Directions.h"

#include <algorithm>

#include "text/Characters.h"

namespace Vantrel::Text {

static bool HasRightToLeft(std::string_view text) {
    constexpr std::pair<char32_t, char32_t> Scripts[] = {
        {0x590, 0x8ff}, {0xfb1d, 0xfdff}, {0xfe70, 0xfefe}, {0x10800, 0x10fff}, {0x1e800, 0x1efff}};
    for (size_t byte = 0; byte < text.size();) {
        char32_t character = Decode(text, byte);
        for (auto& [first, last] : Scripts) {
            if (character >= first && character <= last) return true;
        }
    }
    return false;
}

String Isolate(std::string_view words, const String& inserted) {
    if (inserted.IsNullOrEmpty() || !(HasRightToLeft(inserted) || HasRightToLeft(words))) return inserted;
    return Join(BeginInserted, inserted, EndInserted);
}

}  // namespace Vantrel::Text
