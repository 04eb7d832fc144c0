#include "Json/Validator.h"

#include "Json/RecordTable.h"

namespace Vantrel::Validator {
namespace {

using Json::Kind, Json::RecordTable, Json::Type;

String Check(const Type& type, const void* value);

String CheckElements(const Type& type, const void* array) {
    const void* items = type.get(array);
    bool canFail = type.element->kind == Kind::Text || type.element->element || type.element->table;
    for (size_t i = 0; canFail && i < type.size(items); ++i) {
        if (String fault = Check(*type.element, type.item(items, i)); !fault.IsNull()) {
            return Join("[", std::to_string(i), "]", fault);
        }
    }
    return {};
}

String CheckRecord(const RecordTable& table, const void* record) {
    for (auto& member : table.members) {
        const void* value = member.In(record);
        String fault;
        if (member.type->IsNull(value)) {
            if (member.need.hasValue) fault = " is null";
        } else if (member.need.isChecked) {
            fault = member.type->kind == Kind::Array ? CheckElements(*member.type, value) : Check(*member.type, value);
        }
        if (!fault.IsNull()) return Join(".", member.name, fault);
    }
    return table.check ? table.check(record) : String();
}

String Check(const Type& type, const void* value) {
    if (type.IsNull(value)) return " is null";
    if (type.kind == Kind::Handle) return Check(*type.element, type.get(value));
    if (type.kind == Kind::Record) return CheckRecord(type.table().ActualOf(value), value);
    return {};
}

}  // namespace

String GetValidationResult(const Type& type, const void* value) { return Check(type, value); }

}  // namespace Vantrel::Validator
