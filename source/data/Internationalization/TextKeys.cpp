#include "Internationalization/TextKeys.h"

#include "I18n/Texts.h"
#include "Internationalization/Catalogue.h"
#include "Json/Json.h"
#include "Reactivity/Covering.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "base/Format.h"
#include "base/Numbers.h"
#include "base/WallClock.h"
#include "text/Directions.h"

namespace Vantrel::I18n {
namespace {

const Ref<int>& Changes() {
    [[clang::no_destroy]] static const Ref<int> changes = Reactivity::Covering(Ref(0));
    return changes;
}

// A text that has been parsed: the program's own texts that it begins with, and what follows the last one's colon.
struct Parts {
    std::vector<Ref<String>> ownTexts;
    std::string_view rest;
    bool hasRest = true;
};

Parts TakeApart(std::string_view text) {
    constexpr size_t MostParts = 256;  // a server's text must not keep the program busy for long
    Parts parts;
    while (parts.hasRest && text.starts_with('#') && parts.ownTexts.size() < MostParts) {
        size_t colon = text.find(':');
        auto own = FindText("Texts." + std::string(text.substr(0, colon)));
        if (own.IsAbsent()) break;
        parts.ownTexts.push_back(own);
        parts.hasRest = colon != text.npos;
        text.remove_prefix(parts.hasRest ? colon + 1 : text.size());
    }
    parts.rest = text;
    return parts;
}

// Calculates in single precision from the difference on, so that the unit changes at the same moment for everybody.
String RelativeTime(int64_t time) {
    auto distance = static_cast<float>(static_cast<double>(time) - static_cast<double>(WallClock::UnixMilliseconds()));
    auto say = [&](float count, const TextNumber& future, const TextNumber& past) {
        return Format((distance > 0 ? future : past).Value(), ToInt(count));
    };
    float seconds = std::abs(distance) / 1000, minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
    if (seconds < 60) return say(seconds, Texts.SecondFuture, Texts.SecondPast);
    if (minutes < 60) return say(minutes, Texts.MinuteFuture, Texts.MinutePast);
    if (hours < 24) return say(hours, Texts.HourFuture, Texts.HourPast);
    if (days < 30) return say(days, Texts.DayFuture, Texts.DayPast);
    if (days < 365) return say(days / 30, Texts.MonthFuture, Texts.MonthPast);
    return say(days / 365, Texts.YearFuture, Texts.YearPast);
}

// The words in the user's language, else in the fallback language, else the first ones there are.
String Localize(std::string_view text) {
    auto words = Json::DeserializeOrDefault<OrderedMap<String, String>>(text);
    if (!words) return text;
    for (auto& language : {Settings::UI::Localization, Settings::UI::FallbackLocalization}) {
        if (auto* value = words->Find(language.Get().name); value && !value->IsNull()) return *value;
    }
    auto first = std::ranges::find_if(*words, [](auto& entry) { return !entry.second.IsNull(); });
    return first == words->end() ? String("") : first->second;
}

String ShowRest(std::string_view text) {
    size_t colon = text.find(':');
    if (!text.starts_with("##") || colon == text.npos) return text;
    auto prefix = text.substr(2, colon - 2), rest = text.substr(colon + 1);
    if (prefix == "") return rest;
    if (prefix == "LOCALIZE") return Localize(rest);
    if (prefix != "TIME_FULL" && prefix != "TIME_RELATIVE") return text;
    auto time = ParseLong(rest);
    if (!time) return "";
    return prefix == "TIME_FULL" ? WallClock::ToText(*time) : RelativeTime(*time);
}

}  // namespace

const Dep<int>& Update() { return Changes(); }

void NotifyUpdate() { Changes().Set(Changes().Value() + 1); }

String TextValue(const String& text) {
    auto parts = TakeApart(text);
    String shown = parts.hasRest ? ShowRest(parts.rest) : parts.ownTexts.back().Value();
    if (!parts.hasRest) parts.ownTexts.pop_back();
    for (auto& own : parts.ownTexts | std::views::reverse) {
        std::string_view words = own.Get();
        shown = words.contains("{0}") ? Format(words, Vantrel::Text::Isolate(words, shown)) : Join(words, shown);
    }
    return shown;
}

Dep<String> Text(const String& text) {
    auto parts = TakeApart(text);
    if (parts.ownTexts.size() == 1 && !parts.hasRest) return parts.ownTexts[0];
    Deps deps;
    for (auto& own : parts.ownTexts) {
        if (std::ranges::find(deps, own) == deps.end()) deps.push_back(own);
    }
    if (parts.rest.starts_with("##TIME_RELATIVE:")) deps.push_back(Update());
    if (parts.rest.starts_with("##LOCALIZE:")) {
        deps.insert(deps.end(), {Settings::UI::Localization, Settings::UI::FallbackLocalization});
    }
    if (deps.empty()) return TextValue(text);
    return Computed(deps, [text] { return TextValue(text); });
}

String MultilineTextValue(const String& text) {
    std::string shown;
    for (bool isFirst = true; auto part : std::views::split(text.View(), '\n')) {
        if (!std::exchange(isFirst, false)) shown += '\n';
        std::string_view line(part);
        if (line.ends_with('\r')) line.remove_suffix(1);  // the text was written on Windows
        shown += TextValue(line);
    }
    return shown;
}

Dep<String> MultilineText(const String& text) {
    return Computed(Update(), [text] { return MultilineTextValue(text); });
}

}  // namespace Vantrel::I18n
