#include "support/Search.h"

#include <algorithm>

namespace Vantrel::Testing {

namespace {

// Converts to lower case, but only the letters A to Z.
std::string LowerCase(std::string text) {
    for (char& c : text) c = c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c;
    return text;
}

std::string TextOf(const Json& item, const std::string& member) {
    auto found = item.find(member);
    return found != item.end() && found->is_string() ? found->get<std::string>() : "";
}

// The text that "keywords" searches, in lower case.
std::string WordsOf(const Json& item) {
    std::string words;
    for (const char* member : {"title", "subtitle", "artists", "author", "master"}) words += TextOf(item, member) + " ";
    for (auto& tag : item["tags"]) words += TextOf(tag, "title") + " ";
    return LowerCase(words);
}
bool HasTag(const Json& item, const std::string& tag) {
    return std::ranges::any_of(item["tags"], [&](auto& itemTag) { return TextOf(itemTag, "title") == tag; });
}
bool EmptyOrAny(const std::vector<std::string>& values, auto&& matches) {
    return values.empty() || std::ranges::any_of(values, matches);
}

// Compares only the names. `asked` has the form {"address":...,"name":...}.
bool IsNamed(const Json& item, const Json& asked) {
    return asked.is_object() && TextOf(item, "name") == TextOf(asked, "name");
}

struct Filter {
    const char* query;
    bool (*keeps)(const Json& item, const std::string& value);
};
const Filter Filters[] = {
    {"keywords",
        [](auto& item, auto& value) {
            std::string words = WordsOf(item);
            return std::ranges::all_of(Split(LowerCase(value), ' '), [&](auto& word) { return words.contains(word); });
        }},
    {"title", [](auto& item, auto& value) { return LowerCase(TextOf(item, "title")).contains(LowerCase(value)); }},
    {"artists", [](auto& item, auto& value) { return LowerCase(TextOf(item, "artists")).contains(LowerCase(value)); }},
    {"author", [](auto& item, auto& value) { return TextOf(item, "author") == value; }},
    {"titles",
        [](auto& item, auto& value) {
            return EmptyOrAny(Split(LowerCase(value), '\n'),
                [&](auto& line) { return LowerCase(TextOf(item, "title")) == line; });
        }},
    {"minRating", [](auto& item, auto& value) { return item.value("rating", 0.0) >= std::stod(value); }},
    {"maxRating", [](auto& item, auto& value) { return item.value("rating", 0.0) <= std::stod(value); }},
    {"hasPreview", [](auto& item, auto& value) { return value == "0" || item.contains("preview"); }},
    {"tags",
        [](auto& item, auto& value) { return EmptyOrAny(Split(value, ','), [&](auto& tag) { return HasTag(item, tag); }); }},
    {"engine",
        [](auto& item, auto& value) { return item.contains("engine") && IsNamed(item["engine"], Json::parse(value)); }},
    {"authors",
        [](auto& item, auto& value) {
            Json users = Json::parse(value);
            return users.empty() || std::ranges::any_of(users, [&](auto& user) {
                return item.contains("authorUser") && IsNamed(item["authorUser"], user);
            });
        }},
    {"like", [](auto& item, auto& value) { return TextOf(item, "artists") == TextOf(Json::parse(value), "artists"); }},
    {"file", [](auto& item, auto& value) { return item.dump().contains(value); }},
};

void Sort(Json& items, const std::string& order) {
    auto by = [&](auto&& less) { std::stable_sort(items.begin(), items.end(), less); };
    if (order == "title") by([](auto& a, auto& b) { return TextOf(a, "title") < TextOf(b, "title"); });
    if (order == "easiest") by([](auto& a, auto& b) { return a.value("rating", 0.0) < b.value("rating", 0.0); });
    if (order == "hardest") by([](auto& a, auto& b) { return a.value("rating", 0.0) > b.value("rating", 0.0); });
}

}  // namespace

void Search(Json& items, const std::map<std::string, std::string>& queries) {
    for (auto& filter : Filters) {
        auto asked = queries.find(filter.query);
        if (asked == queries.end()) continue;
        Json kept = Json::array();
        for (auto& item : items) {
            if (filter.keeps(item, asked->second)) kept.push_back(std::move(item));
        }
        items = std::move(kept);
    }
    if (auto order = queries.find("sort"); order != queries.end()) Sort(items, order->second);
}

}  // namespace Vantrel::Testing
