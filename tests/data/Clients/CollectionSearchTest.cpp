#include <gtest/gtest.h>

#include "Clients/Collection/CollectionSearch.h"
#include "Core/LevelItem.h"
#include "Json/Json.h"
#include "support/SampleItems.h"

using namespace Vantrel;
using namespace Vantrel::Clients;
using Core::ItemType;

namespace {

Shared<Core::CollectionItem> Level(const char* name, const char* author, float rating, const char* description = nullptr) {
    auto level = *SampleItem(ItemType::Level, name).As<Core::LevelItem>();
    level.author = author;
    level.rating = rating;
    return Core::CollectionItem{level, description};
}

const CollectionSearch::Items Levels{Level("c", "B", 3), Level("NachtÄrger", "A", 12.5f), Level("a", "B", 7, "Bright DAY")};
CollectionSearch::Offered offered;

std::string Find(const OrderedMap<String, String>& queries) {
    std::string names;
    for (auto& entry : CollectionSearch::Find(ItemType::Level, Levels, queries, offered)) names += entry->item->Name().ToStd() + " ";
    return names;
}

}  // namespace

TEST(CollectionSearch, TheFormOffersWhatTheCollectionHolds) {
    auto options = CollectionSearch::MakeForm(ItemType::Level, Levels, offered)->options;
    std::string queries;
    for (auto& option : options) queries += option->query.ToStd() + " ";
    EXPECT_EQ(queries, "keywords random artists author rating_maximum rating_minimum ");
    EXPECT_EQ(Json::Serialize(options[3]),
        R"({"type":"multi","query":"author","name":"#AUTHOR","required":false,"def":[true,true],)"
        R"("values":[{"name":"0","title":"B"},{"name":"1","title":"A"}]})");
    EXPECT_EQ(Json::Serialize(options[4]),
        R"({"type":"slider","query":"rating_maximum","name":"#RATING_MAXIMUM","required":false,)"
        R"("def":12.5,"min":0,"max":12.5,"step":0.1})");
    const CollectionSearch::Items average{Level("d", "A", 4.333333f)};
    auto maximum = CollectionSearch::MakeForm(ItemType::Level, average, offered)->options[4].As<Core::Server::ServerSliderOption>();
    EXPECT_EQ(maximum->step, 0.01f) << "or the slider could hardly be moved";
    EXPECT_EQ(maximum->max, 4.34f) << "4.33 would leave the level out";
    for (ItemType kind : Core::CollectionData::Kinds) {
        EXPECT_TRUE(Validator::IsValid(CollectionSearch::MakeForm(kind, Array<Shared<Core::CollectionItem>>({}), offered)));
    }
}

TEST(CollectionSearch, EachAnswerLeavesWhatItAsksFor) {
    struct {
        OrderedMap<String, String> queries;
        const char* found;
    } cases[] = {
        {{}, "c NachtÄrger a "},
        {{{"keywords", "  Ärger  NACHT "}}, "NachtÄrger "},
        {{{"keywords", "ärger\u3000nacht"}}, "NachtÄrger "},
        {{{"keywords", "day"}}, "a "},
        {{{"keywords", " \t "}, {"random", "0"}, {"rating_minimum", "many"}, {"other", "x"}}, "c NachtÄrger a "},
        {{{"author", "1"}, {"keywords", "ärger"}}, "NachtÄrger "},  // the index counts all authors
        {{{"author", "0,7"}}, "c a "},
        {{{"author", "01"}}, ""},
        {{{"author", ""}}, ""},
        {{{"rating_minimum", "7"}, {"rating_maximum", "12"}}, "a "},
        {{{"rating_minimum", "7"}, {"rating_maximum", "12.5"}}, "NachtÄrger a "},
    };
    for (auto& [queries, found] : cases) EXPECT_EQ(Find(queries), found) << (queries.IsEmpty() ? "" : queries.begin()->second.ToStd());

    auto byUser = *Levels[0]->item.As<Core::LevelItem>();
    byUser.author = "";
    byUser.authorUser = SampleItem(ItemType::User, "Bob").As<Core::UserItem>();
    const CollectionSearch::Items all{Core::CollectionItem{byUser, nullptr}};
    CollectionSearch::Offered users;
    EXPECT_EQ(CollectionSearch::Find(ItemType::Level, all, {{"keywords", "bob"}}, users).Size(), 1) << "whom the card names";
    auto authors = CollectionSearch::MakeForm(ItemType::Level, all, users)->options[3].As<Core::Server::ServerMultiOption>();
    EXPECT_EQ(authors->values[0]->title, "Title of Bob");

    std::set<std::string> orders;
    for (int i = 0; i < 100; ++i) orders.insert(Find({{"random", ""}}));
    EXPECT_EQ(orders.size(), 6u) << "every order comes up";
}
