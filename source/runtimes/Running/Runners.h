// The living entities of a level that have a callback, for each of the callbacks that run in every frame, in the order in which
// it runs. Plays and replays differ in who lives when.
#pragma once
#include "Running/Callbacks.h"

namespace Vantrel::Runtimes {

class Runners {
public:
    Runners(Script::State& script, const Callbacks& callbacks)
        : script_(script), callbacks_(callbacks), all_(script.mode.Callbacks().size()) {}

    struct Runner {
        uint64_t place;  // in that order; no two have the same
        Script::Entity entity;
    };
    std::vector<Runner>& operator[](int callback) { return all_[callback]; }

    // Does nothing for an entity without this callback. Of equal order, the one with the smaller number runs first.
    void Add(int callback, uint32_t number, const Script::Entity& entity);
    void Sort();  // after some were added
    void Clear();

    // One after another when the callback writes what all share, else on all cores.
    void Run(int callback);

private:
    bool IsOrdered(int callback) const {
        return script_.mode.Callbacks()[callback].permissions & Script::Writes(Script::Block::Memory);
    }

    Script::State& script_;
    const Callbacks& callbacks_;
    std::vector<std::vector<Runner>> all_;
};

}  // namespace Vantrel::Runtimes
