#include "Level/Watch/Systems/EntitySystems.h"

#include "Debugging/Performance.h"

namespace Vantrel::Runtimes::Level::Watch {

PreparationSystem::PreparationSystem(LevelWatchContext& context) : context_(context) {
    const Callbacks& callbacks = context.callbacks;
    prepareSteps = {{"EarlyPreparation", &callbacks.earlyDuration}, {"Preprocess", &callbacks.preprocessDuration},
        {"LatePreparation", &callbacks.lateDuration}, {"Spawn", &spawnDuration_}};
}

void PreparationSystem::Prepare() {
    context_.callbacks.Prepare(context_.script, LevelContext::ToScriptEntities(context_.entities));
    PerformanceTimer timer;
    context_.TakeSpawned();
    spawnDuration_ = timer.Elapsed();
}

LifetimeSystem::LifetimeSystem(const Runtime& runtime, LevelWatchContext& context) : RunningSystem(runtime), context_(context) {
    updateSteps = {{"EarlyUpdate", &removeDuration_}, {"Terminate", &terminateDuration_}, {"LateUpdate", &addDuration_},
        {"Initialize", &initializeDuration_}, {"UpdateCallbacks", &collectDuration_}};
}

void LifetimeSystem::Prepare() {
    std::vector<Script::Entity> entities;  // sorted by number
    for (int i = -1 - static_cast<int>(context_.spawned.size()); i < -1; ++i) entities.push_back(context_.ToScriptEntity(i));
    for (int i = 0; i < std::ssize(context_.entities); ++i) entities.push_back(context_.ToScriptEntity(i));

    std::vector<float> spawnTimes(entities.size());
    context_.callbacks.RunInOrder(
        context_.script, SpawnTime, entities, [&](int index, float time) { spawnTimes[index] = time; });
    context_.callbacks.RunInOrder(context_.script, DespawnTime, entities, [&](int index, float time) {
        if (time > spawnTimes[index]) lifetimes_.push_back({entities[index].index, {spawnTimes[index], time}});
    });
    std::vector<SpanIndex::Span> spans;
    for (const EntityLifetime& lifetime : lifetimes_) spans.push_back(lifetime.span);
    index_ = SpanIndex(spans);
    updateSpawn_ = context_.script.Compile(context_.updateSpawn, false);
}

void LifetimeSystem::Run() {
    PerformanceTimer timer;
    auto measure = [&](float& duration) {
        duration = timer.Elapsed();
        timer.Reset();
    };
    float moment = FindMoment();
    RemoveEnded(moment);
    measure(removeDuration_);
    RunOnce(Terminate);
    measure(terminateDuration_);
    AddStarted(moment);
    measure(addDuration_);
    RunOnce(Initialize);
    measure(initializeDuration_);
    if (std::exchange(hasChanged_, false)) CollectRunners();
    measure(collectDuration_);
}

// The time by which entities live, which scripts may let run differently. Without their callback, it stays 0.
float LifetimeSystem::FindMoment() {
    if (!updateSpawn_) return 0;
    Script::Context& script = context_.script.GetContext();
    script.Begin(UpdateSpawn);
    return script.Run(updateSpawn_);
}

// Turns an entity's number into one for Runners: unsigned, and in the same order.
static uint32_t ToRunnerNumber(int entity) { return static_cast<uint32_t>(entity) ^ 0x80000000u; }

void LifetimeSystem::RemoveEnded(float moment) {
    std::erase_if(active_, [&](uint32_t index) {
        EntityLifetime& lifetime = lifetimes_[index];
        lifetime.isActive = lifetime.span.from <= moment && moment < lifetime.span.to;
        if (lifetime.isActive) return false;
        context_.SetActive(lifetime.entity, false);
        context_.runners.Add(Terminate, ToRunnerNumber(lifetime.entity), context_.ToScriptEntity(lifetime.entity));
        return hasChanged_ = true;
    });
}

void LifetimeSystem::AddStarted(float moment) {
    added_.clear();
    index_.Find(moment, moment, [&](uint32_t index) {
        if (!lifetimes_[index].isActive) added_.push_back(index);
    });
    std::ranges::sort(added_);
    for (uint32_t index : added_) {
        EntityLifetime& lifetime = lifetimes_[index];
        lifetime.isActive = hasChanged_ = true;
        active_.push_back(index);
        context_.SetActive(lifetime.entity, true);
        context_.runners.Add(Initialize, ToRunnerNumber(lifetime.entity), context_.ToScriptEntity(lifetime.entity));
    }
}

void LifetimeSystem::RunOnce(CallbackType callback) {
    context_.runners.Run(callback);
    context_.runners[callback].clear();
}

void LifetimeSystem::CollectRunners() {
    for (CallbackType callback : {UpdateSequential, UpdateParallel}) {
        context_.runners[callback].clear();
        for (uint32_t index : active_) {
            int entity = lifetimes_[index].entity;
            context_.runners.Add(callback, ToRunnerNumber(entity), context_.ToScriptEntity(entity));
        }
    }
    context_.runners.Sort();
}

void UpdateSystem::Run() {
    context_.runners.Run(callback_);
    // All sounds of the level were scheduled when it was prepared. What scripts schedule later is dropped.
    Commands::CommandQueues& commands = context_.script.commands;
    commands.Of<Commands::PlayScheduledCommand>().clear();
    commands.Of<Commands::PlayLoopedScheduledCommand>().clear();
    commands.Of<Commands::StopLoopedScheduledCommand>().clear();
}

}  // namespace Vantrel::Runtimes::Level::Watch
