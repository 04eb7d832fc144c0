#include "Reactivity/ReactivityUtils.h"

#include "Reactivity/Covering.h"

namespace Vantrel::Reactivity {

static std::vector<const CellBase*>& CoveringCells() {
    [[clang::no_destroy]] static std::vector<const CellBase*> cells;
    return cells;
}

Ref<int> Covering(Ref<int> value) {
    CoveringCells().push_back(value.GetCell().Get());
    return value;
}

int Watching::Enter(const Dep<>& dep, const Action& effect) {
    auto cell = dep.GetCell();
    Lifetime* owner = Lifetime::Current();
    if (cell->IsConstant() || owner->HasEnded()) return 0;
    int number = cell->Hook(effect);
    if (!dep.IsInScope()) Scope::Add([cell, number] { cell->Unhook(number); });
    return owner->Enter([cell, number] { cell->Unhook(number); });
}

Watching::ReadsCheck::ReadsCheck(const Deps& deps, std::source_location where)
    : deps_(deps), where_(where), outer_(std::exchange(notedReads, &reads_)) {}

Watching::ReadsCheck::~ReadsCheck() {
    notedReads = outer_;
    auto watches = [&](const CellBase* cell) {
        return std::ranges::any_of(deps_, [&](auto& dep) { return dep.GetCell().Get() == cell; });
    };
    bool followsAll = std::ranges::any_of(CoveringCells(), watches) ||
        std::ranges::all_of(reads_, [&](auto* read) { return read->IsConstant() || watches(read); });
    if (followsAll) return;
    Checks::Report(Format("{0}:{1}: a computed value reads a value that it does not watch", where_.file_name(),
        static_cast<int>(where_.line())));
}

void Watch(const Dep<>& dep, Action effect) { Watching::Enter(dep, effect); }

void Watch(const Deps& deps, Action effect) {
    for (auto& dep : deps) Watch(dep, effect);
}

}  // namespace Vantrel::Reactivity
