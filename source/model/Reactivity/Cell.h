// What reactive values are handles to: a current value, and the effects that run when it changes.
#pragma once
#include <utility>
#include <vector>

#include "base/Lifetime.h"

namespace Vantrel::Reactivity {

class CellBase;

// In the debug preset, collects which values are read (ReactivityUtils.h); null while nobody asks.
inline std::vector<const CellBase*>* notedReads = nullptr;

class CellBase : public Counted {
public:
    CellBase();
    ~CellBase() override;

    bool IsConstant() const { return isConstant_; }
    bool IsInScope() const;

    // Effects run in the order in which they were hooked. Returns a number for Unhook.
    int Hook(Action effect);
    void Unhook(int number);
    // Removes the first hook whose effect equals this one, if there is any.
    void Unhook(const Action& effect);

    static int Live() { return live_; }

protected:
    void RunEffects();
    bool isConstant_ = false;

private:
    struct Hooked {
        int number;
        Action effect;
    };
    void Remove(Hooked& hooked);
    void CloseGaps();

    static inline int live_ = 0;
    std::vector<Hooked> effects_;  // in ascending order of their numbers
    size_t gaps_ = 0;              // entries without an effect
    int scopeId_;
    int lastNumber_ = 0;
    int next_ = 0, end_ = 0;  // the run under way: the next effect's place, and where the run ends
    int run_ = 0;             // setting a value inside its own effect starts a new run, which ends the outer one
};

template <class T> class Cell : public CellBase {
public:
    explicit Cell(T value, bool isConstant = false) : value_(std::move(value)) { isConstant_ = isConstant; }

    const T& Value() const {
        if constexpr (Checks::AreOn) {
            if (notedReads) notedReads->push_back(this);
        }
        return value_;
    }
    void Set(T value);

private:
    T value_;
};

}  // namespace Vantrel::Reactivity

#include "base/SameValue.h"

template <class T> void Vantrel::Reactivity::Cell<T>::Set(T value) {
    if (SameValue(value_, value)) return;
    std::swap(value_, value);  // the old value is destroyed only after the run
    RunEffects();
}
