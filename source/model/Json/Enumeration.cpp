#include "Json/Enumeration.h"

#include "base/Error.h"
#include "base/Format.h"

namespace Vantrel::Json {
namespace {

bool IsUpper(char c) { return c >= 'A' && c <= 'Z'; }
std::string Lower(std::string_view text) {
    std::string lower(text);
    for (char& c : lower) c = IsUpper(c) ? c + ('a' - 'A') : c;
    return lower;
}

std::vector<std::string_view> Split(std::string_view members) {
    std::vector<std::string_view> names;
    while (!members.empty()) {
        size_t end = std::min(members.find(','), members.size());
        names.push_back(members.substr(0, end));
        members.remove_prefix(std::min(members.find_first_not_of(", ", end), members.size()));
    }
    return names;
}

}  // namespace

std::string CamelCase(std::string_view name) {
    std::string text(name);
    for (size_t i = 0; i < name.size() && IsUpper(name[i]); ++i) {
        bool isLastOfItsRun = i > 0 && i + 1 < name.size() && !IsUpper(name[i + 1]);
        if (isLastOfItsRun) break;
        text[i] += 'a' - 'A';
    }
    return text;
}

Enumeration::Enumeration(std::string_view name, std::string_view members) : Enumeration(name, Split(members)) {}
Enumeration::Enumeration(std::string_view name, const std::vector<std::string_view>& members) : name_(name) {
    for (std::string_view member : members) {
        values_[Lower(member)] = Size();
        members_.push_back({String(member), String(CamelCase(member))});
    }
}

String Enumeration::NameOf(int32_t value) const { return Has(value) ? members_[value].name : ToText(value); }

const String& Enumeration::TextOf(int32_t value) const {
    if (!Has(value)) throw Error("Invalid " + name_ + ": value=" + std::to_string(value));
    return members_[value].text;
}

int32_t Enumeration::Find(std::string_view text) const {
    int32_t value = FindInAnyCase(text);
    return value >= 0 && members_[value].text == text ? value : -1;
}

int32_t Enumeration::FindInAnyCase(std::string_view text) const {
    auto found = values_.find(Lower(text));
    return found == values_.end() ? -1 : found->second;
}

int32_t Enumeration::FromText(const String& text) const {
    int32_t value = text.IsNull() ? -1 : Find(text);
    if (value < 0) throw Error("Invalid " + name_ + ": value=" + std::string(text.ViewOrEmpty()));
    return value;
}

}  // namespace Vantrel::Json
