#include "Core/GameplayResult.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {
RECORDS(GameplayResult)
}
