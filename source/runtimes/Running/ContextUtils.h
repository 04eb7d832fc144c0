// Builds the script state of every runtime from documents, the screen and the background.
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

// Throws an Error if the program is invalid.
Script::Program InitializeProgram(const Array<Nullable<Core::EngineDataNode>>& nodes);

// Read from the level's entities for tempo and time scale changes.
std::vector<BPMChange> InitializeBPMChanges(const Core::LevelData& levelData, float levelSpeed);
std::vector<TimeScaleChange> InitializeTimeScaleChanges(
    const Core::LevelData& levelData, std::span<const BPMChange> bpmChanges);

// FindEntityData returns the first entry with this name, or null; FindEntityDataValue returns its value, or 0.
const Core::LevelData::EntityData* FindEntityData(const Core::LevelData::Entity& entity, std::string_view name);
float FindEntityDataValue(const Core::LevelData::Entity& entity, std::string_view name);

Sprite CreateSprite(const Core::SkinData& skinData, const Core::SkinData::Sprite& sprite);
IdMap<Sprite> InitializeSkinSprites(
    const Core::SkinData& skinData, const IdMap<Shared<Core::SkinData::Sprite>>& imports);
// The ids of other imports: sound clips and particle effects.
template <class T> IdSet InitializeIds(const IdMap<T>& imports) {
    IdSet ids;
    for (const auto& [id, import] : imports) ids.insert(id);
    return ids;
}

// The play area spans -aspect to aspect horizontally and -1 to 1 vertically. The other values are the edges of the screen's
// safe area in the same units.
struct ScreenParams {
    float aspect, left, right, bottom, top;
};
ScreenParams GetScreenParams(const Rect& playArea);

// The Environment block: whether debug mode is on, the aspect ratio of the play area, the values in `extras` that only this
// kind of run has, and the edges of the safe area.
std::vector<float> InitializeRuntimeEnvironment(const Rect& playArea, std::initializer_list<float> extras = {});

// The scale and the opacity that the player wants for each element of the display.
std::vector<float> InitializeRuntimeUIConfiguration(
    Script::Mode mode, const String& engine, const Core::EngineConfiguration::ConfigurationUI& ui);

// The corners of the background, in the units of ScreenParams. The picture's size is used only if the data sets no ratio.
std::vector<float> InitializeRuntimeBackground(
    const Rect& playArea, const Core::BackgroundData& backgroundData, Vector2 pictureSize);

// FillBlocks fills the blocks that all kinds of runs have. Fill also adds the sprites, clips and particle effects that the
// engine's program imports.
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
