#include "base/Utf8.h"

namespace Vantrel {

int Utf8Size(std::string_view text) {
    if (text.empty()) return 0;
    auto first = static_cast<uint8_t>(text[0]);
    int size = first < 0x80 ? 1 : first < 0xc0 ? 0 : first < 0xe0 ? 2 : first < 0xf0 ? 3 : first < 0xf5 ? 4 : 0;
    if (size < 2) return size;
    if (static_cast<int>(text.size()) < size) return 0;
    uint32_t character = first & (0x7f >> size);
    for (int i = 1; i < size; ++i) {
        if ((text[i] & 0xc0) != 0x80) return 0;
        character = character << 6 | (text[i] & 0x3f);
    }
    static constexpr uint32_t Least[] = {0, 0, 0x80, 0x800, 0x10000};  // fewer bytes would do below
    bool isHalf = character >> 11 == 0xd800 >> 11;
    return character >= Least[size] && character < 0x110000 && !isHalf ? size : 0;
}

bool IsUtf8(std::string_view text) {
    while (!text.empty()) {
        int size = Utf8Size(text);
        if (size == 0) return false;
        text.remove_prefix(size);
    }
    return true;
}

void AppendUtf8(std::string& text, uint32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    int size = character < 0x800 ? 2 : character < 0x10000 ? 3 : 4;
    text += static_cast<char>(0xf00 >> size | character >> 6 * (size - 1));
    for (int i = size - 2; i >= 0; --i) text += static_cast<char>(0x80 | (character >> 6 * i & 0x3f));
}

}  // namespace Vantrel
