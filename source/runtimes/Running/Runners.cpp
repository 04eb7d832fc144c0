#include "Running/Runners.h"

#include "Machine/Parallel.h"

namespace Vantrel::Runtimes {

void Runners::Add(int callback, uint32_t number, const Script::Entity& entity) {
    const Callback& found = callbacks_.Get(entity.archetype, callback);
    if (!found.code) return;
    uint64_t order = IsOrdered(callback) ? uint64_t{SortKey(found.order)} << 32 : 0;
    byCallback_[callback].push_back({order | number, entity});
}

void Runners::Sort() {
    for (auto& runners : byCallback_) {
        if (!std::ranges::is_sorted(runners, {}, &Runner::sortKey)) std::ranges::sort(runners, {}, &Runner::sortKey);
    }
}

void Runners::Clear() {
    for (auto& runners : byCallback_) runners.clear();
}

void Runners::Run(int callback) {
    std::vector<Runner>& runners = byCallback_[callback];
    if (runners.empty()) return;
    auto run = [&](Script::Context& script, int i) {
        const Script::Entity& entity = runners[i].entity;
        script.Enter(entity);
        script.Run(callbacks_.Get(entity.archetype, callback).code);
    };
    if (IsOrdered(callback)) {
        Script::Context& script = script_.GetContext();
        script.Begin(callback);
        for (int i = 0; i < std::ssize(runners); ++i) run(script, i);
    } else {
        Script::RunParallel(script_, callback, static_cast<int>(runners.size()), run);
    }
}

}  // namespace Vantrel::Runtimes
