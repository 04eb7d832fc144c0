#include "Level/Watch/LevelWatchContext.h"

#include "Settings/Settings.h"
#include "base/Limits.h"

namespace Vantrel::Runtimes::Level::Watch {

using Core::EngineConfiguration;
using Script::Block;

static std::vector<Archetype> CreateArchetypes(const Core::EngineWatchData& engine) {
    std::vector<Archetype> archetypes;
    for (const auto& a : engine.archetypes) {
        archetypes.push_back({a->name, a->hasInput, {Callback(), a->preprocess, a->spawnTime, a->despawnTime, a->initialize,
            a->updateSequential, a->updateParallel, a->terminate}});
    }
    return archetypes;
}

// ---- Reading the replay ----

// The columns hold differences. In a damaged replay, their sum can be any number.
std::vector<RecordedInput> ReadInputs(const Core::ReplayData& replay) {
    const auto& columns = *replay.inputs;
    std::vector<RecordedInput> inputs;
    int64_t entity = 0;
    float time = 0;
    for (int i = 0; i < columns.entityIndex.Size(); ++i) {
        entity += columns.entityIndex[i];
        time += columns.time[i];
        if (!std::in_range<int>(entity)) throw Error("Invalid replay: entityIndex=" + std::to_string(entity));
        inputs.push_back({static_cast<int>(entity), time, columns.judgment[i], columns.accuracy[i]});
    }
    return inputs;
}

static LevelContext::Options ChooseOptions(
    const Core::LevelItem& level, const EngineConfiguration& configuration, const Recording& recording) {
    OrderedMap<String, float> recordedOptions;
    if (recording.configuration) recordedOptions = LevelContext::ReadReplayOptions(*recording.configuration, configuration);
    bool usesOwnOptions = Settings::Gameplay::OverwriteReplayOptions.Value();
    auto choose = [&](int, const auto& option, float byDefault, float chosen) {
        if (!recording.configuration || (usesOwnOptions && !option.standard)) return chosen;
        auto value = recordedOptions.Find(option.name);
        return value ? *value : byDefault;
    };
    auto options = LevelContext::GetOptions(level, configuration, choose);
    if (options.hasUnknownChoice) throw Error("Invalid replay: the engine offers no such option");
    return options;
}

// The values that the play's scripts have exported for an entity, and how it was judged.
static LevelContext::ReplayReader ReadValues(const Shared<Core::ReplayData>& replay) {
    if (!replay) return nullptr;
    auto judgedInputs = std::make_shared<std::unordered_map<int, RecordedInput>>();
    for (const RecordedInput& input : ReadInputs(*replay)) judgedInputs->insert_or_assign(input.entity, input);
    return [=, judgment = String("#JUDGMENT"), accuracy = String("#ACCURACY")](int entity, LevelContext::Values& values) {
        if (entity >= replay->entities.Size()) throw Error("Invalid replay: entities=" + std::to_string(replay->entities.Size()));
        if (const auto& recorded = replay->entities[entity]) {
            for (const auto& data : recorded->data) {
                if (data) values.try_emplace(data->name, data->value);
            }
        }
        auto input = judgedInputs->find(entity);
        bool isJudged = input != judgedInputs->end();
        values.try_emplace(judgment, isJudged ? input->second.judgment : 0);
        values.try_emplace(accuracy, isJudged ? input->second.accuracy : 0);
    };
}

// Keys and values are stored as differences. If several streams have the same id, the last one counts.
static IdMap<Script::Stream> ReadStreams(const Shared<Core::ReplayData>& replay) {
    IdMap<Script::Stream> streams;
    if (!replay || replay->streams.IsNull()) return streams;
    for (const auto& recorded : replay->streams) {
        Script::Stream stream;
        float key = 0, value = 0;
        for (int i = 0; i < recorded->keys.Size(); ++i) {
            stream.push_back({key += recorded->keys[i], value += recorded->values[i]});
        }
        streams[recorded->id] = std::move(stream);
    }
    return streams;
}

// ---- The context ----

LevelWatchContext::LevelWatchContext(const Core::LevelItem& level, const Core::EngineWatchData& engine,
    const LaunchResources& resources, const Recording& recording, const Rect& playArea, const RunOffsets& offsets)
    : options(ChooseOptions(level, *resources.engineConfiguration, recording)), callbacks(CreateArchetypes(engine)),
      entities(LevelContext::FindEntities(*resources.levelData, callbacks.archetypes)),
      script(Script::Mode::Watch, LevelContext::GetSizes(engine, resources, entities),
          ContextUtils::InitializeProgram(engine.nodes)),
      runners(script, callbacks), updateSpawn(engine.updateSpawn) {
    LevelContext::Fill(script, {level, resources, playArea, options, entities, ReadValues(recording.data)}, engine);
    float inputOffset = recording.data ? recording.data->inputOffset : 0;
    script[Block::Environment] = ContextUtils::InitializeRuntimeEnvironment(
        playArea, {offsets.sound, inputOffset, recording.data ? 1.0f : 0.0f});
    for (int i = 0; i < std::ssize(entities); ++i) script.OfEntity(Block::EntityInput, i)[1] = -1;  // no bucket
    script.streams = ReadStreams(recording.data);
}

void LevelWatchContext::TakeSpawned() {
    auto& commands = script.commands.Of<Commands::SpawnCommand>();
    Limits::LiveEntities.Check(std::ssize(commands));
    for (auto& [archetype, memory] : commands) {
        memory.pop_back();  // the flag that asks for the despawn: here, the lifetime decides
        spawned.push_back({archetype, std::move(memory)});
    }
    commands.clear();
}

Script::Entity LevelWatchContext::ToScriptEntity(int entity) {
    if (entity >= 0) return {entity, entities[entity].archetype};
    SpawnedEntity& spawnedEntity = spawned[-entity - 2];
    return {entity, spawnedEntity.archetype, spawnedEntity.memory.data()};
}

void LevelWatchContext::SetActive(int entity, bool isActive) {
    if (entity >= 0) script.OfEntity(Block::EntityInfo, entity)[2] = isActive ? 1.0f : 0.0f;
}

}  // namespace Vantrel::Runtimes::Level::Watch
