// What every runtime builds the state of its scripts from: documents, the screen and the background.
#pragma once
#include "Commands/IdMap.h"
#include "Commands/Sprite.h"
#include "Core/BackgroundData.h"
#include "Core/EngineConfiguration.h"
#include "Core/EngineData.h"
#include "Core/LevelData.h"
#include "Core/SkinData.h"
#include "Machine/Context.h"
#include "Running/Launch.h"
#include "Running/LaunchResources.h"
#include "Timing/Tempo.h"

namespace Vantrel::Runtimes::ContextUtils {

// Raises an Error for what cannot run.
Script::Program InitializeProgram(const Array<Nullable<Core::EngineDataNode>>& nodes);

// From the entities of the level that stand for changes.
std::vector<BPMChange> InitializeBPMChanges(const Core::LevelData& levelData, float levelSpeed);
std::vector<TimeScaleChange> InitializeTimeScaleChanges(
    const Core::LevelData& levelData, std::span<const BPMChange> bpmChanges);

// The first entry of this name, or null; and its value, or 0.
const Core::LevelData::EntityData* FindEntityData(const Core::LevelData::Entity& entity, std::string_view name);
float FindEntityDataValue(const Core::LevelData::Entity& entity, std::string_view name);

Sprite CreateSprite(const Core::SkinData& skinData, const Core::SkinData::Sprite& sprite);
IdMap<Sprite> InitializeSkinSprites(
    const Core::SkinData& skinData, const IdMap<Shared<Core::SkinData::Sprite>>& imports);
// The ids of whatever else is imported.
template <class T> IdSet InitializeIds(const IdMap<T>& imports) {
    IdSet ids;
    for (const auto& [id, import] : imports) ids.insert(id);
    return ids;
}

// The play area reaches from -aspect to aspect and from -1 to 1; the rest is the screen's safe area in the same units.
struct ScreenParams {
    float aspect, left, right, bottom, top;
};
ScreenParams GetScreenParams(const Rect& playArea);

// The block that tells scripts where they run: whether a developer looks on, the shape of the play area, `own` for what only this
// kind of run has to say, and the edges of the safe area.
std::vector<float> InitializeRuntimeEnvironment(const Rect& playArea, std::initializer_list<float> own = {});

// The scale and the opacity that the player wants for each element of the display.
std::vector<float> InitializeRuntimeUIConfiguration(
    Script::Mode mode, const String& engine, const Core::EngineConfiguration::ConfigurationUI& ui);

// The corners of the background in these units. The picture's size matters only where the data names no ratio.
std::vector<float> InitializeRuntimeBackground(
    const Rect& playArea, const Core::BackgroundData& backgroundData, Vector2 pictureSize);

// What scripts have in every kind of run, with the things that the engine's program imports.
void FillBlocks(Script::State& script, const String& engine, const LaunchResources& resources, const Rect& playArea);
template <class Program>
void Fill(Script::State& script, const String& engine, const Program& program, const LaunchResources& resources,
    const Rect& playArea) {
    FillBlocks(script, engine, resources, playArea);
    script.skinSprites =
        InitializeSkinSprites(*resources.skinData, FindImports(program.skin->sprites, resources.skinData->sprites));
    if constexpr (requires { program.effect; }) {
        script.effectClips = InitializeIds(FindImports(program.effect->clips, resources.effectData->clips));
        script.particleEffects = InitializeIds(FindImports(program.particle->effects, resources.particleData->effects));
    }
}

// From a block of 16 values, row by row.
Matrix4x4 ToMatrix(std::span<const float> transform);

}  // namespace Vantrel::Runtimes::ContextUtils
