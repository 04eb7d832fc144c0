// For each callback, the active entities that have it, in running order. The runtime decides which entities are active.
#pragma once
#include "Running/Callbacks.h"

namespace Vantrel::Runtimes {

class Runners {
public:
    Runners(Script::State& script, const Callbacks& callbacks)
        : script_(script), callbacks_(callbacks), byCallback_(script.mode.Callbacks().size()) {}

    struct Runner {
        uint64_t sortKey;  // unique within a callback
        Script::Entity entity;
    };
    std::vector<Runner>& operator[](int callback) { return byCallback_[callback]; }

    // Does nothing if the entity lacks this callback. With equal order, the entity with the smaller number runs first.
    void Add(int callback, uint32_t number, const Script::Entity& entity);
    void Sort();  // call it after adding
    void Clear();

    // Runs the entities one after another if the callback may write the shared memory, otherwise in parallel on all cores.
    void Run(int callback);

private:
    bool IsOrdered(int callback) const {
        return script_.mode.Callbacks()[callback].permissions & Script::Writes(Script::Block::Memory);
    }

    Script::State& script_;
    const Callbacks& callbacks_;
    std::vector<std::vector<Runner>> byCallback_;
};

}  // namespace Vantrel::Runtimes
