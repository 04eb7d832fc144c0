// How a play of a level ended.
#pragma once
#include "Json/Enumeration.h"
#include "Json/Record.h"

namespace Vantrel::Core {

ENUMERATION(Grade, Fail, AllPerfect, FullCombo, Pass);

// A play ends by itself as soon as this grade is out of reach.
ENUMERATION_WITH_TEXTS(AutoExit, "Common.AutoExit.Options", Off, Pass, FullCombo, AllPerfect);

struct GameplayResult {
    RECORD(GameplayResult,
        (Grade, grade, Needed),
        (int32_t, arcadeScore, Needed),
        (int32_t, accuracyScore, Needed),
        (int32_t, combo, Needed),
        (int32_t, perfect, Needed),
        (int32_t, great, Needed),
        (int32_t, good, Needed),
        (int32_t, miss, Needed),
        (int32_t, totalCount, Needed))  // of the whole level

    // The judgments that were made. A stranger's result may be too large for the sum, which then wraps around.
    int32_t CompletedCount() const {
        return static_cast<int32_t>(uint32_t(perfect) + uint32_t(great) + uint32_t(good) + uint32_t(miss));
    }
    bool IsCompleted() const { return totalCount == CompletedCount(); }
};

}  // namespace Vantrel::Core
