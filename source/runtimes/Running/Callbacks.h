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
    Script::Code code;  // empty for a callback that would do nothing
    bool isEmpty = true;  // it compiled to no code; still known after `code` is cleared
};

// `callbacks` is indexed by the callback numbers of Script::ModeInfo.
struct Archetype {
    String name;
    bool hasInput = false;  // whether its entities are judged
    std::array<Callback, 9> callbacks;
};

class Callbacks {
public:
    explicit Callbacks(std::vector<Archetype> archetypes) : archetypes(std::move(archetypes)) {}

    const Callback& Get(int archetype, int callback) const { return archetypes[archetype].callbacks[callback]; }
    std::vector<String> ArchetypeNames() const;

    // Compiles the Preprocess callback and runs it on all entities that have one. Then compiles all other callbacks; what
    // only preprocessing can write counts as constant for them.
    void Prepare(Script::State& script, std::span<const Script::Entity> entities);

    // Runs the callback on each entity that has one, sorted by the callback's order; ties keep the order of the span.
    // `onResult` gets each result, with the entity's index in the span.
    void RunInOrder(Script::State& script, int callback, std::span<const Script::Entity> entities,
        const std::function<void(int index, float value)>& onResult = nullptr);

    std::vector<Archetype> archetypes;
    float earlyDuration = 0, preprocessDuration = 0, lateDuration = 0;  // of the steps of Prepare, in milliseconds

private:
    void Compile(Script::State& script, bool (*isWanted)(int callback));
};

}  // namespace Vantrel::Runtimes
