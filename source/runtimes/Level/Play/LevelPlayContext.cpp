#include "Level/Play/LevelPlayContext.h"

#include "Running/ContextUtils.h"
#include "Running/Launch.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"

namespace Vantrel::Runtimes::Level::Play {

using Script::Block;

static std::vector<Archetype> CreateArchetypes(const Core::EnginePlayData& engine) {
    std::vector<Archetype> archetypes;
    for (const auto& a : engine.archetypes) {
        archetypes.push_back({a->name, a->hasInput, {Callback(), a->preprocess, a->spawnOrder, a->shouldSpawn,
            a->initialize, a->updateSequential, a->touch, a->updateParallel, a->terminate}});
    }
    return archetypes;
}

static LevelContext::Options ChooseOptions(const Core::LevelItem& level, const Core::EngineConfiguration& configuration,
    const std::optional<Multiplayer>& multiplayer) {
    return LevelContext::GetOptions(level.name, configuration, [&](int i, const auto& option, float byDefault, float chosen) {
        if (!option.standard || !multiplayer || !multiplayer->levelOptions) return chosen;
        auto value = multiplayer->levelOptions->find(i);
        return value == multiplayer->levelOptions->end() ? byDefault : value->second;
    });
}

static LevelContext::Visibilities GetVisibilities(
    const Core::LevelItem& level, const Core::EngineConfiguration::ConfigurationUI& ui) {
    namespace Chosen = Configurations::Engine::UI;
    const String& engine = level.engine->name;
    return {
        Chosen::MenuVisibility(ui.scope, engine, *ui.menuVisibility).Value(),
        Chosen::JudgmentVisibility(ui.scope, engine, *ui.judgmentVisibility).Value(),
        Chosen::ComboVisibility(ui.scope, engine, *ui.comboVisibility).Value(),
        Chosen::PrimaryMetricVisibility(ui.scope, engine, *ui.primaryMetricVisibility).Value(),
        Chosen::SecondaryMetricVisibility(ui.scope, engine, *ui.secondaryMetricVisibility).Value(),
    };
}

// All players of a room have to come to the same number.
static uint32_t ToRandomState(float seed) {
    double scaled = std::clamp(double{seed} * 4294967296.0, 0.0, 4294967295.0);
    uint32_t state = (scaled == scaled ? static_cast<uint32_t>(scaled) : 0) + 1;
    state ^= state << 13;
    state ^= state >> 17;
    state ^= state << 5;
    return state;
}

static Script::Sizes GetSizes(const Core::EnginePlayData& engine, const LaunchResources& resources, size_t entityCount) {
    return {
        .entities = static_cast<int>(entityCount), .archetypes = engine.archetypes.Size(), .buckets = engine.buckets.Size(),
        .options = resources.engineConfiguration->options.Size(), .rom = static_cast<int>(resources.engineRom.size()),
        .entityMemory = engine.entityMemoryLength, .entityData = engine.entityDataLength,
        .entitySharedMemory = engine.entitySharedMemoryLength,
    };
}

LevelPlayContext::LevelPlayContext(const Core::LevelItem& level, const Core::EnginePlayData& engine,
    const LaunchResources& resources, const std::optional<Multiplayer>& multiplayer, const Rect& playArea,
    const RunOffsets& offsets)
    : options(ChooseOptions(level, *resources.engineConfiguration, multiplayer)), callbacks(CreateArchetypes(engine)),
      entities(LevelContext::FindEntities(*resources.levelData, callbacks.archetypes)),
      script(Script::Mode::Play, GetSizes(engine, resources, entities.size()), ContextUtils::InitializeProgram(engine.nodes)) {
    bool isDebug = Settings::Developer::DebugMode.Value();
    auto screen = ContextUtils::GetScreenParams(playArea);
    script.isDebug = isDebug;
    script[Block::Environment] = {isDebug ? 1.0f : 0.0f, screen.aspect, offsets.sound, offsets.input,
        multiplayer ? 1.0f : 0.0f, screen.left, screen.right, screen.bottom, screen.top};
    Vector2 pictureSize{static_cast<float>(resources.backgroundImage->Width()),
        static_cast<float>(resources.backgroundImage->Height())};
    script[Block::Background] =
        ContextUtils::InitializeRuntimeBackground(playArea, *resources.backgroundData, pictureSize);
    LevelContext::FillInterfaceConfiguration(
        script[Block::InterfaceConfiguration], GetVisibilities(level, *resources.engineConfiguration->ui));

    script[Block::Option] = options.values;
    script[Block::Rom] = resources.engineRom;
    LevelContext::FillEntityData(script[Block::EntityData], engine.entityDataLength, *resources.levelData, entities,
        [&](int archetype) -> const auto& { return engine.archetypes[archetype]->imports; });
    LevelContext::FillEntityInfo(script[Block::EntityInfo], entities);
    std::vector<float>& input = script[Block::EntityInput];
    for (size_t i = 2; i < input.size(); i += 5) input[i] = -1;  // no bucket
    for (const Entity& entity : entities) inputCount += callbacks.archetypes[entity.archetype].hasInput;

    script.bpmChanges = ContextUtils::InitializeBPMChanges(*resources.levelData, options.speed);
    script.timeScaleChanges = ContextUtils::InitializeTimeScaleChanges(*resources.levelData, script.bpmChanges);
    script.skinSprites = ContextUtils::InitializeSkinSprites(
        *resources.skinData, FindImports(engine.skin->sprites, resources.skinData->sprites));
    script.effectClips = ContextUtils::InitializeIds(FindImports(engine.effect->clips, resources.effectData->clips));
    script.particleEffects =
        ContextUtils::InitializeIds(FindImports(engine.particle->effects, resources.particleData->effects));
    if (multiplayer) script.GetContext().random = ToRandomState(multiplayer->seed);
}

// ---- Coming back ----

// What scripts can write once the level runs.
constexpr Block Changing[] = {Block::SkinTransform, Block::ParticleTransform, Block::Background, Block::Memory,
    Block::EntityMemory, Block::EntitySharedMemory, Block::EntityInfo, Block::EntityDespawn, Block::EntityInput};

LevelPlayContext::Snapshot LevelPlayContext::Save() {
    Snapshot snapshot{{}, script.commands.Of<Commands::SpawnCommand>(), state};
    for (Block block : Changing) snapshot.blocks.push_back(script[block]);
    return snapshot;
}

void LevelPlayContext::Restore(const Snapshot& snapshot) {
    for (size_t i = 0; i < std::size(Changing); ++i) script[Changing[i]] = snapshot.blocks[i];
    script.commands.Of<Commands::SpawnCommand>() = snapshot.spawns;
    script.commands.needDespawn = true;  // some may have been asked to go just before
    state = snapshot.state;
    for (auto& runners : runners_) runners.clear();
    for (ActiveEntity& entity : state.activeEntities) AddRunners(entity);
    Runners(Initialize).clear();
    SortRunners();
}

// ---- Active entities ----

void LevelPlayContext::Activate(ActiveEntity entity) {
    state.activeEntities.push_back(std::move(entity));
    AddRunners(state.activeEntities.back());
}

void LevelPlayContext::AddRunners(ActiveEntity& entity) {
    for (CallbackType number : {Initialize, UpdateSequential, Touch, UpdateParallel}) {
        const Callback& callback = callbacks.Get(entity.archetype, number);
        if (!callback.code) continue;
        bool isOrdered = number == UpdateSequential || number == Touch;
        uint64_t place = (isOrdered ? uint64_t{SortKey(callback.order)} << 32 : 0) | static_cast<uint32_t>(entity.id);
        Runners(number).push_back({place, entity.ToScript()});
    }
}

void LevelPlayContext::SortRunners() {
    for (auto& runners : runners_) {
        if (!std::ranges::is_sorted(runners, {}, &Runner::place)) std::ranges::sort(runners, {}, &Runner::place);
    }
}

}  // namespace Vantrel::Runtimes::Level::Play
