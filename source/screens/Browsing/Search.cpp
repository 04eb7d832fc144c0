// Searching for items of a kind by keywords, or by the options of a source's search forms.
#include "Assets/Assets.h"
#include "Browsing/Forms.h"
#include "Fields/TextFields.h"
#include "I18n/Common.h"
#include "I18n/Routes.h"
#include "I18n/Texts.h"
#include "Logging/AnalyticsSystem.h"
#include "web/Uri.h"

namespace Vantrel::Routes {
namespace {

using namespace UI::Common;

FormsRoute::Purpose ForSearching() {
    Handle<Draw::Texture> icon = Assets::Search;
    return {icon, I18n::Routes.Server.Search.Title, icon, icon, Text::KeyboardType::Search, icon, I18n::Common.Search};
}

struct SearchRoute : FormsRoute {
    String quickSearchValues;
    SearchRoute(FormsContent content, String quick) : FormsRoute(ForSearching(), std::move(content)), quickSearchValues(std::move(quick)) {}

    std::vector<Routing::RouteSection> MakeSections() override {
        OnMounted([this] { Analytics::AnalyticsSystem::LogViewServerRouteEvent("ServerSearch", Content().source); });
        auto sections = FormsRoute::MakeSections();
        sections.insert(sections.begin(), MakeKeywords());
        return sections;
    }

    Routing::RouteSection MakeKeywords() {
        const String* earlier = HasValuesOf("quick") ? Content().values.Find("keywords") : nullptr;
        Ref<String> keywords(earlier ? *earlier : String(""));
        return {Assets::Search.Get(), I18n::Common.Search, {
            New<Fields::TxtInputField>()->Title(I18n::Texts.Keywords)->Value(keywords)->DefaultValue("")->Icon(Assets::Search.Get())
                ->Placeholder(I18n::Texts.KeywordsPlaceholder)->CharacterLimit(256)->KeyboardType(Text::KeyboardType::Search),
            MakeButtonRow({
                MakeButton(Assets::Search, I18n::Common.Search, [=, this] {
                    onNext({QuickSearchQueries(keywords.Value(), quickSearchValues), {}});
                }),
            }),
        }};
    }
};

}  // namespace

// The source's own values override the keywords.
Clients::Queries QuickSearchQueries(const String& keywords, const String& quickSearchValues) {
    Clients::Queries queries;
    if (keywords != "") queries = {{"type", "quick"}, {"keywords", keywords}};
    for (auto& [key, value] : Web::ReadQuery(quickSearchValues.ViewOrEmpty())) queries.Set(key, value);
    return queries;
}

Handle<Routing::StepRoute<ServerFormData>> Search(FormsContent content, String quickSearchValues) {
    return New<SearchRoute>(std::move(content), std::move(quickSearchValues));
}
Handle<Routing::StepRoute<ServerFormData>> SectionSearch(FormsContent content) {
    return New<FormsRoute>(ForSearching(), std::move(content));
}

}  // namespace Vantrel::Routes
