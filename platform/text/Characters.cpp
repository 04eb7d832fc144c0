#include "text/Characters.h"

#include <cwctype>

#include <algorithm>

#include "base/String.h"

namespace Vantrel::Text {

char32_t Decode(std::string_view text, size_t& byte) {
    constexpr char32_t Broken = 0xfffd;
    uint8_t first = text[byte++];
    if (first < 0x80) return first;
    int moreBytes = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : 1;
    if (first < 0xc2 || first > 0xf4 || byte + moreBytes > text.size()) return Broken;
    char32_t character = first & (0x3f >> moreBytes);
    for (int i = 0; i < moreBytes; ++i) {
        uint8_t next = text[byte + i];
        if ((next & 0xc0) != 0x80) return Broken;
        character = character << 6 | (next & 0x3f);
    }
    constexpr char32_t Least[] = {0, 0x80, 0x800, 0x10000};
    if (character < Least[moreBytes] || character > 0x10ffff || (character >= 0xd800 && character < 0xe000)) return Broken;
    byte += moreBytes;
    return character;
}

void Encode(char32_t character, std::string& text) {
    int moreBytes = character < 0x80 ? 0 : character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    constexpr int Marks[] = {0, 0xc0, 0xe0, 0xf0};
    text += static_cast<char>(Marks[moreBytes] | character >> 6 * moreBytes);
    while (moreBytes-- > 0) text += static_cast<char>(0x80 | (character >> 6 * moreBytes & 0x3f));
}

bool IsValidUtf8(std::string_view text) {
    for (size_t byte = 0; byte < text.size();) {
        size_t start = byte;
        if (Decode(text, byte) == 0xfffd && byte == start + 1) return false;
    }
    return true;
}

char32_t ToPlainDigit(char32_t character) {
    // Ten digits begin at each of these.
    constexpr std::u32string_view Zeros = U"0\u0660\u06f0\u07c0\u0966\u09e6\u0a66\u0ae6\u0b66\u0be6\u0c66\u0ce6\u0d66\u0de6"
                                          U"\u0e50\u0ed0\u0f20\u1040\u1090\u17e0\u1810\u1946\u19d0\u1a80\u1a90\u1b50\u1bb0"
                                          U"\u1c40\u1c50\ua620\ua8d0\ua900\ua9d0\ua9f0\uaa50\uabf0\uff10";
    auto zero = std::ranges::find_if(Zeros, [=](char32_t first) { return character >= first && character < first + 10; });
    return zero == Zeros.end() ? character : character - *zero + '0';
}

bool IsDigit(char32_t character) {
    char32_t plain = ToPlainDigit(character);
    return plain >= '0' && plain <= '9';
}

std::string ToLower(std::string_view text) {
    std::string plain(text);
    bool isPlain = true;
    for (char& c : plain) {
        if (c >= 'A' && c <= 'Z') c += 'a' - 'A';
        isPlain &= c >= 0;
    }
    if (isPlain) return plain;
    static const locale_t anyLanguage = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    std::string lower;
    for (size_t byte = 0; byte < plain.size();) {
        Encode(towlower_l(static_cast<wint_t>(Decode(plain, byte)), anyLanguage), lower);
    }
    return lower;
}

std::string_view Trim(std::string_view text) {
    size_t first = text.size(), end = 0;
    for (size_t byte = 0; byte < text.size();) {
        size_t start = byte;
        Decode(text, byte);
        if (String(text.substr(start, byte - start)).IsBlank()) continue;
        first = std::min(first, start);
        end = byte;
    }
    return text.substr(first, end - std::min(first, end));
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
        if (character < 0) break;  // never split a surrogate pair
        byte = next;
    }
    return byte;
}

std::string_view Slice(std::string_view text, int from, int to) {
    size_t begin = FindByte(text, from);
    return text.substr(begin, std::max(FindByte(text, to), begin) - begin);
}

std::string Shorten(std::string_view text, int most) {
    std::string start(Slice(text, 0, most));
    return start.size() == text.size() ? start : start + "...";
}

}  // namespace Vantrel::Text
