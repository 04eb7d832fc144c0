#include "Browsing/SearchSummary.h"

#include "Browsing/Options.h"
#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "text/Directions.h"

namespace Vantrel::Routes {

String SummarizeSearch(const Array<Shared<ServerForm>>& forms, const Clients::Queries& queries) {
    const String* type = queries.Find("type");
    if (forms.IsNull() || !type) return nullptr;
    auto say = [](const String& name, const String& value) {
        return Join(name, I18n::Texts.SeparatorColon.Value(), Text::Isolate(name, value));
    };
    if (*type == "quick") {
        const String* keywords = queries.Find("keywords");
        return keywords ? say(I18n::Texts.Keywords.Value(), *keywords) : String();
    }
    auto form = std::ranges::find(forms, *type, [](auto& each) { return each->type; });
    if (form == forms.end()) return nullptr;

    Clients::Queries parts{{"type", I18n::TextValue((*form)->title)}};
    for (auto& option : (*form)->options) {
        const String* text = queries.Find(option->query);
        String chosen = text ? SummarizeOption(*option, *text) : String();
        if (!chosen.IsNull()) parts.Set(option->query, say(I18n::TextValue(option->name), chosen));
    }
    std::string summary;
    for (auto& [query, part] : parts) summary += Join(summary.empty() ? "" : I18n::Texts.SeparatorComma.Value(), part).ToStd();
    return summary;
}

}  // namespace Vantrel::Routes
