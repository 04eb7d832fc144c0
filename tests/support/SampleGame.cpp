#include "support/SampleGame.h"

#include <nlohmann/json.hpp>

#include "Audio/AudioUtils.h"
#include "Clients/ServerClient.h"
#include "Engine/Tutorial/TutorialDisplay.h"
#include "Level/Preview/PreviewDisplay.h"
#include "Resources/Repository.h"
#include "Running/Launch.h"
#include "Settings/Settings.h"
#include "draw/Picture.h"
#include "files/Files.h"

namespace Vantrel {

namespace {

// Screens load the pictures of the played level from here, and all of its files if it is to be saved.
struct SampleSource : Clients::ServerClient {
    SampleSource() : ServerClient(nullptr, "Sample") {}
    Shared<Core::VL> GetVL() const override { return nullptr; }
    Task<Handle<Draw::Texture>> GetTexture2D(Shared<Core::Vrl> picture, Ref<float>, CancellationToken) override {
        co_return Draw::MakeTexture(Draw::DecodePicture(SampleGame().Read(picture)));
    }
    Task<Shared<Core::Vrl>> GetVrl(Shared<Core::Vrl> file, Ref<float>, CancellationToken) override {
        if (AppData::Repository::Has(file->hash)) co_return Core::Vrl{.hash = file->hash};
        co_return Core::Vrl{.hash = co_await AppData::Repository::Save(SampleGame().Read(file))};
    }
};

}  // namespace

std::filesystem::path SampleGame::File() {
    return std::filesystem::read_symlink("/proc/self/exe").parent_path() / "samples.kvx";
}

SampleGame::SampleGame() : package_(File()) {
    for (auto& level : nlohmann::json::parse(package_.Read("vantrel/levels/list"))["items"]) {
        levels_.push_back(Validator::Validate(Json::Deserialize<Core::LevelItem>(level.dump())));
    }
}

std::string SampleGame::Read(const Shared<Core::Vrl>& resource) const { return package_.Read(resource->url.ToStd().substr(1)); }

Runtimes::Level::Play::LevelPlaySetup SampleGame::MakeSetup(const Shared<Core::LevelItem>& level) const {
    using namespace Core;
    const EngineItem& engine = *level->engine;
    auto& choice = *level->useBackground;
    auto background = choice.useDefault ? engine.background : choice.item.As<BackgroundItem>();
    auto skin = Read<SkinData>(engine.skin->data);
    auto particle = Read<ParticleData>(engine.particle->data);
    auto texture = [&](const Shared<Vrl>& picture, bool isSmooth = true) {
        return Draw::MakeTexture(Draw::DecodePicture(Read(picture)), isSmooth ? Draw::Filter::Linear : Draw::Filter::Nearest);
    };
    float volume = Settings::Audio::SfxVolume.Value();
    return {
        .level = level,
        .engine = Read<EnginePlayData>(engine.playData),
        .resources =
            {
                .engineConfiguration = Read<EngineConfiguration>(engine.configuration),
                .levelData = Read<LevelData>(level->data),
                .levelBgmDuration = static_cast<float>(Read(level->bgm).size()) / (256'000 / 8),  // at 256 kilobits a second
                .skinData = skin,
                .skinTexture = texture(engine.skin->texture, skin->interpolation),
                .background = background,
                .backgroundData = Read<BackgroundData>(background->data),
                .backgroundConfiguration = Read<BackgroundConfiguration>(background->configuration),
                .backgroundImage = texture(background->image),
                .effectData = Read<EffectData>(engine.effect->data),
                .sfxPlayer = std::make_unique<Audio::SfxPlayer>(volume),
                .nativeSfxPlayer = std::make_unique<Audio::NativeSfxPlayer>(volume),
                .particleData = particle,
                .particleTexture = texture(engine.particle->texture, particle->interpolation),
            },
        .client = New<SampleSource>(),
    };
}

Runtimes::Level::Watch::LevelWatchSetup SampleGame::MakeWatch(
    const Shared<Core::LevelItem>& level, const Runtimes::Level::Watch::Recording& recording) const {
    auto play = MakeSetup(level);
    return {level, Read<Core::EngineWatchData>(level->engine->watchData), std::move(play.resources), play.client, recording};
}

Task<> SampleGame::LoadSounds(
    const SampleGame* game, Runtimes::Level::Play::LevelPlaySetup* setup, const TempContainer* folder) {
    auto& resources = setup->resources;
    Ref<float> progress{0.0f};
    std::string clips = folder->GetPath("clips.zip"), music = folder->GetPath("music");
    Files::Write(clips, game->Read(setup->level->engine->effect->audio));
    Files::Write(music, game->Read(setup->level->bgm));
    co_await Runtimes::LoadEffectClips(setup->engine->effect->clips, resources.effectData,
        std::make_shared<Files::ZipReader>(clips), folder, resources.sfxPlayer.get(), resources.nativeSfxPlayer.get(), progress, {});
    auto bgm = co_await Runtimes::PrepareLevelBgm(music, folder, progress, {});
    resources.levelBgmPath = bgm.path;
    resources.levelBgmDuration = bgm.duration;
}

Handle<Runtimes::Engine::Tutorial::EngineTutorialRuntime> SampleGame::MakeTutorial(const Shared<Core::LevelItem>& level) const {
    using namespace Runtimes::Engine::Tutorial;
    auto engine = level->engine;
    auto tutorial = New<EngineTutorialRuntime>(EngineTutorialSetup{
        engine, Read<Core::EngineTutorialData>(engine->tutorialData), MakeSetup(level).resources});
    tutorial->screens = New<TutorialDisplay>(*tutorial);
    tutorial->Prepare();
    return tutorial;
}

Handle<Runtimes::Level::Preview::LevelPreviewRuntime> SampleGame::MakePreview(const Shared<Core::LevelItem>& level) const {
    using namespace Runtimes::Level::Preview;
    auto preview = New<LevelPreviewRuntime>(LevelPreviewSetup{
        level, Read<Core::EnginePreviewData>(level->engine->previewData), MakeSetup(level).resources});
    preview->screens = New<PreviewDisplay>(*preview);
    preview->Prepare();
    return preview;
}

}  // namespace Vantrel
