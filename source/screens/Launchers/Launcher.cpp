#include "Launchers/Launcher.h"

#include "Browsing/ItemViews.h"
#include "Clients/MakeClient.h"
#include "Internationalization/TextKeys.h"
#include "Resources/Repository.h"
#include "Running/Launch.h"
#include "Settings/Settings.h"
#include "Web/WebUtils.h"
#include "base/Frame.h"

namespace Vantrel::Routes {

Launcher::Launcher(LaunchTarget launched, Texts texts, Shared<Core::EngineItem> itsEngine, Shared<Core::LevelItem> itsLevel)
    : target(std::move(launched)), engine(std::move(itsEngine)), level(std::move(itsLevel)), texts_(texts),
      files_(std::make_shared<TempContainer>()) {}

UI::Widgets Launcher::GetContent() { return ShowAtWork(target.item, target.source, token); }

Dep<String> Launcher::Title() const { return I18n::Text(level ? level->title : target.item->Title()); }

// ---- Its files ----

Task<> Launcher::Check(Source source, Shared<Core::IItem> item) {
    return source->CheckCompatibility(item, {.loading = loading, .progress = progress, .router = router});
}

void Launcher::MakePlayers(bool withNative) {
    float volume = Settings::Audio::SfxVolume.Value();
    resources.sfxPlayer = std::make_unique<Audio::SfxPlayer>(volume);
    if (!withNative) return;
    resources.nativeSfxPlayer = std::make_unique<Audio::NativeSfxPlayer>(Audio::AudioUtils::GetSampleRate(), volume);
}

Task<> Launcher::LoadAll(Core::EngineDataImportEntries clips) {
    co_await LoadEngine();
    co_await LoadSkin();
    co_await LoadBackground();
    co_await LoadEffect(clips);
    co_await LoadParticle();
    co_await LoadLevel();
}

Task<> Launcher::LoadEngine() {
    resources.engineConfiguration = co_await Get(Resources::EngineConfiguration, engine);
    resources.engineRom = co_await Get(Resources::EngineRom, engine);
}

static Draw::Filter GetFilter(bool isSmooth) { return isSmooth ? Draw::Filter::Linear : Draw::Filter::Nearest; }

Task<> Launcher::LoadSkin() { return LoadChosen(ItemType::Skin, With(&Launcher::UseSkin)); }
Task<> Launcher::UseSkin(Source source, Shared<Core::SkinItem> skin) {
    auto data = co_await source->Get(Resources::SkinData, skin, Asking());
    auto texture = co_await source->Get(Resources::SkinTexture, skin, Asking());
    texture->SetFilter(GetFilter(data->interpolation));
    resources.skinData = data;
    resources.skinTexture = texture;
}

Task<> Launcher::LoadBackground() { return LoadChosen(ItemType::Background, With(&Launcher::UseBackground)); }
Task<> Launcher::UseBackground(Source source, Shared<Core::BackgroundItem> background) {
    auto data = co_await source->Get(Resources::BackgroundData, background, Asking());
    auto configuration = co_await source->Get(Resources::BackgroundConfiguration, background, Asking());
    resources.backgroundImage = co_await source->Get(Resources::BackgroundImage, background, Asking());
    resources.background = background;
    resources.backgroundData = data;
    resources.backgroundConfiguration = configuration;
}

Task<> Launcher::LoadParticle() { return LoadChosen(ItemType::Particle, With(&Launcher::UseParticle)); }
Task<> Launcher::UseParticle(Source source, Shared<Core::ParticleItem> particle) {
    auto data = co_await source->Get(Resources::ParticleData, particle, Asking());
    auto texture = co_await source->Get(Resources::ParticleTexture, particle, Asking());
    texture->SetFilter(GetFilter(data->interpolation));
    resources.particleData = data;
    resources.particleTexture = texture;
}

Task<> Launcher::LoadEffect(Core::EngineDataImportEntries clips) {
    auto use = [this, clips](Source source, Shared<Core::IItem> effect) {
        return UseEffect(source, effect.As<Core::EffectItem>(), clips);
    };
    return LoadChosen(ItemType::Effect, use, texts_.effect->Error);
}
Task<> Launcher::UseEffect(Source source, Shared<Core::EffectItem> effect, Core::EngineDataImportEntries clips) {
    resources.effectData = co_await source->Get(Resources::EffectData, effect, Asking());
    auto archive = co_await source->Get(Resources::EffectAudio, effect, Asking());
    co_await ConvertClips(clips, resources.effectData, archive);
}
Task<> Launcher::ConvertClips(
    Core::EngineDataImportEntries clips, Shared<Core::EffectData> data, std::shared_ptr<const Files::ZipReader> archive) {
    loading.Set(texts_.effect->Loading.Value());
    co_await Runtimes::LoadEffectClips(clips, data, archive, files_.get(), resources.sfxPlayer.get(),
        resources.nativeSfxPlayer.get(), progress, token);
}

Task<> Launcher::LoadLevel() {
    resources.levelData = co_await Get(Resources::LevelData, level);
    auto music = co_await target.source->GetVrl(Resources::LevelBgm, level, Asking());
    auto failed = [error = texts_.bgm->Error, title = Title()] { return error(title); };
    co_await Web::WebUtils::Once<bool>([=, this] { return LoadMusic(Core::Vrl::GetHash(music)); }, failed, Asking());
}
Task<bool> Launcher::LoadMusic(String hash) {
    loading.Set(texts_.bgm->Loading.Value());
    progress.Set(0);
    co_await Frame::Next(token);
    std::string file = AppData::Repository::GetPath(hash).ToStd();
    auto bgm = co_await Runtimes::PrepareLevelBgm(file, files_.get(), progress, token);
    resources.levelBgmPath = bgm.path;
    resources.levelBgmDuration = bgm.duration;
    co_return true;
}

// ---- The user's choices ----

Task<> Launcher::LoadChosen(ItemType kind, Use use, std::optional<I18n::FormatText<1>> error) {
    auto choice = level ? Configurations::GetLevelSavedItem(*level, kind, *target.source)
                        : Configurations::GetEngineSavedItem(*engine, kind, *target.source);
    while (true) {
        std::exception_ptr failure;
        try {
            co_return co_await UseChoice(choice.value.Value(), use);
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
        auto title = I18n::Text(choice.value.Value().item->Title());
        if (error && co_await router->ShowErrorRetry([=] { return (*error)(title); })) continue;
        if (choice.value.Value() == choice.defaultValue) std::rethrow_exception(failure);
        CheckActive();  // behind another screen nobody has been asked, and the choice stays
        choice.value.Set(choice.defaultValue);
    }
}

Task<> Launcher::UseChoice(Core::SavedItem choice, Use use) {
    Source source = choice.vl ? Clients::MakeClient(*choice.vl) : target.source;  // packages have no name
    co_await Check(source, choice.item);
    co_await use(source, choice.item);
}

// ---- The run ----

namespace {

// A run that has the screen. The launcher may be gone by then, so this holds the run, until it is left or the program ends.
struct Session : Counted {
    Handle<Runtimes::Runtime> run;
    std::shared_ptr<TempContainer> files;
    int entry = Lifetime::App().Enter([self = Handle(this)] { self->run->Dispose(); });

    Session(Handle<Runtimes::Runtime> started, std::shared_ptr<TempContainer> itsFiles)
        : run(std::move(started)), files(std::move(itsFiles)) {}

    void End() {
        try {
            run->Dispose();
        } catch (...) {  // the app's screens come back all the same
            LogException(std::current_exception());
        }
        files = nullptr;
        Lifetime::App().Forget(entry);
    }
};

}  // namespace

Task<bool> Launcher::Boot() {
    auto failed = [error = texts_.boot.Error, title = Title()] { return error(title); };
    co_await BlockExit([this] { return StartRun(); }, [=, this] { return router->ShowErrorCancel(failed); });
    co_return true;
}

Task<> Launcher::StartRun() {
    loading.Set(texts_.boot.Loading.Value());
    progress.Set(0);
    co_await Frame::Next(token);
    auto session = New<Session>(MakeRun(), std::move(files_));
    bool isBehind = false;
    std::exception_ptr failure;
    try {
        session->run->Prepare();
        progress.Set(1);
        co_await router->CurrentTransition();
        co_await Frame::Next(token);
        CheckActive();
        router->Deactivate();
        isBehind = true;
        co_return co_await Start([=, router = router, id = id](const Action& next) {
            session->End();
            router->Remove(id);
            next();
        });
    } catch (...) {
        failure = std::current_exception();
    }
    session->End();
    if (isBehind) co_await router->Activate()->CurrentTransition();
    std::rethrow_exception(failure);
}

}  // namespace Vantrel::Routes
