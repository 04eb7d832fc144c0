// All texts by their paths, for translations and for data that names them. Screens name texts as code does (Text.h).
#pragma once
#include <span>
#include <string_view>

#include "Reactivity/Dep.h"

namespace Vantrel::I18n {

// What texts/ says, in the order of the paths; made by tools/compile-texts.cpp.
struct Row {
    std::string_view path, words;
};
extern const std::span<const Row> Rows;
// Two texts show an address of the maker's, in the place of "<Website>" or "<TranslationProject>".
String PutInAddresses(std::string_view words);

// The cell of the text at this path; absent when there is none.
Ref<String> FindText(std::string_view path);
// The same, but fails.
Dep<String> TextAt(std::string_view path);

}  // namespace Vantrel::I18n
