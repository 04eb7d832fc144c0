#include "Running/ContextUtils.h"

#include "Assets/Screen.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"

namespace Vantrel::Runtimes {

Script::Program ContextUtils::InitializeProgram(const Array<Nullable<Core::EngineDataNode>>& dataNodes) {
    std::vector<Script::Node> nodes;
    std::vector<int> args;
    nodes.reserve(dataNodes.Size() + 1);
    for (const auto& node : dataNodes) {
        if (node->func == Script::Function::Constant) {
            nodes.emplace_back(node->value);
        } else {
            nodes.emplace_back(node->func, static_cast<int>(args.size()), node->args.Size());
            args.insert(args.end(), node->args.begin(), node->args.end());
        }
    }
    return {std::move(nodes), std::move(args)};
}

const Core::LevelData::EntityData* ContextUtils::FindEntityData(const Core::LevelData::Entity& entity, std::string_view name) {
    for (const auto& data : entity.data) {
        if (data->name == name) return &*data;
    }
    return nullptr;
}

float ContextUtils::FindEntityDataValue(const Core::LevelData::Entity& entity, std::string_view name) {
    const Core::LevelData::EntityData* data = FindEntityData(entity, name);
    return data ? data->value : 0;
}

// Pairs of beat and value.
static std::vector<std::pair<float, float>> FindChanges(
    const Core::LevelData& levelData, std::string_view archetype, std::string_view valueName) {
    std::vector<std::pair<float, float>> changes;
    for (const auto& entity : levelData.entities) {
        if (entity->archetype != archetype) continue;
        changes.emplace_back(
            ContextUtils::FindEntityDataValue(*entity, "#BEAT"), ContextUtils::FindEntityDataValue(*entity, valueName));
    }
    return changes;
}

std::vector<BPMChange> ContextUtils::InitializeBPMChanges(const Core::LevelData& levelData, float levelSpeed) {
    auto tempos = FindChanges(levelData, "#BPM_CHANGE", "#BPM");
    for (auto& [beat, bpm] : tempos) bpm *= levelSpeed;
    return BPMUtils::CreateBPMChanges(tempos);
}

std::vector<TimeScaleChange> ContextUtils::InitializeTimeScaleChanges(
    const Core::LevelData& levelData, std::span<const BPMChange> bpmChanges) {
    return TimeScaleUtils::CreateTimeScaleChanges(
        FindChanges(levelData, "#TIMESCALE_CHANGE", "#TIMESCALE"), bpmChanges);
}

Sprite ContextUtils::CreateSprite(const Core::SkinData& skinData, const Core::SkinData::Sprite& sprite) {
    auto factors = [](const auto& e) { return CornerMatrix::Of(e->x1, e->y1, e->x2, e->y2, e->x3, e->y3, e->x4, e->y4); };
    const auto& t = *sprite.transform;
    return {{sprite.x / skinData.width, (sprite.x + sprite.w) / skinData.width,
                1 - (sprite.y + sprite.h) / skinData.height, 1 - sprite.y / skinData.height},
        {factors(t.x1), factors(t.y1), factors(t.x2), factors(t.y2),
            factors(t.x3), factors(t.y3), factors(t.x4), factors(t.y4)}};
}

IdMap<Sprite> ContextUtils::InitializeSkinSprites(
    const Core::SkinData& skinData, const IdMap<Shared<Core::SkinData::Sprite>>& imports) {
    IdMap<Sprite> sprites;
    for (const auto& [id, sprite] : imports) sprites.emplace(id, CreateSprite(skinData, *sprite));
    return sprites;
}

ContextUtils::ScreenParams ContextUtils::GetScreenParams(const Rect& playArea) {
    Rect safe = Screen::SafeArea();
    auto [x, y, width, height] = playArea;
    float aspect = width / height;
    auto toX = [&](float pixel) { return aspect * ((pixel - x) / ((width + x) - x) * 2 - 1); };
    auto toY = [&](float pixel) { return (pixel - y) / ((height + y) - y) * 2 - 1; };
    return {aspect, toX(safe.x), toX(safe.width + safe.x), toY(safe.y), toY(safe.height + safe.y)};
}

std::vector<float> ContextUtils::InitializeRuntimeEnvironment(const Rect& playArea, std::initializer_list<float> extras) {
    auto screen = GetScreenParams(playArea);
    std::vector<float> values{Settings::Developer::DebugMode.Value() ? 1.0f : 0.0f, screen.aspect};
    values.insert(values.end(), extras);
    values.insert(values.end(), {screen.left, screen.right, screen.bottom, screen.top});
    return values;
}

std::vector<float> ContextUtils::InitializeRuntimeUIConfiguration(
    Script::Mode mode, const String& engine, const Core::EngineConfiguration::ConfigurationUI& ui) {
    namespace Chosen = Configurations::Engine::UI;
    using UI = Core::EngineConfiguration::ConfigurationUI;
    struct Element {
        decltype(&Chosen::MenuVisibility) chosen;
        Shared<Core::UI::Visibility> UI::*byDefault;
    };
    static constexpr Element menu{Chosen::MenuVisibility, &UI::menuVisibility},
        judgment{Chosen::JudgmentVisibility, &UI::judgmentVisibility}, combo{Chosen::ComboVisibility, &UI::comboVisibility},
        primary{Chosen::PrimaryMetricVisibility, &UI::primaryMetricVisibility},
        secondary{Chosen::SecondaryMetricVisibility, &UI::secondaryMetricVisibility},
        progress{Chosen::ProgressVisibility, &UI::progressVisibility},
        navigation{Chosen::TutorialNavigationVisibility, &UI::tutorialNavigationVisibility},
        instruction{Chosen::TutorialInstructionVisibility, &UI::tutorialInstructionVisibility};
    static const std::vector<Element> elements[] = {  // by mode
        {menu, judgment, combo, primary, secondary}, {menu, judgment, combo, primary, secondary, progress}, {menu, progress},
        {menu, navigation, instruction}};
    std::vector<float> values;
    for (const Element& element : elements[static_cast<int>(mode)]) {
        Core::UI::Visibility visibility = element.chosen(ui.scope, engine, *(ui.*element.byDefault)).Value();
        values.insert(values.end(), {visibility.scale, visibility.alpha});
    }
    return values;
}

std::vector<float> ContextUtils::InitializeRuntimeBackground(
    const Rect& playArea, const Core::BackgroundData& backgroundData, Vector2 pictureSize) {
    float ratio = backgroundData.aspectRatio > 0 ? backgroundData.aspectRatio : pictureSize.x / pictureSize.y;
    float fittedHeight = backgroundData.GetHeight(ratio, playArea.width / playArea.height);
    float width = ratio * fittedHeight * backgroundData.scaleX, height = fittedHeight * backgroundData.scaleY;
    return {-width, -height, -width, height, width, height, width, -height};
}

void ContextUtils::FillBlocks(
    Script::State& script, const String& engine, const LaunchResources& resources, const Rect& playArea) {
    using Script::Block;
    script.isDebug = Settings::Developer::DebugMode.Value();
    script[Block::InterfaceConfiguration] =
        InitializeRuntimeUIConfiguration(script.mode.Kind(), engine, *resources.engineConfiguration->ui);
    Vector2 pictureSize{
        static_cast<float>(resources.backgroundImage->Width()), static_cast<float>(resources.backgroundImage->Height())};
    script[Block::Background] = InitializeRuntimeBackground(playArea, *resources.backgroundData, pictureSize);
    script[Block::Rom] = resources.engineRom;
}

Matrix4x4 ContextUtils::ToMatrix(std::span<const float> transform) {
    Matrix4x4 matrix;
    std::ranges::copy(transform.first(16), &matrix.at[0][0]);
    return matrix;
}

}  // namespace Vantrel::Runtimes
