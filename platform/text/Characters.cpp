#include "text/Characters.h"

#include <algorithm>

namespace Vantrel::Text {

char32_t Decode(std::string_view text, size_t& byte) {
    constexpr char32_t Broken = 0xfffd;
    uint8_t first = text[byte++];
    if (first < 0x80) return first;
    int more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : 1;
    if (first < 0xc2 || first > 0xf4 || byte + more > text.size()) return Broken;
    char32_t character = first & (0x3f >> more);
    for (int i = 0; i < more; ++i) {
        uint8_t next = text[byte + i];
        if ((next & 0xc0) != 0x80) return Broken;
        character = character << 6 | (next & 0x3f);
    }
    constexpr char32_t Least[] = {0, 0x80, 0x800, 0x10000};
    if (character < Least[more] || character > 0x10ffff || (character >= 0xd800 && character < 0xe000)) return Broken;
    byte += more;
    return character;
}

void Encode(char32_t character, std::string& text) {
    int more = character < 0x80 ? 0 : character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr int Marks[] = {0, 0xc0, 0xe0, 0xf0};
    text += static_cast<char>(Marks[more] | character >> 6 * more);
    while (more-- > 0) text += static_cast<char>(0x80 | (character >> 6 * more & 0x3f));
}

bool IsWhole(std::string_view text) {
    for (size_t byte = 0; byte < text.size();) {
        size_t start = byte;
        if (Decode(text, byte) == 0xfffd && byte == start + 1) return false;
    }
    return true;
}

int CountCharacters(std::string_view text) {
    int count = 0;
    for (size_t byte = 0; byte < text.size();) count += UnitsOf(Decode(text, byte));
    return count;
}

size_t FindByte(std::string_view text, int character) {
    size_t byte = 0;
    while (character > 0 && byte < text.size()) {
        size_t next = byte;
        character -= UnitsOf(Decode(text, next));
        if (character < 0) break;  // inside a pair of units, which stays whole
        byte = next;
    }
    return byte;
}

std::string_view Slice(std::string_view text, int from, int to) {
    size_t begin = FindByte(text, from);
    return text.substr(begin, std::max(FindByte(text, to), begin) - begin);
}

}  // namespace Vantrel::Text
