#include "Running/ContextUtils.h"

#include <gmock/gmock.h>

#include "Assets/Screen.h"
#include "Display/ColorUtils.h"
#include "Json/Json.h"
#include "support/ScriptText.h"

namespace Vantrel::Tests {
namespace {

using namespace Runtimes;
using testing::ElementsAre;

TEST(ContextUtils, ReadsProgramsAndTempo) {
    auto nodes = Json::Deserialize<Core::EnginePreviewData>(R"({"skin": {"sprites": []}, "archetypes": [], "nodes": [
        {"func": "add", "args": [1, 2]}, {"value": 3, "args": [0]}, {"func": "stackPop", "args": []}]})")->nodes;
    EXPECT_EQ(ToText(ContextUtils::InitializeProgram(nodes)), "Add(3, StackPop())");

    auto level = Json::Deserialize<Core::LevelData>(R"({"bgmOffset": 0, "entities": [
        {"archetype": "#BPM_CHANGE", "data": [{"name": "#BEAT", "value": 4}, {"name": "#BPM", "value": 60}]},
        {"archetype": "#BPM_CHANGE", "data": [{"name": "#BPM", "value": 90}]},
        {"archetype": "#BPM_CHANGE", "data": [{"name": "#BPM", "value": 120}, {"name": "#BPM", "value": 7}]},
        {"archetype": "#TIMESCALE_CHANGE", "data": [{"name": "#BEAT", "value": 6}, {"name": "#TIMESCALE", "value": 2}]}]})");
    auto tempos = ContextUtils::InitializeBPMChanges(*level, 0.5f);
    EXPECT_THAT(tempos, ElementsAre(BPMChange{0, 60, 0}, BPMChange{4, 30, 4}));
    EXPECT_THAT(ContextUtils::InitializeTimeScaleChanges(*level, tempos), ElementsAre(TimeScaleChange{8, 2, 8}));
}

TEST(ContextUtils, PlacesSpritesAndBackgrounds) {
    auto skin = Json::Deserialize<Core::SkinData>(R"({"width": 100, "height": 200, "interpolation": true, "sprites": [
        {"name": "a", "x": 10, "y": 20, "w": 30, "h": 40, "transform": {"x1": {"x1": 1}, "y1": {"y1": 1}, "x2": {"x2": 1},
        "y2": {"y2": 1}, "x3": {"x3": 1}, "y3": {"y3": 1}, "x4": {"x1": 1, "y1": 1, "x2": 1, "y2": 1}, "y4": {"y4": 1, "x3": 2}}}]})");
    Sprite sprite = ContextUtils::CreateSprite(*skin, *skin->sprites[0]);
    EXPECT_EQ(sprite.uv, (Vector4{0.1f, 0.4f, 0.7f, 0.9f}));
    EXPECT_EQ(sprite.Transform(CornerMatrix::Of(1, 2, 3, 4, 5, 6, 7, 8)), CornerMatrix::Of(1, 2, 3, 4, 5, 6, 10, 18));
    EXPECT_EQ(sprite.Transform(CornerMatrix::Of(1e8f, 1, -1e8f, 1, 0, 0, 0, 0)).P4().x, 0) << "sums are made in pairs";

    Core::BackgroundData background{.fit = Core::BackgroundFit::Contain, .scaleX = 1, .scaleY = 0.5f};
    EXPECT_THAT(ContextUtils::InitializeRuntimeBackground({0, 0, 200, 100}, background, {400, 100}),
        ElementsAre(-2, -0.25f, -2, 0.25f, 2, 0.25f, 2, -0.25f));
    background.fit = Core::BackgroundFit::Cover;
    background.aspectRatio = 1;
    EXPECT_EQ(ContextUtils::InitializeRuntimeBackground({0, 0, 200, 100}, background, {})[5], 1);

    Rect safe = Screen::SafeArea();
    auto [aspect, left, right, bottom, top] = ContextUtils::GetScreenParams(safe);
    EXPECT_THAT((std::array{left, right, bottom, top}), ElementsAre(-aspect, aspect, -1, 1));
    EXPECT_EQ(ColorUtils::Parse({String("#F00"), String("nothing")}),
        std::pair(Color{1, 0, 0, 1}, ColorUtils::ClearColors.second));
}

}  // namespace
}  // namespace Vantrel::Tests
