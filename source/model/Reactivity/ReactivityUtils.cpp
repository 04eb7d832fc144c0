#include "Reactivity/ReactivityUtils.h"

namespace Vantrel::Reactivity {

int Watching::Enter(const Dep<>& dep, const Action& effect) {
    auto cell = dep.GetCell();
    Lifetime* owner = Lifetime::Current();
    if (cell->IsConstant() || owner->HasEnded()) return 0;
    int number = cell->Hook(effect);
    if (!dep.IsInScope()) Scope::Add([cell, number] { cell->Unhook(number); });
    return owner->Enter([cell, number] { cell->Unhook(number); });
}

void Watch(const Dep<>& dep, Action effect) { Watching::Enter(dep, effect); }

void Watch(const Deps& deps, Action effect) {
    for (auto& dep : deps) Watch(dep, effect);
}

}  // namespace Vantrel::Reactivity
