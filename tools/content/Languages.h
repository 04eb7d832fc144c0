// Texts in two languages: where the sample games and their server are written down, "Hello <ja> やあ" is for players of each.
#pragma once
#include <nlohmann/json.hpp>

namespace Content {

// As servers send it.
inline std::string Localize(const std::string& text) {
    constexpr std::string_view Mark = " <ja> ";
    size_t mark = text.find(Mark);
    if (mark == text.npos) return text;
    nlohmann::ordered_json words = {{"en", text.substr(0, mark)}, {"ja", text.substr(mark + Mark.size())}};
    return "##LOCALIZE:" + words.dump();
}

// All texts in a document.
void LocalizeAll(auto& json) {
    if (json.is_string()) json = Localize(json);
    if (!json.is_structured()) return;
    for (auto& inner : json) LocalizeAll(inner);
}

}  // namespace Content
