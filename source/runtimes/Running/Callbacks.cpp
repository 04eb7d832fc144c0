#include "Running/Callbacks.h"

#include <algorithm>

#include "Debugging/Performance.h"
#include "Machine/Optimizer.h"

namespace Vantrel::Runtimes {

constexpr int Unknown = 0, Preprocess = 1;  // the same numbers in every kind of run

std::vector<String> Callbacks::ArchetypeNames() const {
    std::vector<String> names;
    for (const Archetype& archetype : archetypes) names.push_back(archetype.name);
    return names;
}

void Callbacks::Prepare(Script::State& script, std::span<const Script::Entity> entities) {
    PerformanceTimer timer;
    Script::Context& context = script.GetContext();
    context.Begin(Preprocess);
    Optimize(context);
    Compile(script, [](int callback) { return callback == Preprocess; });
    earlyDuration = timer.Elapsed();

    timer.Reset();
    RunInOrder(script, Preprocess, entities);
    preprocessDuration = timer.Elapsed();

    timer.Reset();
    context.Begin(Unknown);
    script.ForgetCode();
    Optimize(context);
    Compile(script, [](int callback) { return callback > Preprocess; });
    lateDuration = timer.Elapsed();
}

// Callbacks that are not wanted lose their code.
void Callbacks::Compile(Script::State& script, bool (*isWanted)(int callback)) {
    for (Archetype& archetype : archetypes) {
        for (int number = Preprocess; number < std::ssize(script.mode.Callbacks()); ++number) {
            Callback& callback = archetype.callbacks[number];
            callback.code = {};
            if (!isWanted(number)) continue;
            callback.code = script.Compile(callback.node, !script.mode.Callbacks()[number].hasResult);
            callback.isEmpty = !callback.code;
        }
    }
}

void Callbacks::RunInOrder(Script::State& script, int callback, std::span<const Script::Entity> entities,
    const std::function<void(int index, float value)>& onResult) {
    std::vector<int> indices;
    for (int index = 0; index < std::ssize(entities); ++index) {
        if (Get(entities[index].archetype, callback).code) indices.push_back(index);
    }
    std::ranges::stable_sort(
        indices, FloatOrder(), [&](int index) { return Get(entities[index].archetype, callback).order; });
    Script::Context& context = script.GetContext();
    context.Begin(callback);
    for (int index : indices) {
        context.Enter(entities[index]);
        float value = context.Run(Get(entities[index].archetype, callback).code);
        if (onResult) onResult(index, value);
    }
}

}  // namespace Vantrel::Runtimes
