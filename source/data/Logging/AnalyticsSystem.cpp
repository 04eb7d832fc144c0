#include "Logging/AnalyticsSystem.h"

#include "AppData/UserState.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"

namespace Vantrel::Analytics {

[[clang::no_destroy]] static Recorded recorded;

static void LogEvent(Event event) {
    recorded.events.push_back(std::move(event));
    if (recorded.events.size() > 100) recorded.events.pop_front();
}

static std::pair<String, String> GetServerTypeParameter(const Handle<Clients::ServerClient>& client) {
    auto source = client ? client->GetVL() : nullptr;
    return {"server_type_str", source ? ToText(source->type) : nullptr};
}

namespace AnalyticsSystem {

void Initialize() {
    Within app(&Lifetime::App());
    recorded = {};
    WatchAndTrigger(AppData::UserState::Profile(), [](auto user) { recorded.userId = user ? user->id : nullptr; });
    WatchAndTrigger(Settings::UI::Localization, [](Core::AvailableLocalization language) {
        recorded.properties.Set("localization_str", language.name);
    });
    WatchAndTrigger(Settings::UI::Theme, [](String theme) { recorded.properties.Set("theme_str", theme); });
}
const Recorded& GetRecorded() { return recorded; }

void LogViewServerRouteEvent(const String& route, const Handle<Clients::ServerClient>& client) {
    LogEvent({"view_route", {{"route_str", route}, GetServerTypeParameter(client)}});
}
void LogViewServerItemRouteEvent(const String& route, const Handle<Clients::ServerClient>& client, Core::ItemType itemType) {
    LogEvent({"view_route", {{"route_str", route}, GetServerTypeParameter(client), {"item_type_str", ToText(itemType)}}});
}

void LogLevelStartEvent(const String& runtime) { LogEvent({"level_start", {{"runtime_str", runtime}}}); }
void LogLevelEndEvent(const String& runtime) { LogEvent({"level_end", {{"runtime_str", runtime}}}); }

void LogSignUpEvent(const String& provider) { LogEvent({"sign_up", {{"method", provider}}}); }
void LogLoginEvent(const String& provider) { LogEvent({"login", {{"method", provider}}}); }

}  // namespace AnalyticsSystem

}  // namespace Vantrel::Analytics
