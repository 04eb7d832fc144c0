// The callbacks of an engine's archetypes: compiled once, and then run on the entities of a level.
#pragma once
#include <array>
#include <span>
#include <vector>

#include "Core/EngineData.h"
#include "Machine/Context.h"

namespace Vantrel::Runtimes {

struct Callback {
    Callback() = default;
    Callback(const Core::EngineCallback& callback)
        : node(callback ? callback->index : -1), order(callback ? callback->order : 0) {}

    explicit Callback(int node) : node(node) {}

    int node = -1;  // where it begins in the engine's program; -1 for none
    float order = 0;
    Script::Code code;  // none for one that would do nothing
    bool isEmpty = true;  // it had none when it was its turn
};

// Its callbacks lie at their numbers in Script::ModeInfo.
struct Archetype {
    String name;
    bool hasInput = false;  // what its entities are judged for
    std::array<Callback, 9> callbacks;
};

class Callbacks {
public:
    explicit Callbacks(std::vector<Archetype> archetypes) : archetypes(std::move(archetypes)) {}

    const Callback& Get(int archetype, int callback) const { return archetypes[archetype].callbacks[callback]; }
    std::vector<String> Names() const;  // of the archetypes

    // Compiles the callback that prepares the level and runs it on all entities that have it; then compiles all others, for
    // which the level stands still from here on.
    void Prepare(Script::State& script, std::span<const Script::Entity> entities);

    // Runs the callback on each entity that has one, by the callback's order and then as they come, and hands what it gives
    // to `take`, with the entity's place in the span.
    void RunInOrder(Script::State& script, int callback, std::span<const Script::Entity> entities,
        const std::function<void(int place, float value)>& take = nullptr);

    std::vector<Archetype> archetypes;
    float earlyDuration = 0, preprocessDuration = 0, lateDuration = 0;  // of the steps of Prepare, in milliseconds

private:
    void Compile(Script::State& script, bool (*isWanted)(int callback));
};

}  // namespace Vantrel::Runtimes
