#include "Core/EngineConfiguration.h"

#include <unordered_set>

#include "Json/RecordTable.h"
#include "base/Format.h"
#include "base/Numbers.h"

namespace Vantrel::Core {

RECORDS(EngineConfiguration, EngineConfiguration::OptionCategory, EngineConfiguration::ConfigurationUI)
KINDS(EngineConfiguration::Option, "type",
    ("slider", EngineConfiguration::SliderOption),
    ("toggle", EngineConfiguration::ToggleOption),
    ("select", EngineConfiguration::SelectOption))

int32_t EngineConfiguration::SelectOption::SelectDef() const { return ToInt(def); }

// If there are categories, every option must belong to one. An option without a category belongs to the one without a name.
String EngineConfiguration::GetValidationResult() const {
    if (optionCategories.IsNull()) return {};
    std::unordered_set<String> names;
    for (auto& category : optionCategories) names.insert(category->name);
    for (int i = 0; i < options.Size(); ++i) {
        if (!names.contains(options[i]->category)) return Format(".Options[{0}].Category not found", i);
    }
    return {};
}

}  // namespace Vantrel::Core
