// The state of a watched level: what the engine's scripts run on, including all that a replay has recorded.
#pragma once
#include "Core/ReplayData.h"
#include "Level/LevelContext.h"
#include "Level/RunOffsets.h"
#include "Running/Runners.h"

namespace Vantrel::Runtimes::Level::Watch {

// Numbered as in Script::ModeInfo. Unknown stands for code outside of callbacks.
enum CallbackType {
    Unknown, Preprocess, SpawnTime, DespawnTime, Initialize, UpdateSequential, UpdateParallel, Terminate, UpdateSpawn
};

// Both are null for a level that is watched without a replay: then every input is perfect.
struct Recording {
    Shared<Core::ReplayData> data;
    Shared<Core::ReplayConfiguration> configuration;
};

// A judged input. `entity` is an index among all entities of the level.
struct RecordedInput {
    int entity;
    float time, judgment, accuracy;
};
std::vector<RecordedInput> ReadInputs(const Core::ReplayData& replay);

// An entity that scripts have spawned while they prepared the level. The first has the number -2, the next -3, and so on.
struct SpawnedEntity {
    int archetype;
    std::vector<float> memory;
};

class LevelWatchContext {
public:
    LevelWatchContext(const Core::LevelItem& level, const Core::EngineWatchData& engine, const LaunchResources& resources,
        const Recording& recording, const Rect& playArea, const RunOffsets& offsets);

    // Takes over the entities that scripts have spawned while they prepared the level.
    void TakeSpawned();
    Script::Entity ToScriptEntity(int entity);
    void SetActive(int entity, bool isActive);  // for scripts to read

    LevelContext::Options options;
    Callbacks callbacks;
    std::vector<Entity> entities;
    std::vector<SpawnedEntity> spawned;
    Script::State script;
    Runners runners;
    int updateSpawn;  // the node of a callback; its result is the time by which entities spawn and despawn
};

}  // namespace Vantrel::Runtimes::Level::Watch
