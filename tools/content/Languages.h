// Texts in two languages. In the sources of the sample games and their server, "Hello <ja> やあ" is an English text with its
// Japanese translation.
#pragma once
#include <nlohmann/json.hpp>

namespace Content {

// Returns the text in the form in which servers send it.
inline std::string Localize(const std::string& text) {
    constexpr std::string_view Mark = " <ja> ";
    size_t mark = text.find(Mark);
    if (mark == text.npos) return text;
    nlohmann::ordered_json words = {{"en", text.substr(0, mark)}, {"ja", text.substr(mark + Mark.size())}};
    return "##LOCALIZE:" + words.dump();
}

// Localizes all texts in a document.
void LocalizeAll(auto& json) {
    if (json.is_string()) json = Localize(json);
    if (!json.is_structured()) return;
    for (auto& inner : json) LocalizeAll(inner);
}

}  // namespace Content
