// The state of one play: what the engine's scripts run on, the level's entities on their way from waiting to judged, and the
// score. The systems of the runtime work on it in turn.
#pragma once
#include "Level/LevelContext.h"
#include "Level/RunOffsets.h"
#include "Running/Runners.h"
#include "Running/Runtime.h"
#include "Stats/Stat.h"

namespace Vantrel::Runtimes::Level::Play {

// Numbered as in Script::ModeInfo. Unknown stands for code outside of callbacks.
enum CallbackType {
    Unknown, Preprocess, SpawnOrder, ShouldSpawn, Initialize, UpdateSequential, Touch, UpdateParallel, Terminate
};

// The values that scripts read.
enum class EntityState { Waiting, Active, Despawned };

struct ActiveEntity {
    int id;                  // counts up over the whole play
    int index;               // among the level's entities; -1 for one that a script has spawned
    int archetype;
    std::vector<float> own;  // a spawned entity's memory; the last value asks for its despawn

    Script::Entity ToScriptEntity() {
        return {index, archetype, own.data(), own.empty() ? nullptr : &own.back()};
    }
};

// In a room, everybody plays with the same random numbers, options and rules.
struct Multiplayer {
    float seed = 0;  // from 0 to 1
    std::optional<std::map<int, float>> levelOptions;  // of standard options, by index; missing ones have their default
    Core::AutoExit autoExit = Core::AutoExit::Off;
};

class LevelPlayContext {
public:
    LevelPlayContext(const Core::LevelItem& level, const Core::EnginePlayData& engine, const LaunchResources& resources,
        const std::optional<Multiplayer>& multiplayer, const Rect& playArea, const RunOffsets& offsets);

    // What changes as the play goes on, apart from the scripts' blocks.
    struct State {
        Stats::Stat stat;
        std::vector<InputResult> inputs;
        int spawnCount = 0;   // of the level's entities
        int entityCount = 0;  // including those that scripts have spawned
        std::vector<ActiveEntity> activeEntities;
    };
    // A copy of the whole state, to go back to.
    struct Snapshot {
        std::vector<std::vector<float>> blocks;
        std::vector<Commands::SpawnCommand> spawns;  // still to be carried out
        State state;
    };
    Snapshot Save();
    void Restore(const Snapshot& snapshot);

    void Activate(ActiveEntity entity);  // call runners.Sort() after the last one

    // Whether the entity has asked to despawn.
    bool NeedsDespawn(const Script::Entity& entity) {
        return (entity.index >= 0 ? script.OfEntity(Script::Block::EntityDespawn, entity.index)[0] : *entity.despawn) != 0;
    }

    LevelContext::Options options;
    Callbacks callbacks;
    std::vector<Entity> entities;
    Script::State script;
    Runners runners;
    std::vector<int> spawnOrder;  // indices into `entities`
    int inputCount = 0;           // entities that will be judged
    Stats::Config config;
    State state;

private:
    void AddRunners(ActiveEntity& entity);
};

}  // namespace Vantrel::Runtimes::Level::Play
