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

void CellBase::Unhook(int number) {
    auto place = std::ranges::lower_bound(effects_, number, {}, &Hooked::number);
    if (place != effects_.end() && place->number == number) Remove(*place);
}

void CellBase::Unhook(const Action& effect) {
    auto place = std::ranges::find(effects_, effect, &Hooked::effect);
    if (place != effects_.end()) Remove(*place);
}

// Leaves a gap: closing a screen removes thousands of effects, and each removal would move all that follow. The gaps are
// closed when they make up half of the list. A run under way keeps its place.
void CellBase::Remove(Hooked& hooked) {
    if (!hooked.effect) return;
    Action dropped = std::exchange(hooked.effect, nullptr);  // freed last: it may own objects whose end removes more effects
    if (++gaps_ * 2 > effects_.size()) CloseGaps();
}

void CellBase::CloseGaps() {
    auto isGap = [](const Hooked& hooked) { return !hooked.effect; };
    auto begin = effects_.begin();
    auto gapsBefore = [&](int place) { return static_cast<int>(std::count_if(begin, begin + place, isGap)); };
    next_ -= gapsBefore(next_);
    end_ -= gapsBefore(end_);
    std::erase_if(effects_, isGap);
    gaps_ = 0;
}

void CellBase::RunEffects() {
    int run = ++run_;
    next_ = 0;
    end_ = static_cast<int>(effects_.size());
    while (run == run_ && next_ < end_) {
        effects_[next_++].effect();  // a call keeps the effect alive, whatever happens to the list
    }
}

}  // namespace Vantrel::Reactivity
