#include "Level/Play/LevelPlayContext.h"

namespace Vantrel::Runtimes::Level::Play {

using Script::Block;

static std::vector<Archetype> CreateArchetypes(const Core::EnginePlayData& engine) {
    std::vector<Archetype> archetypes;
    for (const auto& a : engine.archetypes) {
        archetypes.push_back({a->name, a->hasInput, {Callback(), a->preprocess, a->spawnOrder, a->shouldSpawn,
            a->initialize, a->updateSequential, a->touch, a->updateParallel, a->terminate}});
    }
    return archetypes;
}

static LevelContext::Options ChooseOptions(const Core::LevelItem& level, const Core::EngineConfiguration& configuration,
    const std::optional<Multiplayer>& multiplayer) {
    return LevelContext::GetOptions(level, configuration, [&](int i, const auto& option, float byDefault, float chosen) {
        if (!option.standard || !multiplayer || !multiplayer->levelOptions) return chosen;
        auto value = multiplayer->levelOptions->find(i);
        return value == multiplayer->levelOptions->end() ? byDefault : value->second;
    });
}

// Turns a room's seed into a random state, which must be the same for all of its players.
static uint32_t ToRandomState(float seed) {
    double scaled = std::clamp(double{seed} * 4294967296.0, 0.0, 4294967295.0);
    return Random::After((scaled == scaled ? static_cast<uint32_t>(scaled) : 0) + 1);
}

LevelPlayContext::LevelPlayContext(const Core::LevelItem& level, const Core::EnginePlayData& engine,
    const LaunchResources& resources, const std::optional<Multiplayer>& multiplayer, const Rect& playArea,
    const RunOffsets& offsets)
    : options(ChooseOptions(level, *resources.engineConfiguration, multiplayer)), callbacks(CreateArchetypes(engine)),
      entities(LevelContext::FindEntities(*resources.levelData, callbacks.archetypes)),
      script(Script::Mode::Play, LevelContext::GetSizes(engine, resources, entities),
          ContextUtils::InitializeProgram(engine.nodes)),
      runners(script, callbacks) {
    LevelContext::Fill(script, {level, resources, playArea, options, entities}, engine);
    script[Block::Environment] = ContextUtils::InitializeRuntimeEnvironment(
        playArea, {offsets.sound, offsets.input, multiplayer ? 1.0f : 0.0f});
    for (int i = 0; i < std::ssize(entities); ++i) {
        script.OfEntity(Block::EntityInput, i)[2] = -1;  // no bucket
        inputCount += callbacks.archetypes[entities[i].archetype].hasInput;
    }
    if (multiplayer) script.GetContext().random = ToRandomState(multiplayer->seed);
}

// ---- Snapshots ----

// The blocks that change while the level runs, except those that are written anew in every frame.
constexpr Block ChangingBlocks[] = {Block::SkinTransform, Block::ParticleTransform, Block::Background, Block::Memory,
    Block::EntityMemory, Block::EntitySharedMemory, Block::EntityInfo, Block::EntityDespawn, Block::EntityInput};

LevelPlayContext::Snapshot LevelPlayContext::Save() {
    Snapshot snapshot{{}, script.commands.Of<Commands::SpawnCommand>(), state};
    for (Block block : ChangingBlocks) snapshot.blocks.push_back(script[block]);
    return snapshot;
}

void LevelPlayContext::Restore(const Snapshot& snapshot) {
    for (size_t i = 0; i < std::size(ChangingBlocks); ++i) script[ChangingBlocks[i]] = snapshot.blocks[i];
    script.commands.Of<Commands::SpawnCommand>() = snapshot.spawns;
    script.commands.needDespawn = true;  // entities may have asked to despawn right before the snapshot
    state = snapshot.state;
    runners.Clear();
    for (ActiveEntity& entity : state.activeEntities) AddRunners(entity);
    runners[Initialize].clear();
    runners.Sort();
}

// ---- Active entities ----

void LevelPlayContext::Activate(ActiveEntity entity) {
    state.activeEntities.push_back(std::move(entity));
    AddRunners(state.activeEntities.back());
}

void LevelPlayContext::AddRunners(ActiveEntity& entity) {
    for (CallbackType callback : {Initialize, UpdateSequential, Touch, UpdateParallel}) {
        runners.Add(callback, static_cast<uint32_t>(entity.id), entity.ToScriptEntity());
    }
}

}  // namespace Vantrel::Runtimes::Level::Play
