#include "Reactivity/Dep.h"

namespace Vantrel::Reactivity {

Action Dep<>::Hook(Action effect) const {
    static const Action nothing([] {});
    if (cell_->IsConstant() || Lifetime::Current()->HasEnded()) return nothing;
    auto cell = cell_;
    cell->Hook(effect);
    Handle<Lifetime> owner = Lifetime::Current();
    int entry = owner->Enter([cell, effect] { cell->Unhook(effect); });  // the first hook of an equal effect, if any is left
    return [cell, effect, owner, entry] {
        owner->Forget(entry);
        cell->Unhook(effect);
    };
}

}  // namespace Vantrel::Reactivity
