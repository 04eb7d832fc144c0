// How a play of a level ended.
#pragma once
#include "Json/Enumeration.h"
#include "Json/Record.h"

namespace Vantrel::Core {

ENUMERATION(Grade, Fail, AllPerfect, FullCombo, Pass);

// As soon as which grade is out of reach a play ends by itself.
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

    // The judgments that were made; the sum of what a stranger sent may go round.
    int32_t CompletedCount() const {
        return static_cast<int32_t>(uint32_t(perfect) + uint32_t(great) + uint32_t(good) + uint32_t(miss));
    }
    bool IsCompleted() const { return totalCount == CompletedCount(); }
};

}  // namespace Vantrel::Core
