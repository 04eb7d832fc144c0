// The state of a level that is watched: what the engine's scripts run on, with all that a replay knows of the play.
#pragma once
#include "Core/ReplayData.h"
#include "Level/LevelContext.h"
#include "Level/RunOffsets.h"
#include "Running/Runners.h"

namespace Vantrel::Runtimes::Level::Watch {

// By their numbers in Script::ModeInfo. Outside of callbacks it is Unknown.
enum CallbackType {
    Unknown, Preprocess, SpawnTime, DespawnTime, Initialize, UpdateSequential, UpdateParallel, Terminate, UpdateSpawn
};

// Both are null for a level that is watched without a replay: then every input is perfect.
struct Recording {
    Shared<Core::ReplayData> data;
    Shared<Core::ReplayConfiguration> configuration;
};

// An input as it was judged, by the place of its entity among all of the level.
struct RecordedInput {
    int entity;
    float time, judgment, accuracy;
};
std::vector<RecordedInput> ReadInputs(const Core::ReplayData& replay);

// One that scripts have made while they prepared the level. The first has the number -2, and so on downwards.
struct SpawnedEntity {
    int archetype;
    std::vector<float> memory;
};

class LevelWatchContext {
public:
    LevelWatchContext(const Core::LevelItem& level, const Core::EngineWatchData& engine, const LaunchResources& resources,
        const Recording& recording, const Rect& playArea, const RunOffsets& offsets);

    // Takes over what preparing the level has asked for.
    void TakeSpawned();
    Script::Entity ToScript(int entity);
    void SetActive(int entity, bool isActive);  // as scripts read it

    LevelContext::Options options;
    Callbacks callbacks;
    std::vector<Entity> entities;
    std::vector<SpawnedEntity> spawned;
    Script::State script;
    Runners runners;
    int updateSpawn;  // a node; gives the moment by which entities live
};

}  // namespace Vantrel::Runtimes::Level::Watch
