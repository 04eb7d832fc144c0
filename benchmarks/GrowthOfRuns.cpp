// What engines, levels and replays from strangers cost, before the first frame and in each: the time may grow only linearly.
#include "Benchmark.h"
#include "Level/Watch/LevelWatchContext.h"
#include "Systems/ParticleModel.h"
#include "loop/FrameLoop.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/StartedApp.h"

namespace Vantrel::Benchmarks {
namespace {

using namespace Tests;
using Core::ParticleData;

// An effect with this many particles, all of size 0.
Shared<ParticleData::Effect> MakeEffect(int particles) {
    ParticleData::Effect::Group::Particle::Property nothing{};
    ParticleData::Effect::Group::Particle particle{0, "#FFF", 0, 1, nothing, nothing, nothing, nothing, nothing, nothing};
    ParticleData::Effect::Group group{1, std::vector(particles, Shared(particle))};
    return ParticleData::Effect{"rain", ParticleData::Effect::EffectTransform{}, {group}};
}

// The imports are in reverse order, as a stranger might have them.
const Benchmark imports("growth/imports", [](Race& race) {
    race.Grow(1000, [](int size) {
        std::vector<Shared<Core::EngineDataImportEntry>> wanted;
        std::vector<Shared<Core::EffectData::Clip>> clips;
        for (int i = 0; i < size; ++i) {
            wanted.push_back(Core::EngineDataImportEntry{ToText(size - i), static_cast<float>(i)});
            clips.push_back(Core::EffectData::Clip{ToText(i), "clip"});
        }
        return [=, imports = Core::EngineDataImportEntries(wanted), items = Array(clips)] { Keep(Runtimes::FindImports(imports, items)); };
    });
});

const Benchmark replayValues("growth/replay-values", [](Race& race) {
    StartedApp app;
    race.Grow(500, [](int size) {
        SmallLevel level;
        level.AddEntity("Note");
        auto setup = std::make_shared<LevelPlaySetup>(level.Setup());
        std::vector<Shared<Core::EngineDataImport>> wanted;
        std::vector<Nullable<Core::ReplayData::Entity::EntityData>> values;
        for (int i = 0; i < size; ++i) {
            wanted.push_back(Core::EngineDataImport{ToText(i), i});
            values.push_back(Core::ReplayData::Entity::EntityData{ToText(size - i), 1});
        }
        Core::EngineWatchData engine{.skin = setup->engine->skin, .effect = setup->engine->effect, .particle = setup->engine->particle,
            .buckets = setup->engine->buckets, .archetypes = {Core::EngineWatchData::Archetype{.name = "Note", .imports = wanted}},
            .nodes = setup->engine->nodes, .updateSpawn = -1, .entityDataLength = size};
        std::vector<int> noIndexes;
        std::vector<float> noValues;
        Runtimes::Level::Watch::Recording recording{
            Core::ReplayData{.inputs = Core::ReplayData::ReplayInputs{noIndexes, noValues, noValues, noValues},
                .entities = {Core::ReplayData::Entity{values}}}, {}};
        return [=] {
            Runtimes::Level::Watch::LevelWatchContext context(
                *setup->level, engine, setup->resources, recording, {0, 0, 1422, 800}, {*setup->level, nullptr});
            Keep(context.script[Block::EntityData]);
        };
    });
});

// One entity has all the values, and as many other entities have none.
const Benchmark entityValues("growth/entity-values", [](Race& race) {
    StartedApp app;
    race.Grow(200, [](int size) {
        SmallLevel level;
        level.AddArchetype({.name = "Note", .imports = {"time"}});
        std::vector<Nullable<Core::LevelData::EntityData>> values;
        for (int i = 0; i < size; ++i) values.push_back(Core::LevelData::EntityData{.name = ToText(i), .value = 1});
        level.entities.push_back(Core::LevelData::Entity{.archetype = "Note", .data = values});
        for (int i = 0; i < size; ++i) level.AddEntity("Note");
        auto setup = std::make_shared<LevelPlaySetup>(level.Setup());
        return [=] {
            LevelPlayContext context(
                *setup->level, *setup->engine, setup->resources, {}, {0, 0, 1422, 800}, {*setup->level, nullptr});
            Keep(context.script[Block::EntityData]);
        };
    });
});

// Imports with long names that differ only at the end, and as many entities without values for them.
const Benchmark importNames("growth/import-names", [](Race& race) {
    StartedApp app;
    race.Grow(50, [](int size) {
        SmallLevel level;
        std::vector<std::string> names;
        for (int i = 0; i < size; ++i) names.push_back(std::string(1000, 'x') + std::to_string(i));
        SmallLevel::Archetype note{.name = "Note"};
        for (auto& name : names) note.imports.push_back(name.c_str());
        level.AddArchetype(note);
        for (int i = 0; i < size; ++i) level.AddEntity("Note");
        auto setup = std::make_shared<LevelPlaySetup>(level.Setup());
        Core::EnginePlayData engine = *setup->engine;
        engine.entityDataLength = size;
        return [=] {
            LevelPlayContext context(
                *setup->level, engine, setup->resources, {}, {0, 0, 1422, 800}, {*setup->level, nullptr});
            Keep(context.script[Block::EntityData]);
        };
    });
});

const Benchmark effects("growth/effect-under-many-numbers", [](Race& race) {
    race.Grow(500, [](int size) {
        Runtimes::IdMap<Shared<ParticleData::Effect>> imports;
        auto effect = MakeEffect(size);
        for (int i = 0; i < size; ++i) imports[static_cast<float>(i)] = effect;
        ParticleData data{1, 1, false, {ParticleData::Sprite{0, 0, 1, 1}}, {effect}};
        return [=] { Keep(Runtimes::ParticleModel(data, imports).Count(0)); };
    });
});

// Each is started, moved and ended in one frame.
const Benchmark particles("growth/particles", [](Race& race) {
    StartedApp app;
    SmallLevel level;
    level.effects = {MakeEffect(1)};
    level.effectImports = {Core::EngineDataImportEntry{"rain", 0}};
    auto play = level.Play();
    play->Start(app.device.Time());
    race.Grow(2000, [&](int size) {
        return [&, size] {
            using namespace Runtimes::Commands;
            auto& commands = play->Context().script.commands;
            for (int i = 0; i < size; ++i) {
                float number = 1 + static_cast<float>(i) / static_cast<float>(size);
                commands.Add(SpawnParticleEffectCommand{number, 0, {}, 1, true});
                commands.Add(MoveParticleEffectCommand{number, {}});
                commands.Add(DestroyParticleEffectCommand{number});
            }
            app.device.RunFrame();
        };
    });
    play->Dispose();
});

// Each entity lives for one frame.
const Benchmark spawned("growth/spawned-entities", [](Race& race) {
    StartedApp app;
    SmallLevel level;
    level.bgmDuration = 1e6f;  // so that the play goes on
    level.AddArchetype({.name = "Spark", .updateSequential = "Set(4004, 0, 1)"});
    auto play = level.Play();
    play->Start(app.device.Time());
    race.Grow(2000, [&](int size) {
        return [&, size] {
            auto& script = play->Context().script;
            std::vector<float> memory(script.sizes.entityMemory + 1);
            for (int i = 0; i < size; ++i) script.commands.Add(Runtimes::Commands::SpawnCommand{0, memory});
            app.device.RunFrame();
        };
    });
    play->Dispose();
});

}  // namespace
}  // namespace Vantrel::Benchmarks
