// Runs scripts given as texts.
#pragma once
#include <gmock/gmock.h>

#include "Machine/Compiler.h"
#include "Machine/Optimizer.h"
#include "support/ScriptText.h"

namespace Vantrel::Tests {

using namespace Runtimes;
using namespace Runtimes::Script;

// Compares the bits of two values. All NaNs are equal.
MATCHER_P(SameBits, expected, "") {
    float other = expected;
    return (std::isnan(arg) && std::isnan(other)) || std::bit_cast<uint32_t>(arg) == std::bit_cast<uint32_t>(other);
}

inline constexpr int Preprocess = 1, PlayInitialize = 4, PlayUpdateSequential = 5, PlayUpdateParallel = 7;

struct ScriptRun {
    explicit ScriptRun(const ScriptText& text, Mode mode = Mode::Play, int callback = PlayInitialize, Sizes sizes = {})
        : state(mode, sizes, text.Build()), context(state.GetContext()) {
        context.Begin(callback);
    }
    explicit ScriptRun(std::string_view text, Mode mode = Mode::Play, int callback = PlayInitialize, Sizes sizes = {})
        : ScriptRun(ScriptText(text), mode, callback, sizes) {}

    // Returns the value of the script as written. RunOptimized optimises it first.
    float Run(int node = 0) {
        state.ForgetCode();
        return context.Run(state.Compile(node, false));
    }
    float RunOptimized(int node = 0) {
        Optimize(context);
        return Run(node);
    }

    State state;
    Context& context;
};

}  // namespace Vantrel::Tests
