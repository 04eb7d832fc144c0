#include "Launchers/Launcher.h"

#include "Browsing/ItemViews.h"
#include "Clients/MakeClient.h"
#include "Commands/Allowance.h"
#include "Internationalization/TextKeys.h"
#include "Resources/Cache.h"
#include "Resources/Repository.h"
#include "Running/Launch.h"
#include "Settings/Settings.h"
#include "UI/Popup/PopupExtensions.h"
#include "Web/NetworkErrors.h"
#include "Web/WebUtils.h"
#include "base/Frame.h"
#include "base/Try.h"
#include "files/DiskError.h"
#include "web/Uri.h"

namespace Vantrel::Routes {

Launcher::Launcher(
    LaunchTarget launched, Texts texts, Shared<Core::EngineItem> runEngine, Shared<Core::LevelItem> runLevel)
    : target(std::move(launched)), engine(std::move(runEngine)), level(std::move(runLevel)), texts_(texts) {}

UI::Widgets Launcher::GetContent() { return MakeLoadingHead(target.item, target.source, token); }

Task<> Launcher::Preload() {
    Runtimes::Allowance::BeginRun();
    endOfRound_ = target.round.Register([this] { router->Remove(id); });
    co_return;
}

Dep<String> Launcher::Title() const { return I18n::Text(level ? level->title : target.item->Title()); }

void Launcher::MakePlayers(bool withNative) {
    float volume = Settings::Audio::SfxVolume.Value();
    resources.sfxPlayer = std::make_unique<Audio::SfxPlayer>(volume);
    if (withNative) resources.nativeSfxPlayer = std::make_unique<Audio::NativeSfxPlayer>(volume);
    if (!files_) files_ = std::make_shared<TempContainer>();
}

// ---- The run's files ----

namespace {

// Shows a round's questions on the Play tab, and brings it to the front first: the other players wait for the answer.
struct RoundPopups final : Web::PopupHost {
    Handle<Routing::Router> router;
    std::function<Task<>()> focus;

    RoundPopups(Handle<Routing::Router> hostRouter, std::function<Task<>()> bringToFront)
        : router(std::move(hostRouter)), focus(std::move(bringToFront)) {}

    bool IsActive() const override { return true; }
    bool HasScreen() const override { return router->HasScreen(); }
    Task<bool> ShowErrorRetry(MakeText message, CancellationToken token) override {
        co_await focus();
        co_return co_await router->ShowErrorRetry(message, token);
    }
    Task<> ShowErrorCancel(MakeText message, CancellationToken token) override {
        co_await focus();
        co_await router->ShowErrorCancel(message, token);
    }
    Task<> ShowAccountError(MakeText message, CancellationToken token) override {
        co_await focus();
        co_await router->ShowAccountError(message, token);
    }
    Task<bool> ShowConfirmation(MakeText message, CancellationToken token) override {
        co_await focus();
        co_return co_await router->ShowConfirmation(message, token);
    }
    void ShowSuccess(MakeText title) override { router->ShowSuccess(title); }
};

}  // namespace

Launcher::Config Launcher::MakeConfig() const {
    Handle<Web::PopupHost> popups = router;
    if (target.focus) popups = New<RoundPopups>(router, target.focus);
    return {.loading = loading, .progress = progress, .token = token, .router = popups};
}

// Waits for all parts even if one has failed: they write to this launcher, which is freed afterwards.
Task<> Launcher::Gather(std::vector<Part> parts) {
    std::vector<std::pair<Task<>, Config>> startedParts;
    std::exception_ptr failure;
    for (auto& part : parts) {
        Config config = MakeConfig();
        config.loading = Ref<String>("");
        config.progress = Ref(0.0f);
        startedParts.emplace_back(part.load(config), config);
        if (!part.isInRepository) failure = co_await ShowUntilDone(startedParts.back().first, config);
        if (failure) break;
    }
    for (auto& [part, config] : startedParts) {
        auto partFailure = co_await ShowUntilDone(part, config);
        if (!failure) failure = partFailure;
    }
    if (failure) std::rethrow_exception(failure);
}

// Shows this part's loading text and progress until it is done. Returns its failure, or null.
Task<std::exception_ptr> Launcher::ShowUntilDone(Task<> part, Config config) {
    if (!part.IsDone()) {
        loading.Set(config.loading.Value());
        progress.Set(config.progress.Value());
    }
    auto endText = config.loading.Hook([=, this] { loading.Set(config.loading.Value()); });
    auto endBar = config.progress.Hook([=, this] { progress.Set(config.progress.Value()); });
    std::exception_ptr failure;
    try {
        co_await part;
    } catch (...) {
        failure = std::current_exception();
    }
    endText();
    endBar();
    co_return failure;
}

static bool AreInRepository(const Core::IItem& item, std::span<const Clients::Resource* const> files) {
    return std::ranges::all_of(files, [&](const Clients::Resource* file) {
        const auto& vrl = file->In(item);
        return AppData::Repository::Has(Core::Vrl::GetHash(vrl)) || (file->isOptional && Core::Vrl::IsNullOrEmpty(vrl));
    });
}
static bool AreInRepository(const Core::IItem& item, std::initializer_list<const Clients::Resource*> files) {
    return AreInRepository(item, std::span(files.begin(), files.size()));
}

std::vector<Launcher::Part> Launcher::LevelParts(Core::EngineDataImportEntries clips) {
    return {EngineFiles(), Skin(), Background(), Effect(clips), Particle(), Chart(), Music()};
}

Launcher::Part Launcher::EngineFiles() {
    return {AreInRepository(*engine, {&Resources::EngineConfiguration, &Resources::EngineRom}),
        std::bind_front(&Launcher::LoadEngine, this)};
}
Task<> Launcher::LoadEngine(Config config) {
    resources.engineConfiguration = co_await target.source->Get(Resources::EngineConfiguration, engine, config);
    resources.engineRom = co_await target.source->Get(Resources::EngineRom, engine, config);
}

static Draw::Filter GetFilter(bool isSmooth) { return isSmooth ? Draw::Filter::Linear : Draw::Filter::Nearest; }

Launcher::Part Launcher::Skin() { return ChosenItem(ItemType::Skin, Adapt(&Launcher::UseSkin)); }
Task<> Launcher::UseSkin(Source source, Shared<Core::SkinItem> skin, Config config) {
    auto data = co_await source->Get(Resources::SkinData, skin, config);
    auto texture = co_await source->Get(Resources::SkinTexture, skin, config);
    texture->SetFilter(GetFilter(data->interpolation));
    resources.skinData = data;
    resources.skinTexture = texture;
}

Launcher::Part Launcher::Background() { return ChosenItem(ItemType::Background, Adapt(&Launcher::UseBackground)); }
Task<> Launcher::UseBackground(Source source, Shared<Core::BackgroundItem> background, Config config) {
    auto data = co_await source->Get(Resources::BackgroundData, background, config);
    auto configuration = co_await source->Get(Resources::BackgroundConfiguration, background, config);
    resources.backgroundImage = co_await source->Get(Resources::BackgroundImage, background, config);
    resources.background = background;
    resources.backgroundData = data;
    resources.backgroundConfiguration = configuration;
}

Launcher::Part Launcher::Particle() { return ChosenItem(ItemType::Particle, Adapt(&Launcher::UseParticle)); }
Task<> Launcher::UseParticle(Source source, Shared<Core::ParticleItem> particle, Config config) {
    auto data = co_await source->Get(Resources::ParticleData, particle, config);
    auto texture = co_await source->Get(Resources::ParticleTexture, particle, config);
    texture->SetFilter(GetFilter(data->interpolation));
    resources.particleData = data;
    resources.particleTexture = texture;
}

Launcher::Part Launcher::Effect(Core::EngineDataImportEntries clips) {
    auto use = [this, clips](Source source, Shared<Core::IItem> effect, Config config) {
        return UseEffect(source, effect.As<Core::EffectItem>(), clips, config);
    };
    return ChosenItem(ItemType::Effect, use);
}
Task<> Launcher::UseEffect(Source source, Shared<Core::EffectItem> effect, Core::EngineDataImportEntries clips, Config config) {
    resources.effectData = co_await source->Get(Resources::EffectData, effect, config);
    auto archive = co_await source->Get(Resources::EffectAudio, effect, config);
    auto convert = [=, this] {
        MakePlayers(resources.nativeSfxPlayer != nullptr);  // new ones, without the clips of a failed attempt
        return ConvertClips(clips, resources.effectData, archive, config);
    };
    auto failed = [error = texts_.effect->Error, title = I18n::Text(effect->title)] { return error(title); };
    co_await Web::WebUtils::Retry<void>(convert, failed, config);
}
Task<> Launcher::ConvertClips(Core::EngineDataImportEntries clips, Shared<Core::EffectData> data,
    std::shared_ptr<const Files::ZipReader> archive, Config config) {
    config.loading.Set(texts_.effect->Loading.Value());
    co_await Runtimes::LoadEffectClips(clips, data, archive, files_.get(), resources.sfxPlayer.get(),
        resources.nativeSfxPlayer.get(), config.progress, token);
}

Launcher::Part Launcher::Chart() {
    return {AreInRepository(*level, {&Resources::LevelData}), std::bind_front(&Launcher::LoadChart, this)};
}
Task<> Launcher::LoadChart(Config config) {
    resources.levelData = co_await target.source->Get(Resources::LevelData, level, config);
}

Launcher::Part Launcher::Music() {
    return {AreInRepository(*level, {&Resources::LevelBgm}), std::bind_front(&Launcher::LoadMusic, this)};
}
Task<> Launcher::LoadMusic(Config config) {
    auto music = co_await target.source->GetVrl(Resources::LevelBgm, level, config);
    auto failed = [error = texts_.bgm->Error, title = Title()] { return error(title); };
    co_await Web::WebUtils::Once<bool>([=, this] { return PrepareMusic(Core::Vrl::GetHash(music), config); }, failed, config);
}
Task<bool> Launcher::PrepareMusic(String hash, Config config) {
    config.loading.Set(texts_.bgm->Loading.Value());
    config.progress.Set(0);
    co_await Frame::Next(token);
    std::string file = AppData::Repository::GetPath(hash).ToStd();
    try {
        auto bgm = co_await Runtimes::PrepareLevelBgm(file, files_.get(), config.progress, token);
        resources.levelBgmPath = bgm.path;
        resources.levelBgmDuration = bgm.duration;
    } catch (Error& error) {
        String address = target.source->ToRL(*level->bgm).url;
        error.subject = Web::ForLog(address.ViewOrEmpty());
        AppData::Cache::Forget(address);
        throw;
    }
    co_return true;
}

// ---- The user's choices ----

Launcher::Part Launcher::ChosenItem(ItemType kind, UseItem use) {
    auto choice = level ? Configurations::GetLevelSavedItem(*level, kind, *target.source)
                        : Configurations::GetEngineSavedItem(*engine, kind, *target.source);
    // Without the first file, the thumbnail.
    bool isInRepository = AreInRepository(*choice.value.Value().item, Resources::Of(kind).subspan(1));
    return {isInRepository, [=, this](Config config) { return LoadChosen(choice, use, config); }};
}

Task<> Launcher::LoadChosen(Configurations::ItemChoice choice, UseItem use, Config config) {
    Core::SavedItem used = choice.value.Value();
    while (true) {
        std::exception_ptr failure;
        bool isOutOfReach = false;  // the network failed, not the item
        try {
            co_return co_await UseChoice(used, use, config);
        } catch (const Web::ConnectionException&) {
            failure = std::current_exception();
            isOutOfReach = true;
        } catch (const std::exception&) {
            failure = std::current_exception();
        }
        ThrowIfLeft();
        if (used == choice.defaultValue) std::rethrow_exception(failure);
        CheckActive();  // behind another screen the error was not shown: keep the choice
        used = choice.defaultValue;
        if (!isOutOfReach && !Files::IsDiskError(failure)) choice.value.Set(used);
    }
}

Task<> Launcher::UseChoice(Core::SavedItem choice, UseItem use, Config config) {
    Source source = choice.vl ? Clients::MakeClient(*choice.vl) : target.source;  // packages have no VL
    co_await source->CheckCompatibility(choice.item, config);
    co_await use(source, choice.item, config);
}

// ---- The run ----

namespace {

// Keeps a started run and its files alive until the run is left or the program ends. The launcher may be gone before that.
struct Session : Counted {
    Handle<Runtimes::Runtime> run;
    std::shared_ptr<TempContainer> files;
    int entry = Lifetime::App().Enter([self = Handle(this)] { self->run->Dispose(); });

    Session(Handle<Runtimes::Runtime> started, std::shared_ptr<TempContainer> runFiles)
        : run(std::move(started)), files(std::move(runFiles)) {}

    void End() {
        Try([this] { run->Dispose(); });  // if it fails, the app's screens come back all the same
        files = nullptr;
        Lifetime::App().Forget(entry);
    }
};

}  // namespace

Task<bool> Launcher::Boot() {
    loading.Set(texts_.boot.Loading.Value());
    progress.Set(0);
    if (target.focus) {
        co_await target.focus();
        ThrowIfLeft();
    }
    CheckActive();  // a screen above, such as the settings, may have a popup that is not this run's
    co_await UI::Popup::WaitForAll(token);  // no popup may lie over the run
    auto failed = [error = texts_.boot.Error, title = Title()] { return error(title); };
    auto showFailure = [=, this](auto failure) {
        return router->ShowErrorCancel(Web::WebUtils::FormatMessage(failure, failed), token);
    };
    co_await BlockExit([this] { return StartRun(); }, showFailure);
    co_return true;
}

Action Launcher::LaunchAgain(End end) const {
    return [=, router = router, target = target] { end([=] { LaunchNext(router->Activate(), target); }); };
}

Task<> Launcher::StartRun() {
    co_await Frame::Next(token);
    Runtimes::Allowance::Check();  // the files may have taken too much memory
    auto session = New<Session>(MakeRun(), std::move(files_));
    bool isBehind = false;
    std::exception_ptr failure;
    try {
        session->run->Prepare();
        progress.Set(1);
        co_await router->CurrentTransition();
        co_await Frame::Next(token);
        ThrowIfLeft();
        CheckActive();
        endOfRound_ = {};  // the end of the round no longer stops this play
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

void LaunchNext(Handle<Routing::Router> router, LaunchTarget target) {
    Routing::StepResult<bool> launched;
    Routing::StepChain(router).Step([=] { return Launch(target); }, launched).Complete([=] { router->Remove(launched.Id()); });
}

}  // namespace Vantrel::Routes
