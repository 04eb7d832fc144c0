// The languages of the interface and their texts, as the translation host sends them: each an array.
#pragma once
#include "Json/Record.h"

namespace Vantrel::Core {

struct AvailableLocalization {
    RECORD(AvailableLocalization,
        (String, name, Needed),   // "en"
        (String, title, Needed))  // "English (English)"
};

struct LocalizationEntry {
    RECORD(LocalizationEntry,
        (String, key, Needed),  // the path of a text: "Routes.JumpToPage.Jump"
        (String, value, Needed))
};

}  // namespace Vantrel::Core
