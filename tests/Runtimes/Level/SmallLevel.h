// A level for tests, with an engine whose callbacks are texts.
//
//     SmallLevel level;
//     level.AddArchetype({.name = "Note", .imports = {"time"}, .updateSequential = "Set(4004, 0, 1)"});
//     level.AddEntity("Note", {{"time", 1.5f}});
//     auto play = level.Play();
#pragma once
#include "Audio/AudioUtils.h"
#include "Runtimes/Level/Play/LevelPlayRuntime.h"
#include "support/ScriptText.h"

namespace Vantrel::Tests {

using namespace Runtimes::Level::Play;
using Runtimes::Script::Block;

struct SmallLevel {
    struct Archetype {
        const char* name;
        bool hasInput = true;
        std::vector<const char*> imports;  // each gets the next place in the entity's data
        std::vector<String> exports;
        float order = 0;  // of every callback
        const char *preprocess = nullptr, *spawnOrder = nullptr, *shouldSpawn = nullptr, *initialize = nullptr,
                   *updateSequential = nullptr, *touch = nullptr, *updateParallel = nullptr, *terminate = nullptr;
    };
    void AddArchetype(const Archetype& archetype) {
        auto callback = [&](const char* text) -> Core::EngineCallback {
            if (!text) return nullptr;
            return Core::EngineDataCallback{script.Add(text), archetype.order};
        };
        std::vector<Shared<Core::EngineDataImport>> imports;
        for (const char* name : archetype.imports) {
            imports.push_back(Core::EngineDataImport{name, static_cast<int>(imports.size())});
        }
        archetypes.push_back(Core::EnginePlayData::Archetype{archetype.name, archetype.hasInput,
            callback(archetype.preprocess), callback(archetype.spawnOrder), callback(archetype.shouldSpawn),
            callback(archetype.initialize), callback(archetype.updateSequential), callback(archetype.touch),
            callback(archetype.updateParallel), callback(archetype.terminate), imports, archetype.exports});
    }
    void AddEntity(const char* archetype, const std::vector<std::pair<const char*, float>>& values = {}) {
        std::vector<Nullable<Core::LevelData::EntityData>> data;
        for (auto [name, value] : values) data.push_back(Core::LevelData::EntityData{.name = name, .value = value});
        entities.push_back(Core::LevelData::Entity{.archetype = archetype, .data = data});
    }

    // The first one is number 0 for scripts.
    void AddClip(const std::string& pcmPath) {
        clipImports.push_back(Core::EngineDataImportEntry{pcmPath, static_cast<float>(clips.size())});
        clips.push_back(Core::EffectData::Clip{pcmPath, pcmPath});
    }

    LevelPlaySetup Setup() const {
        std::vector<Nullable<Core::EngineDataNode>> nodes;
        for (const auto& node : script.nodes) {
            auto first = script.args.begin() + node.argp;
            nodes.push_back(Core::EngineDataNode{node.func, node.value, std::vector(first, first + node.argc)});
        }
        Core::UI::Visibility seen{1, 1};
        Core::EngineConfiguration::ConfigurationUI ui{.menuVisibility = seen, .judgmentVisibility = seen,
            .comboVisibility = seen, .primaryMetricVisibility = seen, .secondaryMetricVisibility = seen};
        Runtimes::LaunchResources resources{
            .engineConfiguration = Core::EngineConfiguration{.options = options, .ui = ui},
            .levelData = Core::LevelData{bgmOffset, entities},
            .levelBgmPath = bgmPath,
            .levelBgmDuration = bgmDuration,
            .skinData = skin,
            .skinTexture = New<Draw::Texture>(1, 1),
            .background = Named<Core::BackgroundItem>("background"),
            .backgroundData = Core::BackgroundData{.aspectRatio = 1, .color = "#000"},
            .backgroundConfiguration = Core::BackgroundConfiguration{.mask = "#0000"},
            .backgroundImage = New<Draw::Texture>(1, 1),
            .effectData = Core::EffectData{clips},
            .sfxPlayer = std::make_unique<Audio::SfxPlayer>(1.0f),
            .nativeSfxPlayer = std::make_unique<Audio::NativeSfxPlayer>(Audio::AudioUtils::GetSampleRate(), 1.0f),
            .particleData = Core::ParticleData{.sprites = std::vector<Shared<Core::ParticleData::Sprite>>(),
                .effects = std::vector<Shared<Core::ParticleData::Effect>>()},
            .particleTexture = New<Draw::Texture>(1, 1),
        };
        for (const auto& import : clipImports) {
            resources.sfxPlayer->Load(import->id, import->name.ToStd());
            resources.nativeSfxPlayer->Load(import->id, import->name.ToStd());
        }
        Core::EngineDataImportEntries none = std::vector<Shared<Core::EngineDataImportEntry>>();
        Core::LevelItem item = Named<Core::LevelItem>("level");
        item.engine = Named<Core::EngineItem>("engine");
        return {
            .level = item,
            .engine = Core::EnginePlayData{.skin = Core::EngineDataSkinImport{.sprites = none},
                .effect = Core::EngineDataEffectImport{clipImports}, .particle = Core::EngineDataParticleImport{none},
                .buckets = std::vector<Shared<Core::EngineDataBucket>>(), .archetypes = archetypes, .nodes = nodes},
            .resources = std::move(resources),
        };
    }
    // Ready to start.
    Handle<LevelPlayRuntime> Play() const { return Play(Setup()); }
    static Handle<LevelPlayRuntime> Play(LevelPlaySetup setup) {
        auto play = New<LevelPlayRuntime>(std::move(setup));
        play->Prepare();
        return play;
    }

    template <class Item> static Item Named(const char* name) {
        Item item;
        item.name = name;
        return item;
    }

    ScriptText script;
    std::vector<Shared<Core::EnginePlayData::Archetype>> archetypes;
    std::vector<Nullable<Core::LevelData::Entity>> entities;
    std::vector<Shared<Core::EngineConfiguration::Option>> options;
    std::vector<Shared<Core::EffectData::Clip>> clips;
    std::vector<Shared<Core::EngineDataImportEntry>> clipImports;
    Core::SkinData skin{.width = 1, .height = 1, .sprites = std::vector<Shared<Core::SkinData::Sprite>>()};
    std::string bgmPath;
    float bgmOffset = 0, bgmDuration = 20;
};

}  // namespace Vantrel::Tests
