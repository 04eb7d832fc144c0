// How the interface counts characters: in UTF-16 units, as servers, selections and character limits do. Texts are stored as
// UTF-8; this is the one place that knows both. A byte that belongs to no character counts as one, U+FFFD.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Vantrel::Text {

// The character that begins at the byte; moves the byte behind it.
char32_t Decode(std::string_view text, size_t& byte);
void Encode(char32_t character, std::string& text);
// Whether every byte belongs to a character.
bool IsWhole(std::string_view text);

bool IsDigit(char32_t character);  // in any script

// In small letters, the same in every language.
std::string ToLower(std::string_view text);
// Without the white space at its ends.
std::string_view Trim(std::string_view text);

constexpr int UnitsOf(char32_t character) { return character > 0xffff ? 2 : 1; }
int CountCharacters(std::string_view text);
// The byte at which the character begins, the text's end for any number behind it.
size_t FindByte(std::string_view text, int character);
// The part between two characters; what lies outside the text is left out.
std::string_view Slice(std::string_view text, int from, int to);
// The same, or as many characters of it and "...".
std::string Shorten(std::string_view text, int most);

}  // namespace Vantrel::Text
