// Encloses the building of something that is torn down later. Watches made while a scope is open, on values that do not
// belong to it, hand it their unhook actions; closing it returns one exit action that undoes them all.
#pragma once
#include "base/Lifetime.h"

namespace Vantrel::Reactivity {

class Scope {
public:
    // The innermost open scope's id, 0 when none is open.
    static int ActiveId();
    static void Enter();
    // Only for a value that is not in scope; fails when no scope is open.
    static void Add(Action unhook);
    // Running the exit action again runs all unhook actions again.
    static Action Exit();
};

// Keeps a scope open for a block. If an error leaves the block without Exit, the scope is closed and what it collected is
// undone. Otherwise every later Exit would close the wrong scope.
class ScopeBlock {
public:
    ScopeBlock() { Scope::Enter(); }
    ScopeBlock(const ScopeBlock&) = delete;
    ~ScopeBlock() {
        if (isOpen_) Scope::Exit()();
    }
    Action Exit() {
        isOpen_ = false;
        return Scope::Exit();
    }

private:
    bool isOpen_ = true;
};

}  // namespace Vantrel::Reactivity
