// Texts that are put into others. A name in Arabic does not turn a sentence round, nor one in Latin letters an Arabic sentence:
// marks that are not seen keep each of them in its own direction.
#pragma once
#include "base/String.h"

namespace Vantrel::Text {

constexpr std::string_view BeginInserted = "\u2068", EndInserted = "\u2069";

// With its marks, where it may need them between these words.
String Isolate(std::string_view words, const String& inserted);

}  // namespace Vantrel::Text
