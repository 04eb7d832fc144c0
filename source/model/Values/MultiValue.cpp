#include "Values/MultiValue.h"

#include "Json/RecordTable.h"

namespace Vantrel {
RECORDS(MultiValue)
}
