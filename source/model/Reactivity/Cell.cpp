#include "Reactivity/Cell.h"

#include <algorithm>

#include "Reactivity/Scope.h"

namespace Vantrel::Reactivity {

CellBase::CellBase() : scopeId_(Scope::ActiveId()) { ++live_; }
CellBase::~CellBase() { --live_; }

bool CellBase::IsInScope() const {
    int active = Scope::ActiveId();
    return isConstant_ || active == 0 || active == scopeId_;
}

int CellBase::Hook(Action effect) {
    if (isConstant_) return 0;
    effects_.push_back({++lastNumber_, std::move(effect)});
    return lastNumber_;
}

void CellBase::Unhook(int number) { Remove(std::ranges::find(effects_, number, &Hooked::number)); }

void CellBase::Unhook(const Action& effect) { Remove(std::ranges::find(effects_, effect, &Hooked::effect)); }

// Keeps the run under way at its place: what has run stays behind it, what was hooked meanwhile stays beyond its end.
void CellBase::Remove(std::vector<Hooked>::iterator place) {
    if (place == effects_.end()) return;
    int index = static_cast<int>(place - effects_.begin());
    Action dropped = std::move(place->effect);  // may hold the last handle on much; freed when the list is whole again
    effects_.erase(place);
    if (index < next_) --next_;
    if (index < end_) --end_;
}

void CellBase::RunEffects() {
    int run = ++run_;
    next_ = 0;
    end_ = static_cast<int>(effects_.size());
    while (run == run_ && next_ < end_) {
        effects_[next_++].effect();  // the effect itself holds what it runs, whatever becomes of the list
    }
}

}  // namespace Vantrel::Reactivity
