#include "Level/LevelContext.h"

#include <unordered_map>

#include "I18n/Common.h"
#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "Running/ContextUtils.h"
#include "Settings/Configurations.h"
#include "Values/Formatting.h"

namespace Vantrel::Runtimes::Level {

using Core::EngineConfiguration;

std::vector<Entity> LevelContext::FindEntities(const Core::LevelData& levelData, std::span<const Archetype> archetypes) {
    std::unordered_map<String, int> numbers;
    for (int i = 0; i < std::ssize(archetypes); ++i) numbers.try_emplace(archetypes[i].name, i);
    std::vector<Entity> entities;
    for (int i = 0; i < levelData.entities.Size(); ++i) {
        auto known = numbers.find(levelData.entities[i]->archetype);
        if (known != numbers.end()) entities.push_back({i, known->second});
    }
    return entities;
}

std::vector<Script::Entity> LevelContext::ToScript(std::span<const Entity> entities) {
    std::vector<Script::Entity> all;
    for (const Entity& entity : entities) all.push_back({static_cast<int>(all.size()), entity.archetype});
    return all;
}

void LevelContext::FillEntityData(std::vector<float>& data, int length, const Core::LevelData& levelData,
    std::span<const Entity> entities, const std::function<const Imports&(int archetype)>& getImports,
    const Replacement& replace) {
    std::unordered_map<String, int> named;
    for (int i = 0; i < std::ssize(entities); ++i) {
        const String& name = levelData.entities[entities[i].index]->name;
        if (!name.IsNullOrEmpty()) named.try_emplace(name, i);
    }
    auto find = [&](const Core::LevelData::Entity& entity, const Core::EngineDataImport& import) {
        const auto* found = ContextUtils::FindEntityData(entity, import.name);
        if (!found) return import.def;
        if (found->ref.IsNullOrEmpty()) return found->value;
        auto other = named.find(found->ref);
        return other == named.end() ? 0 : static_cast<float>(other->second);
    };
    for (int i = 0; i < std::ssize(entities); ++i) {
        const auto& entity = *levelData.entities[entities[i].index];
        for (const auto& import : getImports(entities[i].archetype)) {
            if (import->index < 0 || import->index >= length) continue;
            std::optional<float> replaced = replace ? replace(entities[i].index, import->name) : std::nullopt;
            data[static_cast<size_t>(i) * length + import->index] = replaced ? *replaced : find(entity, *import);
        }
    }
}

void LevelContext::FillEntityInfo(std::vector<float>& info, std::span<const Entity> entities) {
    size_t length = entities.empty() ? 0 : info.size() / entities.size();
    for (size_t i = 0; i < entities.size(); ++i) {
        info[i * length] = static_cast<float>(i);
        info[i * length + 1] = static_cast<float>(entities[i].archetype);
    }
}

// ---- Options ----

namespace {

// One of the three kinds, with its values as scripts know them and as players read them.
struct KnownOption {
    float byDefault, chosen;
    std::function<String(float value)> toText;
    float (*toChoice)(float value) = [](float value) { return value; };  // several values may stand for the same choice
};

template <class T> float GetChosen(const EngineConfiguration::Option& option, const String& level, T byDefault) {
    return static_cast<float>(Configurations::Engine::Option(option.scope, level, option.name, byDefault).Value());
}

std::optional<KnownOption> Know(const Shared<EngineConfiguration::Option>& option, const String& level) {
    if (auto slider = option.As<EngineConfiguration::SliderOption>()) {
        return KnownOption{slider->SliderDef(), GetChosen(*option, level, slider->SliderDef()), [slider](float value) {
            String number = Formatting::GetFormatter(slider->step, slider->unit)(value);
            return slider->unit.IsBlank() ? number : Format(I18n::TextValue(slider->unit), number);
        }};
    }
    if (auto toggle = option.As<EngineConfiguration::ToggleOption>()) {
        return KnownOption{toggle->ToggleDef() ? 1.0f : 0.0f, GetChosen(*option, level, toggle->ToggleDef()),
            [](float value) { return value != 0 ? I18n::Common.On.Value() : I18n::Common.Off.Value(); },
            [](float value) { return value != 0 ? 1.0f : 0.0f; }};
    }
    if (auto select = option.As<EngineConfiguration::SelectOption>()) {
        return KnownOption{static_cast<float>(select->SelectDef()), GetChosen(*option, level, select->SelectDef()),
            [select](float value) {
                int index = ToInt(value);
                return index >= 0 && index < select->values.Size() ? I18n::TextValue(select->values[index]) : String();
            },
            [](float value) { return static_cast<float>(ToInt(value)); }};
    }
    return std::nullopt;
}

}  // namespace

LevelContext::Options LevelContext::GetOptions(
    const String& levelName, const EngineConfiguration& configuration, const Choice& choose) {
    Options options;
    for (int i = 0; i < configuration.options.Size(); ++i) {
        const auto& option = configuration.options[i];
        auto known = Know(option, levelName);
        float value = known ? choose(i, *option, known->byDefault, known->chosen) : 0;
        options.values.push_back(value);
        if (option->name == "#SPEED") options.speed = value;
        if (!known || !option->standard || known->toChoice(value) == known->byDefault) continue;
        String text = known->toText(value);
        if (text.IsNull()) continue;
        const String& title = option->title.IsNull() ? option->name : option->title;
        options.changes.push_back(Join(I18n::TextValue(title), I18n::Texts.SeparatorSpace.Value(), text));
    }
    return options;
}

void LevelContext::FillInterfaceConfiguration(std::vector<float>& values, const Visibilities& visibilities) {
    for (size_t i = 0; i < visibilities.size(); ++i) {
        values[2 * i] = visibilities[i].scale;
        values[2 * i + 1] = visibilities[i].alpha;
    }
}

}  // namespace Vantrel::Runtimes::Level
