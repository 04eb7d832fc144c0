#include "Core/Content/ContentInfo.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core::Content {
RECORDS(ContentTheme, ContentInfo)
}
