// Callbacks that are run together, in the order in which they were added, as often as asked.
#pragma once
#include <vector>

#include "base/Lifetime.h"

namespace Vantrel {

class Actions {
public:
    void Add(Action action) { actions_.push_back(std::move(action)); }
    // An error ends the run. What is added meanwhile also runs.
    void Invoke() const {
        for (size_t i = 0; i < actions_.size(); ++i) actions_[i]();
    }

private:
    std::vector<Action> actions_;
};

}  // namespace Vantrel
