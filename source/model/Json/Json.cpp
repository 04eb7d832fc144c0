#include "Json/Json.h"

#include "Json/Reader.h"
#include "Json/RecordTable.h"

namespace Vantrel::Json {

void Read(Input json, const Type& type, void* value, int itemType) { Reader(json, itemType).ReadDocument(type, value); }

void ReadWrapped(Input json, const Type& type, void* value) {
    RecordTable table;  // of a record whose only member is the value
    table.Add("value", Needed, 0, type);
    Reader(json, -1).ReadWrapped(table, value);
}

void Check(Input json) { Reader(json, -1).SkipDocument(); }

}  // namespace Vantrel::Json
