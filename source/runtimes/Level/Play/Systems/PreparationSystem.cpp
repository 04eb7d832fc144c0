#include "Level/Play/Systems/PreparationSystem.h"

#include <numeric>

#include "Debugging/Performance.h"

namespace Vantrel::Runtimes::Level::Play {

using Script::Block;

void PreparationSystem::Prepare() {
    std::vector<Script::Entity> entities = LevelContext::ToScript(context_.entities);
    context_.callbacks.Prepare(context_.script, entities);

    PerformanceTimer timer;
    FindSpawnOrder(entities);
    spawnOrderDuration = timer.Elapsed();
    timer.Reset();
    FindMaxStat();
    statDuration = timer.Elapsed();
}

void PreparationSystem::FindSpawnOrder(std::span<const Script::Entity> entities) {
    std::vector<float> orders(entities.size());
    context_.callbacks.RunInOrder(
        context_.script, SpawnOrder, entities, [&](int place, float order) { orders[place] = order; });
    context_.spawnOrder.resize(entities.size());
    std::iota(context_.spawnOrder.begin(), context_.spawnOrder.end(), 0);
    std::ranges::stable_sort(context_.spawnOrder, FloatOrder(), [&](int place) { return orders[place]; });
}

void PreparationSystem::FindMaxStat() {
    auto& script = context_.script;
    context_.config = Stats::Config(script[Block::Score], script[Block::Life], script[Block::EntityScore],
        script[Block::EntityLife], script[Block::ArchetypeScore], script[Block::ArchetypeLife]);
    context_.state.stat.Initialize(context_.config);
    maxStat = context_.state.stat;
    for (int i = 0; i < std::ssize(context_.entities); ++i) {
        int archetype = context_.entities[i].archetype;
        if (!context_.callbacks.archetypes[archetype].hasInput) continue;
        maxStat.Update(context_.config, i, archetype, 0, Stats::Perfect, 0);
    }
    context_.state.inputs.reserve(context_.inputCount);
}

}  // namespace Vantrel::Runtimes::Level::Play
