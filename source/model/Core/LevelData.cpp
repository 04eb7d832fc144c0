#include "Core/LevelData.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {

RECORDS(LevelData, LevelData::Entity, LevelData::EntityData)

}  // namespace Vantrel::Core
