// How the interface counts characters: in UTF-16 units, as servers, selections and character limits do. Texts are stored as
// UTF-8; only this file converts between the two. An invalid byte counts as one character, U+FFFD.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Vantrel::Text {

// Returns the character that begins at the byte, and moves `byte` behind it.
char32_t Decode(std::string_view text, size_t& byte);
void Encode(char32_t character, std::string& text);
// Whether the text is valid UTF-8.
bool IsValidUtf8(std::string_view text);

bool IsDigit(char32_t character);  // in any script
// 0 to 9 for a digit of any script; other characters stay as they are.
char32_t ToPlainDigit(char32_t character);

// In lower case, by the same rules in every language.
std::string ToLower(std::string_view text);
// Without the white space at its ends.
std::string_view Trim(std::string_view text);

constexpr int UnitsOf(char32_t character) { return character > 0xffff ? 2 : 1; }
int CountCharacters(std::string_view text);
// Returns the byte at which the character begins, or the text's end if there is no such character.
size_t FindByte(std::string_view text, int character);
// The part between two characters; what lies outside the text is left out.
std::string_view Slice(std::string_view text, int from, int to);
// Returns the text, or if it has more than `most` characters, that many of them followed by "...".
std::string Shorten(std::string_view text, int most);

}  // namespace Vantrel::Text
