#include "Level/LevelContext.h"

#include "I18n/Common.h"
#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "Running/ContextUtils.h"
#include "Settings/Configurations.h"
#include "Values/Formatting.h"

namespace Vantrel::Runtimes::Level {

using Core::EngineConfiguration;
using Script::Block;

std::vector<Entity> LevelContext::FindEntities(const Core::LevelData& levelData, std::span<const Archetype> archetypes) {
    std::unordered_map<String, int> archetypeNumbers;
    for (int i = 0; i < std::ssize(archetypes); ++i) archetypeNumbers.try_emplace(archetypes[i].name, i);
    std::vector<Entity> entities;
    for (int i = 0; i < levelData.entities.Size(); ++i) {
        auto known = archetypeNumbers.find(levelData.entities[i]->archetype);
        if (known != archetypeNumbers.end()) entities.push_back({i, known->second});
    }
    return entities;
}

std::vector<Script::Entity> LevelContext::ToScriptEntities(std::span<const Entity> entities) {
    std::vector<Script::Entity> all;
    for (const Entity& entity : entities) all.push_back({static_cast<int>(all.size()), entity.archetype});
    return all;
}

// Where the entities of an archetype keep the values that it imports from the level.
struct ImportPlaces {
    struct Name {
        std::vector<int> places;
        int filledFor = -1;  // the last entity that had a value of this name
    };
    std::vector<std::pair<int, float>> defaults;
    std::unordered_map<String, Name> names;

    // If several imports have the same place, the last one counts. Places outside of the data are left out: scripts cannot
    // read them.
    ImportPlaces(const LevelContext::Imports& imports, int size) {
        std::map<int, const Core::EngineDataImport*> importsByPlace;
        for (const auto& import : imports) {
            if (import->index >= 0 && import->index < size) importsByPlace[import->index] = &*import;
        }
        for (auto [place, import] : importsByPlace) {
            defaults.emplace_back(place, import->def);
            names[import->name].places.push_back(place);
        }
    }
};

// Fills the entities' data: for each import of the archetype the value from the replay or the level, or else its default.
static void FillEntityData(Script::State& script, const LevelContext::Source& source,
    const std::function<const LevelContext::Imports&(int archetype)>& getImports) {
    const Core::LevelData& levelData = *source.resources.levelData;
    std::unordered_map<String, int> entitiesByName;
    for (int i = 0; i < std::ssize(source.entities); ++i) {
        const String& name = levelData.entities[source.entities[i].index]->name;
        if (!name.IsNullOrEmpty()) entitiesByName.try_emplace(name, i);
    }
    auto readValue = [&](const Core::LevelData::EntityData& data) {
        if (data.ref.IsNullOrEmpty()) return data.value;
        auto target = entitiesByName.find(data.ref);
        return target == entitiesByName.end() ? 0 : static_cast<float>(target->second);
    };
    std::unordered_map<int, ImportPlaces> importPlaces;  // of each archetype
    for (int i = 0; i < std::ssize(source.entities); ++i) {
        auto [index, archetype] = source.entities[i];
        std::span<float> data = script.OfEntity(Block::EntityData, i);
        auto found = importPlaces.find(archetype);
        if (found == importPlaces.end()) {
            found = importPlaces.try_emplace(archetype, getImports(archetype), static_cast<int>(data.size())).first;
        }
        ImportPlaces& imports = found->second;
        if (imports.defaults.empty()) continue;
        for (auto [place, value] : imports.defaults) data[place] = value;
        auto fill = [&](const String& name, auto getValue) {  // the first of several values with one name counts
            auto imported = imports.names.find(name);
            if (imported == imports.names.end() || std::exchange(imported->second.filledFor, i) == i) return;
            float value = getValue();
            for (int place : imported->second.places) data[place] = value;
        };
        if (source.readReplay) {
            LevelContext::Values values;
            source.readReplay(index, values);
            for (auto& [name, value] : values) fill(name, [&] { return value; });
        }
        for (const auto& value : levelData.entities[index]->data) fill(value->name, [&] { return readValue(*value); });
    }
}

void LevelContext::FillBlocks(
    Script::State& script, const Source& source, const std::function<const Imports&(int archetype)>& getImports) {
    script[Block::Option] = source.options.values;
    FillEntityData(script, source, getImports);
    for (int i = 0; i < std::ssize(source.entities); ++i) {
        std::span<float> info = script.OfEntity(Block::EntityInfo, i);
        info[0] = static_cast<float>(i);
        info[1] = static_cast<float>(source.entities[i].archetype);
    }
    script.bpmChanges = ContextUtils::InitializeBPMChanges(*source.resources.levelData, source.options.speed);
    script.timeScaleChanges = ContextUtils::InitializeTimeScaleChanges(*source.resources.levelData, script.bpmChanges);
}

Stats::Config LevelContext::GetConfig(Script::State& script) {
    return {script[Block::Score], script[Block::Life], script[Block::EntityScore], script[Block::EntityLife],
        script[Block::ArchetypeScore], script[Block::ArchetypeLife]};
}

// ---- Options ----

namespace {

// An option of one of the three known kinds, with its values as numbers for scripts and as texts for players.
struct KnownOption {
    float byDefault, chosen;
    std::function<String(float value)> toText;
    float (*toChoice)(float value) = [](float value) { return value; };  // several values may stand for the same choice
};

template <class T> float GetChosen(const EngineConfiguration::Option& option, const Core::LevelItem& level, T byDefault) {
    return static_cast<float>(Configurations::Engine::Option(option.scope, level, option.name, byDefault).Value());
}

std::optional<KnownOption> Know(const Shared<EngineConfiguration::Option>& option, const Core::LevelItem& level) {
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
        auto toText = [select](float value) {
            int index = ToInt(value);
            return index >= 0 && index < select->values.Size() ? I18n::TextValue(select->values[index]) : String();
        };
        auto byDefault = static_cast<float>(select->SelectDef()), chosen = GetChosen(*option, level, select->SelectDef());
        if (toText(chosen).IsNull()) chosen = byDefault;  // stored when the option had more values
        return KnownOption{byDefault, chosen, toText,
            [](float value) { return static_cast<float>(ToInt(value)); }};
    }
    return std::nullopt;
}

}  // namespace

std::vector<LevelContext::LifeChange> LevelContext::OrderLifeChanges(
    std::vector<Commands::AddLifeScheduledCommand> scheduled) {
    std::ranges::stable_sort(scheduled, FloatOrder(), &Commands::AddLifeScheduledCommand::time);
    std::vector<LifeChange> changes;
    for (auto& next : scheduled) {
        if (changes.empty() || !SameValue(changes.back().time, next.time)) changes.push_back({next.time, 0});
        changes.back().value += next.value;
    }
    return changes;
}

LevelContext::Options LevelContext::GetOptions(
    const Core::LevelItem& level, const EngineConfiguration& configuration, const Choice& choose) {
    Options options;
    for (int i = 0; i < configuration.options.Size(); ++i) {
        const auto& option = configuration.options[i];
        auto known = Know(option, level);
        float value = known ? choose(i, *option, known->byDefault, known->chosen) : 0;
        options.values.push_back(value);
        if (option->name == "#SPEED") options.speed = value;
        if (!known || !option->standard || known->toChoice(value) == known->byDefault) continue;
        String text = known->toText(value);
        if (text.IsNull()) {
            options.hasUnknownChoice = true;
            continue;
        }
        options.changes.push_back(Join(I18n::TextValue(option->Title()), I18n::Texts.SeparatorSpace.Value(), text));
    }
    return options;
}

OrderedMap<String, float> LevelContext::ReadReplayOptions(
    const Core::ReplayConfiguration& replay, const EngineConfiguration& configuration) {
    std::vector<String> names;
    if (!replay.optionNames.IsNull()) names = replay.optionNames.Items();
    else if (!configuration.replayFallbackOptionNames.IsNull()) names = configuration.replayFallbackOptionNames.Items();
    else for (const auto& option : configuration.options) names.push_back(option->name);
    if (std::ssize(names) < replay.options.Size()) throw Error("Invalid replay: options=" + std::to_string(replay.options.Size()));
    OrderedMap<String, float> values;
    for (int i = 0; i < replay.options.Size(); ++i) values.Set(names[i], replay.options[i]);
    return values;
}

}  // namespace Vantrel::Runtimes::Level
