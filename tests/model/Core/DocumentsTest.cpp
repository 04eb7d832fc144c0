#include <gmock/gmock.h>

#include <nlohmann/json.hpp>

#include "Core/BackgroundData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/LevelData.h"
#include "Core/ParticleData.h"
#include "Core/ReplayData.h"
#include "Core/SkinData.h"
#include "Json/Json.h"
#include "Json/Validator.h"
#include "support/Errors.h"

namespace Vantrel::Core {
namespace {

using Runtimes::Script::Function;
using Tree = nlohmann::ordered_json;

template <class T> Shared<T> Read(const Tree& json) { return Validator::Validate(Json::Deserialize<T>(json.dump())); }
template <class T> std::string FaultOf(const Tree& json) {
    return ErrorOf([&] { Read<T>(json); });
}
Tree With(Tree json, const char* place, Tree value) {
    json[Tree::json_pointer(place)] = std::move(value);
    return json;
}

Tree MakeConfiguration() {
    Tree ui = {{"primaryMetric", "arcade"}, {"secondaryMetric", "life"}, {"judgmentErrorStyle", "none"},
        {"judgmentErrorPlacement", "top"}, {"judgmentErrorMin", 20}};
    for (const char* element : {"menu", "judgment", "combo", "primaryMetric", "secondaryMetric", "progress",
             "tutorialNavigation", "tutorialInstruction"}) {
        ui[element + std::string("Visibility")] = {{"scale", 1}, {"alpha", 0.5}};
    }
    Tree tween = {{"from", 0}, {"to", 1}, {"duration", 0.5}, {"ease", "outBack"}};
    ui["judgmentAnimation"] = ui["comboAnimation"] = {{"scale", tween}, {"alpha", tween}};
    return {{"options", Tree::array()}, {"ui", ui}};
}

TEST(EngineConfiguration, EveryOptionNeedsACategoryWhereThereAreSome) {
    Tree toggle = {{"name", "a"}, {"def", 0}, {"type", "toggle"}}, inA = With(toggle, "/category", "a");
    std::tuple<Tree, std::vector<Tree>, std::string> cases[] = {
        {nullptr, {inA, toggle}, ""},
        {Tree::array(), {}, ""},
        {Tree::array(), {toggle}, "$.Options[0].Category not found"},
        {{{{"name", "a"}}, {{"name", "a"}}}, {inA, inA, inA, With(toggle, "/category", "b")},
            "$.Options[3].Category not found"},
        {{{{"name", "a"}}}, {toggle}, "$.Options[0].Category not found"},
        {{{{"title", "x"}}}, {toggle}, ""},
        {{nullptr}, {toggle}, "$.OptionCategories[0] is null"},
    };
    for (auto& [categories, options, fault] : cases) {
        Tree json = With(With(MakeConfiguration(), "/options", options), "/optionCategories", categories);
        EXPECT_EQ(FaultOf<EngineConfiguration>(json), fault);
    }
    Tree json = MakeConfiguration();
    json["ui"].erase("judgmentErrorMin");
    EXPECT_THAT(FaultOf<EngineConfiguration>(json), testing::HasSubstr("$.ui: \"judgmentErrorMin\" is missing"));
    EXPECT_EQ(FaultOf<EngineConfiguration>(With(MakeConfiguration(), "/ui/comboAnimation/alpha", nullptr)),
        "$.UI.ComboAnimation.Alpha is null");
}

TEST(EngineConfiguration, DefaultsHaveTheTypeOfTheirOption) {
    auto read = [](Tree def) {
        Tree select = {{"name", "a"}, {"def", def}, {"selectDef", 7}, {"type", "select"}, {"values", {"x", "y"}}};
        Tree toggle = {{"type", "toggle"}, {"name", "b"}, {"def", def}};
        return Read<EngineConfiguration>(With(MakeConfiguration(), "/options", {select, toggle}))->options;
    };
    std::tuple<double, int, bool> cases[] = {{2.7, 2, true}, {-0.9, 0, true}, {1e10, INT32_MAX, true}, {0, 0, false}};
    for (auto [def, index, isOn] : cases) {
        auto options = read(def);
        EXPECT_EQ(options[0].As<EngineConfiguration::SelectOption>()->SelectDef(), index);
        EXPECT_EQ(options[1].As<EngineConfiguration::ToggleOption>()->ToggleDef(), isOn);
    }
    EXPECT_THROW(read(true), Json::Failure);
}

TEST(EngineData, NodesNameFunctionsInManyWays) {
    for (Tree func : {Tree("easeInOutSine"), Tree("EaseInOutSine"), Tree(156)}) {
        EXPECT_EQ(Read<EngineDataNode>({{"func", func}, {"args", {1}}})->func, Function::EaseInOutSine);
    }
    EXPECT_EQ(Read<EngineDataNode>({{"value", 3}})->func, Function::Constant);
    EXPECT_EQ(FaultOf<EngineDataNode>({{"func", "add"}, {"args", Tree::array()}}), "");
    EXPECT_THAT(FaultOf<EngineDataNode>({{"func", "add"}, {"args", {1.5}}}), testing::HasSubstr("$.args[0]: a whole number"));
}

TEST(EngineData, ProgramsHaveDefaults) {
    Tree none = Tree::array();
    Tree json = {{"skin", {{"sprites", none}}}, {"effect", {{"clips", none}}}, {"particle", {{"effects", none}}},
        {"buckets", none}, {"archetypes", none}, {"nodes", none}, {"instruction", {{"texts", none}, {"icons", none}}}};
    json["archetypes"] = {
        {{"name", "a"}, {"hasInput", true}, {"touch", {{"index", 0}}}, {"imports", none}, {"exports", none}}};
    auto play = Read<EnginePlayData>(json);
    EXPECT_EQ(play->entityMemoryLength, 64);
    EXPECT_EQ(play->entityDataLength, 32);
    EXPECT_EQ(play->entitySharedMemoryLength, 32);
    EXPECT_EQ(play->archetypes[0]->touch->order, 0);
    EXPECT_TRUE(play->archetypes[0]->preprocess.IsNull());
    EXPECT_EQ(Read<EngineWatchData>(json)->updateSpawn, -1);
    EXPECT_EQ(Read<EnginePreviewData>(json)->entityDataLength, 32);  // members of other kinds of engine data are ignored
    EXPECT_EQ(Read<EngineTutorialData>(json)->navigate, -1);

    json["nodes"] = std::vector<Tree>(12, {{"value", 1}});
    json["nodes"].push_back({{"func", "add"}});
    EXPECT_EQ(FaultOf<EngineTutorialData>(json), "$.Nodes[12].Args is null");
}

TEST(ParticleData, ParticlesNeedTheirSprite) {
    Tree expression = Tree::object(), transform, particle = {{"sprite", 0}, {"color", "#fff"}, {"start", 0}, {"duration", 1}};
    for (const char* corner : {"x1", "y1", "x2", "y2", "x3", "y3", "x4", "y4"}) transform[corner] = expression;
    for (const char* property : {"x", "y", "w", "h", "r", "a"}) particle[property] = {{"to", {{"c", 1}, {"cosr8", 2}}}};
    Tree group = {{"count", 0}, {"particles", {particle, particle, particle}}};
    Tree json = {{"width", 8}, {"height", 8}, {"interpolation", true},
        {"sprites", {{{"x", 0}, {"y", 0}, {"w", 8}, {"h", 8}}}},
        {"effects", {{{"name", "a"}, {"transform", transform}, {"groups", {group, group}}}}}};

    auto data = Read<ParticleData>(json);
    auto& property = data->effects[0]->groups[1]->particles[2]->a;
    EXPECT_TRUE(property->from.IsNull());
    EXPECT_EQ(property->to->cosr8, 2);
    for (int sprite : {1, -1}) {
        EXPECT_EQ(FaultOf<ParticleData>(With(json, "/effects/0/groups/1/particles/2/sprite", sprite)),
            "$.Effects[0].Groups[1].Particles[2].Sprite out of range");
    }
    EXPECT_EQ(FaultOf<ParticleData>(With(json, "/effects/0/transform/y3", nullptr)), "$.Effects[0].Transform.Y3 is null");
}

TEST(BackgroundData, FitsThePictureIntoTheArea) {
    auto data = *Read<BackgroundData>({{"fit", "width"}, {"color", "#000"}});
    EXPECT_EQ(Json::Serialize(data), R"({"aspectRatio":0,"fit":"width","color":"#000","scaleX":1,"scaleY":1})");
    // The height of a picture that is twice as wide as the area, and of one that is half as wide.
    std::tuple<BackgroundFit, float, float> cases[] = {
        {BackgroundFit::Width, 0.5f, 2}, {BackgroundFit::Height, 1, 1},
        {BackgroundFit::Contain, 0.5f, 1}, {BackgroundFit::Cover, 1, 2}};
    for (auto [fit, ofWide, ofNarrow] : cases) {
        data.fit = fit;
        EXPECT_EQ(data.GetHeight(2, 1), ofWide);
        EXPECT_EQ(data.GetHeight(1, 2), ofNarrow);
    }
    data.fit = BackgroundFit(4);
    EXPECT_EQ(ErrorOf([&] { data.GetHeight(1, 1); }), "Invalid background data: fit=4");
}

TEST(ReplayData, ColumnsThatDisagreeAreRefused) {
    Tree none = Tree::array();
    Tree result;
    for (const char* number : {"grade", "arcadeScore", "accuracyScore", "combo", "perfect", "great", "good", "miss",
             "totalCount"}) {
        result[number] = 0;
    }
    Tree json = {{"startTime", 1700000000000}, {"saveTime", 0}, {"duration", 1}, {"inputOffset", 0},
        {"playArea", {{"width", 1}, {"height", 1}}}, {"result", result},
        {"inputs", {{"entityIndex", {1}}, {"time", {1}}, {"judgment", {1}}, {"accuracy", {0}}}},
        {"entities", {{{"data", none}}}},
        {"touches", {{"l", {2, 1}}, {"t", {1, 2, 3}}, {"x", {1, 2, 3}}, {"y", {1, 2, 3}}}},
        {"streams", {{{"id", 1}, {"keys", {1}}, {"values", {2}}}}}};
    std::tuple<const char*, Tree, const char*> cases[] = {
        {"/streams", nullptr, ""},
        {"/inputs/time", none, "$.Inputs columns mismatch"},
        {"/touches/l", {2, 2}, "$.Touches columns mismatch"},
        {"/touches/l", {4, -1}, "$.Touches.L is negative"},
        {"/touches/y", {1}, "$.Touches columns mismatch"},
        {"/streams/0/keys", none, "$.Streams[0].Keys and .Values mismatch"},
    };
    for (auto& [place, value, fault] : cases) EXPECT_EQ(FaultOf<ReplayData>(With(json, place, value)), fault);

    EXPECT_EQ(FaultOf<ReplayConfiguration>({{"options", {1, 0}}}), "");
    EXPECT_EQ(FaultOf<ReplayConfiguration>({{"options", {1, 0}}, {"optionNames", {"a"}}}), "$.Options and .OptionNames mismatch");
}

}  // namespace
}  // namespace Vantrel::Core
