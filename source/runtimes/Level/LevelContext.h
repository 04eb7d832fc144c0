// What plays, replays and previews of a level tell their scripts about it: its entities, and what the player has chosen.
#pragma once
#include <functional>

#include "Core/EngineConfiguration.h"
#include "Core/LevelData.h"
#include "Core/LevelItem.h"
#include "Running/Callbacks.h"

namespace Vantrel::Runtimes::Level {

// An entity that the engine knows: its place among all entities of the level, and its archetype's among the engine's.
struct Entity {
    int index, archetype;
};

namespace LevelContext {

std::vector<Entity> FindEntities(const Core::LevelData& levelData, std::span<const Archetype> archetypes);

// As scripts know them, by their place among those that the engine knows.
std::vector<Script::Entity> ToScript(std::span<const Entity> entities);

// The block of all entities' own data: for each import of the archetype what the level says, or its default. What `replace`
// gives, from the entity's place in the level and the import's name, comes first.
using Imports = Array<Shared<Core::EngineDataImport>>;
using Replacement = std::function<std::optional<float>(int entity, const String& name)>;
void FillEntityData(std::vector<float>& data, int length, const Core::LevelData& levelData, std::span<const Entity> entities,
    const std::function<const Imports&(int archetype)>& getImports, const Replacement& replace = nullptr);

// And where each stands: its number, its archetype, and that it waits.
void FillEntityInfo(std::vector<float>& info, std::span<const Entity> entities);

struct Options {
    std::vector<float> values;
    float speed = 1;
    std::vector<String> changes;  // a text for each standard option that is not at its default: "Speed 1.5x"
};
// `choose` has the last word on an option's value; it gets the default, and what the player has chosen for this level.
using Choice = std::function<float(int option, const Core::EngineConfiguration::Option&, float byDefault, float chosen)>;
Options GetOptions(const String& levelName, const Core::EngineConfiguration& configuration, const Choice& choose);

// The scale and the opacity that the player wants for elements of the display.
using Visibilities = std::vector<Core::UI::Visibility>;
void FillInterfaceConfiguration(std::vector<float>& values, const Visibilities& visibilities);

}  // namespace LevelContext

}  // namespace Vantrel::Runtimes::Level
