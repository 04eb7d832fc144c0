#include "Level/Watch/Systems/EntitySystems.h"

#include "Debugging/Performance.h"

namespace Vantrel::Runtimes::Level::Watch {

PreparationSystem::PreparationSystem(LevelWatchContext& context) : context_(context) {
    const Callbacks& callbacks = context.callbacks;
    prepareSteps = {{"EarlyPreparation", &callbacks.earlyDuration}, {"Preprocess", &callbacks.preprocessDuration},
        {"LatePreparation", &callbacks.lateDuration}, {"Spawn", &spawnDuration_}};
}

void PreparationSystem::Prepare() {
    context_.callbacks.Prepare(context_.script, LevelContext::ToScript(context_.entities));
    PerformanceTimer timer;
    context_.TakeSpawned();
    spawnDuration_ = timer.Elapsed();
}

LifetimeSystem::LifetimeSystem(const Runtime& runtime, LevelWatchContext& context) : RunningSystem(runtime), context_(context) {
    updateSteps = {{"EarlyUpdate", &leaveDuration_}, {"Terminate", &terminateDuration_}, {"LateUpdate", &enterDuration_},
        {"Initialize", &initializeDuration_}, {"UpdateCallbacks", &collectDuration_}};
}

void LifetimeSystem::Prepare() {
    std::vector<Script::Entity> entities;  // sorted by number
    for (int i = -1 - static_cast<int>(context_.spawned.size()); i < -1; ++i) entities.push_back(context_.ToScript(i));
    for (int i = 0; i < std::ssize(context_.entities); ++i) entities.push_back(context_.ToScript(i));

    std::vector<float> spawnTimes(entities.size());
    context_.callbacks.RunInOrder(
        context_.script, SpawnTime, entities, [&](int place, float time) { spawnTimes[place] = time; });
    context_.callbacks.RunInOrder(context_.script, DespawnTime, entities, [&](int place, float time) {
        if (time > spawnTimes[place]) ranges_.push_back({entities[place].index, {spawnTimes[place], time}});
    });
    std::vector<SpanIndex::Span> lives;
    for (const Range& range : ranges_) lives.push_back(range.life);
    index_ = SpanIndex(lives);
    updateSpawn_ = context_.script.Compile(context_.updateSpawn, false);
}

void LifetimeSystem::Run() {
    PerformanceTimer timer;
    auto measure = [&](float& duration) {
        duration = timer.Elapsed();
        timer.Reset();
    };
    float moment = FindMoment();
    Leave(moment);
    measure(leaveDuration_);
    RunOnce(Terminate);
    measure(terminateDuration_);
    Enter(moment);
    measure(enterDuration_);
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
static uint32_t ToPlace(int entity) { return static_cast<uint32_t>(entity) ^ 0x80000000u; }

void LifetimeSystem::Leave(float moment) {
    std::erase_if(active_, [&](uint32_t place) {
        Range& range = ranges_[place];
        range.isActive = range.life.from <= moment && moment < range.life.to;
        if (range.isActive) return false;
        context_.SetActive(range.entity, false);
        context_.runners.Add(Terminate, ToPlace(range.entity), context_.ToScript(range.entity));
        return hasChanged_ = true;
    });
}

void LifetimeSystem::Enter(float moment) {
    new_.clear();
    index_.Find(moment, moment, [&](uint32_t place) {
        if (!ranges_[place].isActive) new_.push_back(place);
    });
    std::ranges::sort(new_);
    for (uint32_t place : new_) {
        Range& range = ranges_[place];
        range.isActive = hasChanged_ = true;
        active_.push_back(place);
        context_.SetActive(range.entity, true);
        context_.runners.Add(Initialize, ToPlace(range.entity), context_.ToScript(range.entity));
    }
}

void LifetimeSystem::RunOnce(CallbackType callback) {
    context_.runners.Run(callback);
    context_.runners[callback].clear();
}

void LifetimeSystem::CollectRunners() {
    for (CallbackType callback : {UpdateSequential, UpdateParallel}) {
        context_.runners[callback].clear();
        for (uint32_t place : active_) {
            int entity = ranges_[place].entity;
            context_.runners.Add(callback, ToPlace(entity), context_.ToScript(entity));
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
