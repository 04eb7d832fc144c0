// A level for tests, with an engine whose callbacks are texts.
//
//     SmallLevel level;
//     level.AddArchetype({.name = "Note", .imports = {"time"}, .updateSequential = "Set(4004, 0, 1)"});
//     level.AddEntity("Note", {{"time", 1.5f}});
//     auto play = level.Play();
#pragma once
#include "Audio/AudioUtils.h"
#include "Level/Play/LevelPlayRuntime.h"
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

    // A sprite of one colour; the first one is number 0 for scripts.
    void AddSprite(Color color) {
        using Transform = Core::SkinData::Sprite::SpriteTransform;
        using Factors = Transform::Expression;
        Transform identity{.x1 = Factors{.x1 = 1}, .y1 = Factors{.y1 = 1}, .x2 = Factors{.x2 = 1}, .y2 = Factors{.y2 = 1},
            .x3 = Factors{.x3 = 1}, .y3 = Factors{.y3 = 1}, .x4 = Factors{.x4 = 1}, .y4 = Factors{.y4 = 1}};
        String name = std::to_string(sprites.size());
        auto place = static_cast<float>(sprites.size());
        spriteImports.push_back(Core::EngineDataImportEntry{name, place});
        sprites.push_back(Core::SkinData::Sprite{name, place, 0, 1, 1, identity});
        colors.push_back(color);
    }
    // One pixel for each sprite.
    Handle<Draw::Texture> MakeTexture() const {
        int width = std::max(1, static_cast<int>(colors.size()));
        auto texture = New<Draw::Texture>(width, 1, Draw::PixelFormat::Rgba, Draw::Filter::Nearest);
        auto pixel = texture->Pixels().begin();
        for (Color color : colors) {
            for (float part : {color.r, color.g, color.b, color.a}) *pixel++ = static_cast<uint8_t>(part * 255);
        }
        return texture;
    }

    std::vector<Nullable<Core::EngineDataNode>> Nodes() const {
        std::vector<Nullable<Core::EngineDataNode>> nodes;
        for (const auto& node : script.nodes) {
            auto first = script.args.begin() + node.argp;
            nodes.push_back(Core::EngineDataNode{node.func, node.value, std::vector(first, first + node.argc)});
        }
        return nodes;
    }

    LevelPlaySetup Setup() const {
        Core::UI::Visibility seen{1, 1};
        Core::EngineConfiguration::ConfigurationUI ui{.menuVisibility = seen, .judgmentVisibility = seen,
            .comboVisibility = seen, .primaryMetricVisibility = seen, .secondaryMetricVisibility = seen,
            .progressVisibility = seen, .tutorialNavigationVisibility = seen, .tutorialInstructionVisibility = seen};
        Core::UI::Tween still{1, 1, 1, Core::UI::Ease::Linear};
        ui.judgmentAnimation = ui.comboAnimation = Core::UI::Animation{still, still};
        Runtimes::LaunchResources resources{
            .engineConfiguration = Core::EngineConfiguration{.options = options, .ui = ui},
            .levelData = Core::LevelData{bgmOffset, entities},
            .levelBgmPath = bgmPath,
            .levelBgmDuration = bgmDuration,
            .skinData = Core::SkinData{std::max(1.0f, static_cast<float>(sprites.size())), 1, false, sprites},
            .skinTexture = MakeTexture(),
            .background = Named<Core::BackgroundItem>("background"),
            .backgroundData = background,
            .backgroundConfiguration = Core::BackgroundConfiguration{.mask = mask},
            .backgroundImage = MakeWhite(),
            .effectData = Core::EffectData{clips},
            .sfxPlayer = std::make_unique<Audio::SfxPlayer>(1.0f),
            .nativeSfxPlayer = std::make_unique<Audio::NativeSfxPlayer>(1.0f),
            .particleData = Core::ParticleData{1, 1, false, {Core::ParticleData::Sprite{0, 0, 1, 1}}, effects},
            .particleTexture = MakeWhite(),
        };
        for (const auto& import : clipImports) {
            auto clip = Sound::LoadClip(import->name.ToStd(), Audio::AudioUtils::GetSampleRate());
            resources.sfxPlayer->Load(import->id, clip);
            resources.nativeSfxPlayer->Load(import->id, clip);
        }
        return {
            .level = Item(),
            .engine = Core::EnginePlayData{.skin = Core::EngineDataSkinImport{renderMode, spriteImports},
                .effect = Core::EngineDataEffectImport{clipImports}, .particle = Core::EngineDataParticleImport{effectImports},
                .buckets = std::vector<Shared<Core::EngineDataBucket>>(), .archetypes = archetypes, .nodes = Nodes()},
            .resources = std::move(resources),
        };
    }
    Core::LevelItem Item() const {
        return Core::LevelItem({.name = "level", .source = source, .engine = Named<Core::EngineItem>("engine")});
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

    static Handle<Draw::Texture> MakeWhite() {
        auto texture = New<Draw::Texture>(1, 1);
        std::ranges::fill(texture->Pixels(), 255);
        return texture;
    }

    ScriptText script;
    std::vector<Shared<Core::EnginePlayData::Archetype>> archetypes;
    std::vector<Nullable<Core::LevelData::Entity>> entities;
    std::vector<Shared<Core::EngineConfiguration::Option>> options;
    std::vector<Shared<Core::EffectData::Clip>> clips;
    std::vector<Shared<Core::EngineDataImportEntry>> clipImports;
    std::vector<Color> colors;
    std::vector<Shared<Core::SkinData::Sprite>> sprites;
    std::vector<Shared<Core::EngineDataImportEntry>> spriteImports;
    Core::EngineDataSkinRenderMode renderMode = Core::EngineDataSkinRenderMode::Default;
    Core::BackgroundData background{.aspectRatio = 1, .color = "#000"};
    String mask = "#000";  // hides the background
    std::vector<Shared<Core::ParticleData::Effect>> effects;
    std::vector<Shared<Core::EngineDataImportEntry>> effectImports;
    String source;  // the address of the level's server
    std::string bgmPath;
    float bgmOffset = 0, bgmDuration = 20;
};

}  // namespace Vantrel::Tests
