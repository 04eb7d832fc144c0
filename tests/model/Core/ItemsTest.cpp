#include "Core/Items.h"

#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "Core/CollectionData.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "support/ContentServer.h"
#include "support/Errors.h"
#include "support/TestFolder.h"

namespace Vantrel::Core {
namespace {

using Tree = nlohmann::ordered_json;

Tree Make(const std::string& kind) { return Testing::Content().MakeItem(kind, "a"); }

Shared<IItem> Read(const Tree& json, ItemType type) {
    return Validator::Validate(Json::Deserialize<IItem>(json.dump(), type));
}
template <class T> Shared<T> Read(const Tree& json) { return Validator::Validate(Json::Deserialize<T>(json.dump())); }

TEST(Items, EveryKindReadsAndIsWrittenAsItWas) {
    for (ItemType type : ItemTypeUtils::Values()) {
        if (type > ItemType::Replay) break;
        Tree json = Make(ItemTypeUtils::GetUrl(type).ToStd());
        auto item = Read(json, type);
        EXPECT_EQ(item->GetType(), type);
        EXPECT_EQ(item->Title(), "Title of a");
        EXPECT_TRUE(item->IsCompatible());
        EXPECT_FALSE(item->CanUpdate());
        EXPECT_EQ(nlohmann::json::parse(Json::Serialize(item)), nlohmann::json(json)) << ToText(type).View();
    }
    auto room = Read<RoomItem>(Tree::parse(R"({"name":"r","title":"R","subtitle":"s","master":"Ann","tags":[]})"));
    EXPECT_EQ(room->Author(), "Ann");
    EXPECT_EQ(room->GetHashes(), Hashes(3));
    auto user = Read<UserItem>(Tree::parse(R"({"name":"u","source":"https://a","title":"Ann#1","tags":[]})"));
    EXPECT_EQ(user->Subtitle(), "");
    EXPECT_FALSE(user->CanUpdate());
    EXPECT_TRUE(user->GetHashes().empty());
}

TEST(Items, ForeignVersionsAndSourcesCountWhereTheyAreUsed) {
    Tree oldSkin = Make("skins");
    oldSkin["version"] = 3, oldSkin["source"] = "https://a";
    struct Case {
        const char *kind, *place;
        Tree value;
        bool isCompatible, canUpdate;
    } cases[] = {
        {"skins", "/version", 3, false, false},
        {"skins", "/source", "", true, false},
        {"engines", "/effect/version", 4, false, false},
        {"engines", "/background/source", "https://a", true, true},
        {"levels", "/version", 2, false, false},
        {"levels", "/engine/particle/version", 2, false, false},
        {"levels", "/engine/particle/source", "https://a", true, true},
        {"levels", "/useSkin", {{"useDefault", false}, {"item", oldSkin}}, false, true},
        {"levels", "/useSkin", {{"useDefault", true}, {"item", oldSkin}}, true, false},
        {"playlists", "/levels/0/version", 2, true, false},
        {"playlists", "/levels/0/source", "https://a", true, true},
        {"replays", "/level/version", 2, false, false},
        {"replays", "/level/source", "https://a", true, true},
    };
    for (auto& [kind, place, value, isCompatible, canUpdate] : cases) {
        Tree json = Make(kind);
        json[Tree::json_pointer(place)] = value;
        ItemType type = ItemTypeUtils::FromString(std::string(kind, std::strlen(kind) - 1));
        auto item = Json::Deserialize<IItem>(json.dump(), type);
        EXPECT_EQ(item->IsCompatible(), isCompatible) << kind << place;
        EXPECT_EQ(item->CanUpdate(), canUpdate) << kind << place;
    }
}

// Returns the item's hashes, each replaced by the name of its file.
std::string HashesOf(const Tree& json, ItemType type) {
    std::map<String, std::string> names;
    for (auto& [place, value] : json.flatten().items()) {
        if (place.ends_with("/hash")) names[value.get<std::string>()] = place.substr(1, place.size() - 6);
    }
    std::string text;
    for (auto& hash : Read(json, type)->GetHashes()) text += (hash.IsNull() ? "-" : names.at(hash)) + " ";
    return text;
}

TEST(Items, HashesComeInAFixedOrder) {
    const std::string engine = "thumbnail playData watchData previewData tutorialData - configuration "
                               "skin/thumbnail skin/data skin/texture "
                               "background/thumbnail background/data background/image background/configuration "
                               "effect/thumbnail effect/data effect/audio particle/thumbnail particle/data particle/texture ";
    Tree json = Make("engines");
    json.erase("rom");
    EXPECT_EQ(HashesOf(json, ItemType::Engine), engine);

    Tree level = Make("levels");
    level.erase("preview");
    level["engine"] = json;
    Tree own = Testing::Content().MakeItem("effects", "own");
    level["useEffect"] = {{"useDefault", false}, {"item", own}};
    auto hashes = HashesOf(level, ItemType::Level);
    EXPECT_THAT(hashes, testing::StartsWith("cover bgm - data engine/thumbnail engine/playData "));
    EXPECT_THAT(hashes, testing::EndsWith(" engine/particle/texture "
                                          "useEffect/item/thumbnail useEffect/item/data useEffect/item/audio "));
    auto read = Read<EngineItem>(json);
    auto& background = read->background;
    EXPECT_EQ(background->GetResources(), (Resources{background->data, background->image, background->configuration}));
    EXPECT_EQ(read->GetResources(), Resources());
}

TEST(Items, FaultsAreNamedByTheirPlace) {
    std::tuple<const char*, Tree, const char*> cases[] = {
        {"/title", nullptr, "$.Title is null"},
        {"/tags", {nullptr}, "$.Tags[0] is null"},
        {"/authorUser", {{"name", nullptr}, {"title", ""}, {"tags", Tree::array()}}, "$.AuthorUser.Name is null"},
        {"/engine/skin/thumbnail", nullptr, "$.Engine.Skin.Thumbnail is null"},
        {"/useSkin", {{"useDefault", false}}, "$.UseSkin.Item is null"},
        {"/useSkin", Tree::object(), "Invalid JSON: $.useSkin: \"useDefault\" is missing"},
    };
    for (auto& [place, value, message] : cases) {
        Tree json = Make("levels");
        json[Tree::json_pointer(place)] = value;
        EXPECT_THAT(ErrorOf([&] { Read<LevelItem>(json); }), testing::StartsWith(message));
    }
}

TEST(Items, ItemsAreHandledByTheirKind) {
    auto level = Read<LevelItem>(Make("levels"));
    EXPECT_EQ(level->engine->Get(ItemType::Particle), Shared<IItem>(level->engine->particle));
    EXPECT_EQ(level->GetUse(ItemType::Effect), level->useEffect);
    EXPECT_EQ(ErrorOf([&] { level->GetUse(ItemType::Post); }), "Cannot get use: T=Vantrel.Core.Post.PostItem");
    EXPECT_EQ(ErrorOf([&] { level->engine->Get(ItemType::Engine); }), "Cannot get: T=Vantrel.Core.Engine.EngineItem");
    EXPECT_EQ(ItemTypeUtils::Get<LevelItem>(), ItemType::Level);

    SavedItem saved{VL{ServerType::Collection, "c"}, level};
    std::string json = Json::Serialize(saved);
    EXPECT_THAT(json, testing::StartsWith(R"({"vl":{"type":"collection","data":"c"},"item":{"name":"a","version":1,)"));
    auto again = Json::Deserialize<SavedItem>(json, ItemType::Level);
    EXPECT_EQ(again->item->Name(), "a");
    EXPECT_EQ(ErrorOf([&] { Validator::Validate(again); }), "");
}

TEST(Items, ACollectionKeepsAListForEachKind) {
    auto empty = CollectionData::Empty();
    std::string json = Json::Serialize(empty);
    EXPECT_THAT(json, testing::StartsWith(R"({"shouldUpdate":false,"posts":[],"playlists":[],)"));
    CollectionData data = *Json::Deserialize<CollectionData>(json);
    data.GetItems(ItemType::Level) = {CollectionItem{Read(Make("levels"), ItemType::Level)}};
    auto again = Validator::Validate(Json::Deserialize<CollectionData>(Json::Serialize(data)));
    ASSERT_EQ(again->levels.Size(), 1);
    EXPECT_EQ(again->levels[0]->item->GetType(), ItemType::Level);
    EXPECT_TRUE(again->levels[0]->description.IsNull());
    EXPECT_EQ(ErrorOf([&] { data.GetItems(ItemType::User); }), "Cannot get items: T=Vantrel.Core.User.UserItem");
}

TEST(References, ReadAsServersSendThem) {
    for (auto text : {R"({"data":"x","type":1})", R"({"type":"COLLECTION","data":"x"})"}) {
        EXPECT_EQ(Json::Serialize(Json::Deserialize<VL>(text)), R"({"type":"collection","data":"x"})");
    }
    for (auto text : {R"({"Type":1,"data":"x"})", R"({"type":null,"data":"x"})", R"({"data":"x"})"}) {
        EXPECT_THROW(Json::Deserialize<VL>(text), Json::Failure);
    }
    EXPECT_EQ(ErrorOf([] { Validator::Validate(Json::Deserialize<VL>(R"({"type":1,"data":null})")); }), "$.Data is null");

    EXPECT_EQ((RL{"h", nullptr}), (RL{"h", nullptr}));
    EXPECT_NE((RL{"h", nullptr}), (RL{"h", ""}));
    EXPECT_TRUE(Vrl::IsNullOrEmpty(Shared<Vrl>()));
    EXPECT_TRUE(Vrl::IsNullOrEmpty(Vrl{"", nullptr}));
    EXPECT_FALSE(Vrl::IsNullOrEmpty(Vrl{nullptr, "/a"}));
}

}  // namespace
}  // namespace Vantrel::Core
