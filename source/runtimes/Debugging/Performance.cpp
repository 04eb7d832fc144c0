#include "Debugging/Performance.h"

#include "Json/RecordTable.h"

namespace Vantrel::Runtimes {
RECORDS(PerformanceData)
}
