#include "Core/ReplayData.h"

#include "Json/RecordTable.h"

namespace Vantrel::Core {

RECORDS(ReplayData, ReplayData::ReplayPlayArea, ReplayData::ReplayInputs, ReplayData::Entity, ReplayData::Entity::EntityData,
    ReplayData::ReplayTouches, ReplayData::ReplayStream, ReplayConfiguration)

// Replays come from strangers, and code that reads them relies on columns of equal length.
static String CheckLengths(std::initializer_list<int> lengths, const char* fault) {
    return std::ranges::count(lengths, *lengths.begin()) == std::ssize(lengths) ? String() : fault;
}

String ReplayData::ReplayInputs::GetValidationResult() const {
    return CheckLengths({entityIndex.Size(), time.Size(), judgment.Size(), accuracy.Size()}, " columns mismatch");
}

String ReplayData::ReplayTouches::GetValidationResult() const {
    int64_t samples = 0;
    for (int32_t length : l) {
        if (length < 0) return ".L is negative";
        samples += length;
    }
    return samples == t.Size() ? CheckLengths({t.Size(), x.Size(), y.Size()}, " columns mismatch") : " columns mismatch";
}

String ReplayData::ReplayStream::GetValidationResult() const {
    return CheckLengths({keys.Size(), values.Size()}, ".Keys and .Values mismatch");
}

String ReplayConfiguration::GetValidationResult() const {
    if (optionNames.IsNull()) return {};
    return CheckLengths({options.Size(), optionNames.Size()}, ".Options and .OptionNames mismatch");
}

}  // namespace Vantrel::Core
