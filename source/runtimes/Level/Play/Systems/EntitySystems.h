// The life of an entity in a play: it spawns, is initialised, updated and touched, terminated, judged and removed.
#pragma once
#include "Level/Play/LevelPlayContext.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Level::Play {

// Spawns the level's entities in their spawn order: one that is not ready yet holds up all behind it. Entities that scripts
// spawn become active in the next frame.
class SpawnSystem : public RunningSystem {
public:
    SpawnSystem(const Runtime& runtime, LevelPlayContext& context) : RunningSystem(runtime), context_(context) {}
    void Start() override { SpawnCommands().clear(); }

protected:
    void Run() override;

private:
    void ChargeMemory();
    std::vector<Commands::SpawnCommand>& SpawnCommands() { return context_.script.commands.Of<Commands::SpawnCommand>(); }
    LevelPlayContext& context_;
};

// Runs one callback of all active entities that have it: Initialize once for each, UpdateSequential and Touch one after
// another, since they write shared memory, and UpdateParallel and Terminate on all cores.
class CallbackSystem : public RunningSystem {
public:
    CallbackSystem(const Runtime& runtime, LevelPlayContext& context, CallbackType callback)
        : RunningSystem(runtime), context_(context), callback_(callback) {}

protected:
    void Run() override;

private:
    void CollectDespawning();
    LevelPlayContext& context_;
    CallbackType callback_;
};

// A judged input as the replay keeps it.
struct Input {
    int entityIndex;  // in the level
    float time, judgment, accuracy;
};

// Removes entities that have asked to despawn, and judges them: of several in one frame, the last to have spawned comes
// first. When all inputs are judged, sets the end time of the play.
class DespawnSystem : public System {
public:
    DespawnSystem(Runtime& runtime, const IBgmRuntime& bgm, LevelPlayContext& context, std::vector<Input>& inputs)
        : runtime_(runtime), bgm_(bgm), context_(context), inputs_(inputs) {}
    void Update() override;
    void Skip(float, float) override { Run(); }

private:
    float Run();  // returns the strongest vibration that was asked for
    float Judge(const ActiveEntity& entity);

    Runtime& runtime_;
    const IBgmRuntime& bgm_;
    LevelPlayContext& context_;
    std::vector<Input>& inputs_;
};

}  // namespace Vantrel::Runtimes::Level::Play
