#include "Core/Localization.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {
RECORDS(AvailableLocalization, LocalizationEntry)
}
