// Decides which entities are active at each moment of a watched level, and runs their callbacks. Scripts set the lifetime of
// each entity in advance, so any moment can be reached directly.
#pragma once
#include "Level/Watch/LevelWatchContext.h"
#include "Running/Runtime.h"
#include "Running/SpanIndex.h"

namespace Vantrel::Runtimes::Level::Watch {

// Prepares the level with the engine's scripts.
class PreparationSystem : public System {
public:
    explicit PreparationSystem(LevelWatchContext& context);
    void Prepare() override;

private:
    LevelWatchContext& context_;
    float spawnDuration_ = 0;
};

// Removes the entities whose lifetime is over before it adds new ones.
class LifetimeSystem : public RunningSystem {
public:
    LifetimeSystem(const Runtime& runtime, LevelWatchContext& context);
    void Prepare() override;

    int ActiveCount() const { return static_cast<int>(active_.size()); }
    int GetActive(int index) const { return lifetimes_[active_[index]].entity; }  // the entity's number

protected:
    void Run() override;

private:
    struct EntityLifetime {
        int entity;
        SpanIndex::Span span;
        bool isActive = false;
    };
    float FindMoment();
    void RemoveEnded(float moment);
    void AddStarted(float moment);
    void RunOnce(CallbackType callback);
    void CollectRunners();

    LevelWatchContext& context_;
    std::vector<EntityLifetime> lifetimes_;
    SpanIndex index_;  // of `lifetimes_`
    std::vector<uint32_t> active_, added_;  // indices into `lifetimes_`
    Script::Code updateSpawn_;
    bool hasChanged_ = false;
    float removeDuration_ = 0, terminateDuration_ = 0, addDuration_ = 0, initializeDuration_ = 0, collectDuration_ = 0;
};

class UpdateSystem : public RunningSystem {
public:
    UpdateSystem(const Runtime& runtime, LevelWatchContext& context, CallbackType callback)
        : RunningSystem(runtime), context_(context), callback_(callback) {}

protected:
    void Run() override;

private:
    LevelWatchContext& context_;
    CallbackType callback_;
};

}  // namespace Vantrel::Runtimes::Level::Watch
