// Texts are UTF-8 throughout; what comes from outside may not be.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>

namespace Vantrel {

// The bytes of the character that the text starts with; 0 when it starts with none.
int Utf8Size(std::string_view text);
bool IsUtf8(std::string_view text);
void AppendUtf8(std::string& text, uint32_t character);

}  // namespace Vantrel
