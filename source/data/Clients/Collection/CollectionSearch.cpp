#include "Clients/Collection/CollectionSearch.h"

#include <ranges>
#include <unordered_set>

#include "AppData/ItemUtils.h"
#include "Core/LevelItem.h"
#include "Values/Formatting.h"
#include "base/Format.h"
#include "base/Random.h"
#include "text/Characters.h"

namespace Vantrel::Clients::CollectionSearch {

using namespace Core::Server;
using AppData::ItemUtils::GetAuthorTitle, Core::CollectionItem, Core::IItem, Core::ItemType, Core::LevelItem;

namespace {

using Found = std::vector<Shared<CollectionItem>>;
using Values = std::vector<String>;

// One option of the form: how to build it, and how its answer filters or sorts the items that were found so far.
struct Handler {
    const char *query, *name;
    Shared<ServerOption> (*makeOption)(const Handler& handler, const Items& all, Values& offered);
    void (*filter)(Found& found, const Items& all, Values& offered, const String& answer);
};

template <class Option> Option MakeOption(const Handler& handler) {
    Option option;
    option.query = handler.query;
    option.name = handler.name;
    return option;
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    for (auto part : std::views::split(text, separator)) parts.emplace_back(part);
    return parts;
}

// ---- Keywords, which may occur in any text of an item ----

Shared<ServerOption> OfferKeywords(const Handler& handler, const Items&, Values&) {
    auto option = MakeOption<ServerTextOption>(handler);
    option.def = "";
    option.placeholder = "#KEYWORDS_PLACEHOLDER";
    option.shortcuts = Array<String>({});
    return option;
}

void FilterByKeywords(Found& found, const Items&, Values&, const String& answer) {
    std::string words = Text::ToLower(Text::Trim(answer));
    if (words.empty()) return;
    constexpr std::string_view WideBlank = "\u3000";  // Japanese keyboards write it between words
    for (size_t at; (at = words.find(WideBlank)) != words.npos;) words.replace(at, WideBlank.size(), " ");
    auto terms = Split(words, ' ');
    std::erase_if(found, [&](const Shared<CollectionItem>& entry) {
        auto& item = *entry->item;
        constexpr std::string_view End("\0", 1);  // so that no keyword matches across two texts
        std::string all = Text::ToLower(
            Join(item.Name(), End, item.Title(), End, item.Subtitle(), End, GetAuthorTitle(item), End, entry->description));
        return !std::ranges::all_of(terms, [&](auto term) { return all.contains(term); });
    });
}

// ---- Random order: a new one each time, or one that was drawn before ----

Shared<ServerOption> OfferRandom(const Handler& handler, const Items&, Values&) {
    return MakeOption<ServerToggleOption>(handler);
}

String DrawOrder() { return ToText(2 + Random::Below(INT32_MAX - 2)); }  // never 0 or 1, which are the form's own answers

// Sorts by a hash of the order's number and the item's name, so that adding or removing an item leaves the others in order.
void Shuffle(Found& found, const Items&, Values&, const String& answer) {
    if (answer == "0") return;
    String order = answer == "1" || answer == "" ? DrawOrder() : answer;
    std::vector<std::pair<size_t, Shared<CollectionItem>>> hashed;
    for (auto& entry : found) hashed.emplace_back(std::hash<String>()(Join(order, " ", entry->item->Name())), entry);
    std::ranges::stable_sort(hashed, {}, [](auto& pair) { return pair.first; });
    std::ranges::transform(hashed, found.begin(), [](auto& pair) { return pair.second; });
}

// ---- A choice among the values that a property has ----

// Returns the property's current values, and adds new ones to `offered`, in the order of the items. The form refers to a
// value by its index in `offered`. That stays the same when items are added, moved or removed, since an open list may still
// use it.
template <auto Get> std::unordered_set<String> CollectValues(const Items& all, Values& offered) {
    std::unordered_set<String> known(offered.begin(), offered.end()), found;
    for (auto& entry : all) {
        String value = std::invoke(Get, *entry->item);
        if (found.insert(value).second && known.insert(value).second) offered.push_back(value);
    }
    return found;
}

template <auto Get> Shared<ServerOption> OfferValues(const Handler& handler, const Items& all, Values& offered) {
    auto found = CollectValues<Get>(all, offered);
    std::vector<Shared<ServerOptionValue>> choices;
    for (size_t i = 0; i < offered.size(); ++i) {
        if (found.contains(offered[i])) choices.push_back(ServerOptionValue{ToText(i), offered[i]});
    }
    auto option = MakeOption<ServerMultiOption>(handler);
    option.def = std::vector<bool>(choices.size(), true);
    option.values = std::move(choices);
    return option;
}

template <auto Get> void FilterByValues(Found& found, const Items& all, Values& offered, const String& answer) {
    CollectValues<Get>(all, offered);
    auto indices = Split(answer, ',');
    std::unordered_set<std::string_view> chosen(indices.begin(), indices.end());
    std::unordered_set<String> wanted;
    for (size_t i = 0; i < offered.size(); ++i) {
        if (chosen.contains(std::to_string(i))) wanted.insert(offered[i]);
    }
    std::erase_if(found, [&](auto& entry) { return !wanted.contains(std::invoke(Get, *entry->item)); });
}

// ---- The minimum and maximum rating of levels ----

float GetRating(const Shared<CollectionItem>& entry) { return static_cast<const LevelItem&>(*entry->item).rating; }

ServerSliderOption OfferRatings(const Handler& handler, const Items& all) {
    constexpr float LeastStep = 0.01f;  // a rating may be an average, such as 4.333333
    auto option = MakeOption<ServerSliderOption>(handler);
    option.step = 1;
    for (auto& entry : all) {
        float rating = GetRating(entry);
        option.min = std::min(option.min, rating);
        option.max = std::max(option.max, rating);
        option.step = std::min(option.step, std::max(Formatting::GetFractionalStep(rating), LeastStep));
    }
    return option;
}
Shared<ServerOption> OfferMinimum(const Handler& handler, const Items& all, Values&) {
    auto option = OfferRatings(handler, all);
    option.def = option.min;
    return option;
}
Shared<ServerOption> OfferMaximum(const Handler& handler, const Items& all, Values&) {
    auto option = OfferRatings(handler, all);
    option.max = std::ceil(option.max * 100 - 0.01f) / 100;  // or the slider's last step would leave out a rating of 4.333333
    option.def = option.max;
    return option;
}

template <class Compare> void FilterByRating(Found& found, const Items&, Values&, const String& answer) {
    if (auto limit = ParseFloat(answer)) {
        std::erase_if(found, [&](auto& entry) { return !Compare()(GetRating(entry), *limit); });
    }
}

// ---- The options for each kind of items, in the form's order ----

#define BY_VALUE(Get) OfferValues<&Get>, FilterByValues<&Get>
constexpr Handler Keywords{"keywords", "#KEYWORDS", OfferKeywords, FilterByKeywords};
constexpr Handler Random{"random", "#RANDOM", OfferRandom, Shuffle};
constexpr Handler Author{"author", "#AUTHOR", BY_VALUE(GetAuthorTitle)};
constexpr Handler Subtitle{"subtitle", "#SUBTITLE", BY_VALUE(IItem::Subtitle)};
constexpr Handler Artists{"artists", "#ARTISTS", BY_VALUE(IItem::Subtitle)};  // levels have their artists in the subtitle
constexpr Handler RatingMaximum{"rating_maximum", "#RATING_MAXIMUM", OfferMaximum, FilterByRating<std::less_equal<>>};
constexpr Handler RatingMinimum{"rating_minimum", "#RATING_MINIMUM", OfferMinimum, FilterByRating<std::greater_equal<>>};
#undef BY_VALUE

std::vector<const Handler*> GetHandlers(ItemType kind) {
    switch (kind) {
        case ItemType::Post: return {&Keywords, &Random, &Author};
        case ItemType::Level: return {&Keywords, &Random, &Artists, &Author, &RatingMaximum, &RatingMinimum};
        default: return {&Keywords, &Random, &Author, &Subtitle};
    }
}

}  // namespace

Shared<ServerForm> MakeForm(ItemType kind, const Items& all, Offered& offered) {
    std::vector<Shared<ServerOption>> options;
    for (auto* handler : GetHandlers(kind)) options.push_back(handler->makeOption(*handler, all, offered[{kind, handler->query}]));
    return ServerForm{.type = "advanced", .title = "#ADVANCED", .icon = "advanced", .options = std::move(options)};
}

Items Find(ItemType kind, const Items& all, const OrderedMap<String, String>& queries, Offered& offered) {
    Found found = all.Items();
    for (auto* handler : GetHandlers(kind)) {
        auto* answer = queries.Find(handler->query);
        if (answer && !answer->IsNull()) handler->filter(found, all, offered[{kind, handler->query}], *answer);
    }
    return found;
}

bool IsShuffled(const OrderedMap<String, String>& queries) {
    auto* random = queries.Find(Random.query);
    return random && *random != "0";
}

OrderedMap<String, String> WithFixedOrder(OrderedMap<String, String> queries) {
    if (IsShuffled(queries)) queries.Set(Random.query, DrawOrder());
    return queries;
}

}  // namespace Vantrel::Clients::CollectionSearch
