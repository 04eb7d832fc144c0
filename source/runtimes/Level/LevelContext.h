// What scripts learn about a level in plays, replays and previews: its entities, and the options that the player has chosen.
//
//     Script::State script(mode, LevelContext::GetSizes(engine, resources, entities), ...);
//     LevelContext::Fill(script, {level, resources, playArea, options, entities}, engine);
#pragma once
#include <functional>
#include <unordered_map>

#include "Core/EngineConfiguration.h"
#include "Core/LevelData.h"
#include "Core/LevelItem.h"
#include "Core/ReplayData.h"
#include "Running/Callbacks.h"
#include "Running/ContextUtils.h"
#include "Running/Launch.h"
#include "Running/LaunchResources.h"
#include "Stats/Config.h"

namespace Vantrel::Runtimes::Level {

// An entity whose archetype the engine has: its index among all entities of the level, and that of its archetype.
struct Entity {
    int index, archetype;
};

namespace LevelContext {

std::vector<Entity> FindEntities(const Core::LevelData& levelData, std::span<const Archetype> archetypes);

// Scripts number the entities by their place in `entities`, not in the level.
std::vector<Script::Entity> ToScriptEntities(std::span<const Entity> entities);

struct Options {
    std::vector<float> values;
    float speed = 1;
    std::vector<String> changes;  // a text for each standard option that is not at its default: "Speed 1.5x"
    bool hasUnknownChoice = false;  // a standard option has a value that the engine does not offer, so it has no text
};
// `choose` decides on an option's value, given the default and the player's choice for this level.
using Choice = std::function<float(int option, const Core::EngineConfiguration::Option&, float byDefault, float chosen)>;
Options GetOptions(const Core::LevelItem& level, const Core::EngineConfiguration& configuration, const Choice& choose);
// The options of the recorded play, by name.
OrderedMap<String, float> ReadReplayOptions(
    const Core::ReplayConfiguration& replay, const Core::EngineConfiguration& configuration);

// Changes of life that scripts have scheduled, by time. What is due at one moment is added up.
struct LifeChange {
    float time;
    int64_t value;
};
std::vector<LifeChange> OrderLifeChanges(std::vector<Commands::AddLifeScheduledCommand> scheduled);

// The sizes of the script blocks. `engine` is the engine's program for playing, watching or previewing.
template <class Engine>
Script::Sizes GetSizes(const Engine& engine, const LaunchResources& resources, std::span<const Entity> entities) {
    Script::Sizes sizes{.entities = static_cast<int>(entities.size()), .archetypes = engine.archetypes.Size(),
        .options = resources.engineConfiguration->options.Size(), .rom = static_cast<int>(resources.engineRom.size()),
        .entityData = engine.entityDataLength, .entitySharedMemory = engine.entitySharedMemoryLength};
    if constexpr (requires { engine.buckets; }) {
        Limits::EngineBuckets.Check(sizes.buckets = engine.buckets.Size());
        sizes.entityMemory = engine.entityMemoryLength;
    }
    return sizes;
}

// The values of one entity, by name. The first value with a name counts.
using Values = std::unordered_map<String, float>;
// Adds the values that a replay has for an entity of the level. They take precedence over those of the level.
using ReplayReader = std::function<void(int entity, Values& values)>;

struct Source {
    const Core::LevelItem& level;
    const LaunchResources& resources;
    const Rect& playArea;
    const Options& options;
    std::span<const Entity> entities;
    ReplayReader readReplay = nullptr;
};
using Imports = Array<Shared<Core::EngineDataImport>>;
void FillBlocks(Script::State& script, const Source& source, const std::function<const Imports&(int archetype)>& getImports);

// Fills what plays, watched levels and previews have in common.
template <class Engine> void Fill(Script::State& script, const Source& source, const Engine& engine) {
    ContextUtils::Fill(script, source.level.engine->name, engine, source.resources, source.playArea);
    FillBlocks(script, source, [&](int archetype) -> const Imports& { return engine.archetypes[archetype]->imports; });
}

// The scoring rules that the scripts have written.
Stats::Config GetConfig(Script::State& script);

}  // namespace LevelContext

}  // namespace Vantrel::Runtimes::Level
