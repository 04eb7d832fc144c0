#include "Level/Play/Systems/EntitySystems.h"

#include "Devices/HapticSystem.h"
#include "base/Limits.h"

namespace Vantrel::Runtimes::Level::Play {

using Script::Block;

static void SetState(LevelPlayContext& context, int entity, EntityState state) {
    context.script.OfEntity(Block::EntityInfo, entity)[2] = static_cast<float>(state);
}

void SpawnSystem::Run() {
    auto& state = context_.state;
    int countBefore = state.entityCount;
    Script::Context& script = context_.script.GetContext();
    script.Begin(ShouldSpawn);
    for (; state.spawnCount < std::ssize(context_.spawnOrder); ++state.spawnCount) {
        int index = context_.spawnOrder[state.spawnCount], archetype = context_.entities[index].archetype;
        if (Script::Code shouldSpawn = context_.callbacks.Get(archetype, ShouldSpawn).code) {
            script.Enter({.index = index, .archetype = archetype});
            if (script.Run(shouldSpawn) == 0) break;
        }
        SetState(context_, index, EntityState::Active);
        context_.Activate({state.entityCount++, index, archetype, {}});
    }
    if (!SpawnCommands().empty()) ChargeMemory();
    for (auto& [archetype, memory] : SpawnCommands()) {
        context_.Activate({state.entityCount++, -1, archetype, std::move(memory)});
    }
    SpawnCommands().clear();
    if (state.entityCount != countBefore) context_.runners.Sort();
}

// Counts the memory of all spawned entities, not only of new ones, including their places in the runners.
void SpawnSystem::ChargeMemory() {
    constexpr int64_t EntityBytes = 210;
    auto isSpawned = [](const ActiveEntity& entity) { return entity.index < 0; };
    int64_t count = std::ssize(SpawnCommands()) + std::ranges::count_if(context_.state.activeEntities, isSpawned);
    if (!Limits::LiveEntities.Allows(count)) throw Overuse(Limits::LiveEntities.Refusal(count));
    Allowance::CountBytes(count * (EntityBytes + context_.script.sizes.entityMemory * int64_t{sizeof(float)}));
}

void CallbackSystem::Run() {
    if (callback_ == Touch && context_.script[Block::Touches].empty()) return;
    if (callback_ == Terminate) CollectDespawning();
    context_.runners.Run(callback_);
    if (callback_ == Initialize) context_.runners[Initialize].clear();
}

void CallbackSystem::CollectDespawning() {
    context_.runners[Terminate].clear();
    if (!context_.script.commands.needDespawn) return;
    for (ActiveEntity& active : context_.state.activeEntities) {
        Script::Entity entity = active.ToScriptEntity();
        if (context_.NeedsDespawn(entity)) context_.runners.Add(Terminate, static_cast<uint32_t>(active.id), entity);
    }
}

void DespawnSystem::Update() {
    bool isEndKnown = runtime_.endTime != Runtime::Never;
    if (!isEndKnown && std::ssize(context_.state.inputs) >= context_.inputCount) {
        runtime_.endTime = std::max(runtime_.Time() + 1, bgm_.BgmDuration());
    }
    if (runtime_.IsPaused()) return;
    float shake = Run();
    if (shake > 0) Haptic::HapticSystem::Play(static_cast<Haptic::HapticType>(ToInt(shake)));
}

float DespawnSystem::Run() {
    float shake = 0;
    if (!std::exchange(context_.script.commands.needDespawn, false)) return shake;
    for (CallbackType callback : {UpdateSequential, Touch, UpdateParallel}) {
        std::erase_if(context_.runners[callback], [&](const auto& runner) { return context_.NeedsDespawn(runner.entity); });
    }
    auto& active = context_.state.activeEntities;
    auto needsDespawn = [&](ActiveEntity& entity) { return context_.NeedsDespawn(entity.ToScriptEntity()); };
    for (size_t i = active.size(); i-- > 0;) {
        if (active[i].index < 0 || !needsDespawn(active[i])) continue;
        SetState(context_, active[i].index, EntityState::Despawned);
        if (context_.callbacks.archetypes[active[i].archetype].hasInput) shake = std::max(shake, Judge(active[i]));
    }
    std::erase_if(active, needsDespawn);
    return shake;
}

float DespawnSystem::Judge(const ActiveEntity& entity) {
    std::span<const float> input = context_.script.OfEntity(Block::EntityInput, entity.index);
    auto [judgment, accuracy, bucket, bucketValue, shake] = std::array{input[0], input[1], input[2], input[3], input[4]};
    float time = runtime_.Time();
    context_.state.stat.Update(context_.config, entity.index, entity.archetype, time, judgment, accuracy);
    context_.state.inputs.push_back({judgment, accuracy, bucket, bucketValue});
    inputs_.push_back({context_.entities[entity.index].index, time, judgment, accuracy});
    return shake;
}

}  // namespace Vantrel::Runtimes::Level::Play
