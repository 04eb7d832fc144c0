// Runs a step whose failure must not keep the next one from running: what it throws is logged.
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
