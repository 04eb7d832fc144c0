// For inserting texts into others. Invisible marks keep each text in its own direction, so that an Arabic name does not turn
// an English sentence round, nor a Latin name an Arabic sentence.
#pragma once
#include "base/String.h"

namespace Vantrel::Text {

constexpr std::string_view BeginInserted = "\u2068", EndInserted = "\u2069";

// Returns the inserted text, with marks around it if it or the words contain letters that are read from right to left.
String Isolate(std::string_view words, const String& inserted);

}  // namespace Vantrel::Text
