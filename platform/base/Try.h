// Runs a step and logs what it throws, so that the next step runs all the same.
#pragma once
#include "base/Log.h"

namespace Vantrel {

template <class Step> void Try(Step&& step) {
    try {
        step();
    } catch (...) {
        LogException(std::current_exception());
    }
}

}  // namespace Vantrel
