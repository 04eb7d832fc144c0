#include "Level/Play/Systems/PreparationSystem.h"

#include <numeric>

#include "Debugging/Performance.h"

namespace Vantrel::Runtimes::Level::Play {

PreparationSystem::PreparationSystem(LevelPlayContext& context) : context_(context) {
    const Callbacks& callbacks = context.callbacks;
    prepareSteps = {{"EarlyPreparation", &callbacks.earlyDuration}, {"Preprocess", &callbacks.preprocessDuration},
        {"LatePreparation", &callbacks.lateDuration}, {"SpawnOrder", &spawnOrderDuration_}, {"Stat", &statDuration_}};
}

void PreparationSystem::Prepare() {
    std::vector<Script::Entity> entities = LevelContext::ToScriptEntities(context_.entities);
    context_.callbacks.Prepare(context_.script, entities);

    PerformanceTimer timer;
    FindSpawnOrder(entities);
    spawnOrderDuration_ = timer.Elapsed();
    timer.Reset();
    FindMaxStat();
    statDuration_ = timer.Elapsed();
}

void PreparationSystem::FindSpawnOrder(std::span<const Script::Entity> entities) {
    std::vector<float> orders(entities.size());
    context_.callbacks.RunInOrder(
        context_.script, SpawnOrder, entities, [&](int index, float order) { orders[index] = order; });
    context_.spawnOrder.resize(entities.size());
    std::iota(context_.spawnOrder.begin(), context_.spawnOrder.end(), 0);
    std::ranges::stable_sort(context_.spawnOrder, FloatOrder(), [&](int index) { return orders[index]; });
}

void PreparationSystem::FindMaxStat() {
    context_.config = LevelContext::GetConfig(context_.script);
    context_.state.stat.Initialize(context_.config);
    std::vector<Stats::Judged> inputs;
    for (int i = 0; i < std::ssize(context_.entities); ++i) {
        int archetype = context_.entities[i].archetype;
        if (context_.callbacks.archetypes[archetype].hasInput) inputs.push_back({i, archetype});
    }
    maxStat = Stats::Stat::CreateMax(context_.config, inputs);
    context_.state.inputs.reserve(inputs.size());
}

}  // namespace Vantrel::Runtimes::Level::Play
