#include "Core/EffectData.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {
RECORDS(EffectData, EffectData::Clip)
}
