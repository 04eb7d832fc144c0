// Watches small levels in the whole program. Their engine's callbacks are texts.
#pragma once
#include "Level/Watch/LevelWatchRuntime.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/StartedApp.h"

namespace Vantrel::Tests {

using Runtimes::Level::Watch::LevelWatchRuntime;

struct WatchTest : testing::Test {
    explicit WatchTest(int width = 1422, int height = 800) : app(width, height) {}
    ~WatchTest() override {
        if (watch) watch->Dispose();
    }

    struct Archetype {
        const char* name;
        bool hasInput = true;
        std::vector<const char*> imports;
        const char *preprocess = nullptr, *spawnTime = nullptr, *despawnTime = nullptr, *initialize = nullptr,
                   *updateSequential = nullptr, *terminate = nullptr;
    };
    void AddArchetype(const Archetype& archetype) {
        auto callback = [&](const char* text) -> Core::EngineCallback {
            if (!text) return nullptr;
            return Core::EngineDataCallback{level.script.Add(text), 0};
        };
        std::vector<Shared<Core::EngineDataImport>> imports;
        for (const char* name : archetype.imports) {
            imports.push_back(Core::EngineDataImport{name, static_cast<int>(imports.size())});
        }
        archetypes.push_back(Core::EngineWatchData::Archetype{archetype.name, archetype.hasInput, callback(archetype.preprocess),
            callback(archetype.spawnTime), callback(archetype.despawnTime), callback(archetype.initialize),
            callback(archetype.updateSequential), nullptr, callback(archetype.terminate), imports});
    }
    void Prepare(const Runtimes::Level::Watch::Recording& recording = {}) {
        auto play = level.Setup();
        Core::EngineWatchData engine{.skin = play.engine->skin, .effect = play.engine->effect, .particle = play.engine->particle,
            .buckets = play.engine->buckets, .archetypes = archetypes, .nodes = play.engine->nodes, .updateSpawn = updateSpawn,
            .entityDataLength = entityDataLength};
        watch = New<LevelWatchRuntime>(
            Runtimes::Level::Watch::LevelWatchSetup{play.level, engine, std::move(play.resources), nullptr, recording});
        watch->Prepare();
    }
    // Begins at the level's time -2.
    void Start() {
        watch->Start([this] { ++exits; });
        app.device.RunFrame();
    }
    float Value(Block block, int index) { return watch->Context().script[block][index]; }

    // The data of a play whose entities were judged at these times, one after the other.
    static Core::ReplayData Record(const std::vector<float>& times, float duration) {
        using Data = Core::ReplayData;
        auto count = static_cast<int>(times.size());
        std::vector<float> steps(times);
        std::adjacent_difference(times.begin(), times.end(), steps.begin());
        std::vector<int> entities(times.size(), 1), none;
        if (count) entities[0] = 0;
        Data::Entity nothing{std::vector<Nullable<Data::Entity::EntityData>>()};
        return {.duration = duration, .playArea = Data::ReplayPlayArea{1422, 800},
            .result = Core::GameplayResult{.perfect = count, .totalCount = count},
            .inputs = Data::ReplayInputs{entities, steps, std::vector(times.size(), 1.0f), std::vector(times.size(), 0.0f)},
            .entities = std::vector<Nullable<Data::Entity>>(times.size(), nothing), .touches = Data::ReplayTouches{none, none, none, none}};
    }

    StartedApp app;
    SmallLevel level;
    std::vector<Shared<Core::EngineWatchData::Archetype>> archetypes;
    int updateSpawn = -1, entityDataLength = 32, exits = 0;
    Handle<LevelWatchRuntime> watch;
};

}  // namespace Vantrel::Tests
