#include "Core/Server/ServerForm.h"

#include <algorithm>
#include <ranges>
#include <set>

#include "Json/RecordTable.h"
#include "web/Uri.h"

namespace Vantrel::Core::Server {

RECORDS(ServerOptionValue, ServerForm)
KINDS(ServerOption, "type", SERVER_OPTION_KINDS)

String ServerSliderOption::GetValidationResult() const {
    return def < min || def > max ? ".Def is out of range" : String();
}

String ServerSelectOption::GetValidationResult() const {
    bool isKnown = std::ranges::any_of(values, [&](auto& value) { return value->name == def; });
    return isKnown ? String() : ".Def is not a valid value";
}

String ServerMultiOption::GetValidationResult() const {
    return def.Size() == values.Size() ? String() : ".Def does not match";
}

// Documents may name any number in place of a kind.
static String CheckKind(ItemType kind) {
    return DescribeEnumeration(kind).Has(int32_t(kind)) ? String() : ".ItemType is not a valid value";
}
String ServerServerItemOption::GetValidationResult() const { return CheckKind(itemType); }
String ServerServerItemsOption::GetValidationResult() const {
    return limit != 0 && limit < def.Size() ? ".Def is out of range" : CheckKind(itemType);
}
String ServerCollectionItemOption::GetValidationResult() const { return CheckKind(itemType); }

String ServerMultiOption::Serialize(const MultiValue& chosen) const {
    std::string names;
    bool isFirst = true;
    for (int i = 0; i < values.Size(); ++i) {
        if (!chosen[i]) continue;
        if (!std::exchange(isFirst, false)) names += ',';
        names += values[i]->name;
    }
    return names;
}

MultiValue ServerMultiOption::Deserialize(const String& names) const {
    std::set<std::string_view> chosen;
    for (auto name : std::views::split(names.View(), ',')) chosen.emplace(name);
    if (names.IsEmpty()) chosen.emplace("");
    std::vector<bool> flags;
    for (auto& value : values) flags.push_back(chosen.contains(value->name));
    return {flags};
}

bool ServerForm::CanQuickSubmit() const { return options.IsEmpty() && description.IsBlank() && help.IsBlank(); }

String ServerFormData::SerializedValues() const {
    std::string text;
    for (auto& [query, value] : values) {
        if (!text.empty()) text += '&';
        text += Web::Escape(query) + '=' + Web::Escape(value);
    }
    return text;
}

}  // namespace Vantrel::Core::Server
