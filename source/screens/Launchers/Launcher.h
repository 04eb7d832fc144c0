// What all launchers share: how the files of a run are gathered, and how the run takes the screen and gives it back. A launcher
// lists the parts that it needs, each of which loads its share of the resources, and ends with Boot:
//
//     Task<bool> Load() override {
//         co_await CheckCompatibility(target.source, level);
//         program = co_await Get(Resources::EnginePreviewData, engine);
//         co_await Gather({EngineFiles(), Skin(), Background(), Chart()});
//         co_return co_await Boot();
//     }
//
// If a file cannot be fetched, the screen shows why and offers a retry. Leaving the screen discards what has been gathered.
#pragma once
#include "Clients/ItemResources.h"
#include "Launchers/Launchers.h"
#include "Running/LaunchResources.h"
#include "Running/Runtime.h"
#include "Settings/Configurations.h"
#include "Storage/TempContainer.h"

namespace Vantrel::Routes {

namespace Resources = Clients::Resources;

class Launcher : public LauncherRoute {
public:
    // Loading and error texts. Runs without sounds or music leave those out.
    struct Texts {
        I18n::TaskI18n boot;
        std::optional<I18n::TaskI18n> effect, bgm;
    };
    // The level, or for a tutorial the engine alone, decides which skin, background, effect and particles are used. Previews
    // of single items need neither.
    Launcher(LaunchTarget launched, Texts texts, Shared<Core::EngineItem> engine = nullptr,
        Shared<Core::LevelItem> level = nullptr);

protected:
    UI::Widgets GetContent() override;
    Task<> Preload() override;

    using Config = Web::RequestConfig;
    Config MakeConfig() const override;
    Task<> CheckCompatibility(Source source, Shared<Core::IItem> item) {
        return source->CheckCompatibility(item, MakeConfig());
    }
    template <class Item, class Content>
    auto Get(const Clients::ResourceOf<Item, Content>& resource, std::type_identity_t<Shared<Item>> item) {
        return target.source->Get(resource, item, MakeConfig());
    }

    // Creates the sound players and a folder for their sounds. The native player is for sounds that answer touches.
    void MakePlayers(bool withNative = true);

    struct Part {
        bool isInRepository;  // all its files are in the repository: nothing to download
        std::function<Task<>(Config config)> load;
    };
    // Downloads missing parts one after another, in this order. Parts that are here are read meanwhile.
    Task<> Gather(std::vector<Part> parts);
    Part EngineFiles();  // configuration and ROM; each launcher fetches the program that it needs itself
    Part Skin();
    Part Background();
    Part Effect(Core::EngineDataImportEntries clips);
    Part Particle();
    Part Chart();
    Part Music();
    std::vector<Part> LevelParts(Core::EngineDataImportEntries clips);  // all parts of a level with sound

    Task<> UseBackground(Source source, Shared<Core::BackgroundItem> background, Config config);  // the given background
    // Converts the clips and hands them to the sound players.
    Task<> ConvertClips(Core::EngineDataImportEntries clips, Shared<Core::EffectData> data,
        std::shared_ptr<const Files::ZipReader> archive, Config config);

    // Hides the app's screens and starts the run.
    Task<bool> Boot();
    // Creates the run from the gathered resources.
    virtual Handle<Runtimes::Runtime> MakeRun() = 0;
    // Completes when the run's clock is running. When the run is left, it must call `end` with what to show next. Don't keep
    // a handle to the run: the launcher of the next level keeps this launcher alive.
    using End = std::function<void(const Action& next)>;
    virtual Task<> Start(End end) = 0;
    // For runs that cannot restart by themselves: ends the run and launches the same target again.
    Action LaunchAgain(End end) const;

    LaunchTarget target;
    Shared<Core::EngineItem> engine;
    Shared<Core::LevelItem> level;
    Runtimes::LaunchResources resources;

private:
    // Loads the item that the user has chosen, or the default one if that fails. `use` shows its errors itself. A choice
    // that failed is reset to the default, unless only the network or the disk was at fault.
    using UseItem = std::function<Task<>(Source source, Shared<Core::IItem> item, Config config)>;
    template <class Item> UseItem Adapt(Task<> (Launcher::*use)(Source source, Shared<Item> item, Config config)) {
        return [=, this](Source source, Shared<Core::IItem> item, Config config) {
            return (this->*use)(source, item.As<Item>(), config);
        };
    }
    Part ChosenItem(ItemType kind, UseItem use);
    Task<> LoadChosen(Configurations::ItemChoice choice, UseItem use, Config config);
    Task<> UseChoice(Core::SavedItem choice, UseItem use, Config config);

    Task<> LoadEngine(Config config);
    Task<> UseSkin(Source source, Shared<Core::SkinItem> skin, Config config);
    Task<> UseEffect(Source source, Shared<Core::EffectItem> effect, Core::EngineDataImportEntries clips, Config config);
    Task<> UseParticle(Source source, Shared<Core::ParticleItem> particle, Config config);
    Task<> LoadChart(Config config);
    Task<> LoadMusic(Config config);
    Task<bool> PrepareMusic(String hash, Config config);
    Task<std::exception_ptr> ShowUntilDone(Task<> part, Config config);
    Task<> StartRun();
    Dep<String> Title() const;

    Texts texts_;
    CancellationRegistration endOfRound_;
    std::shared_ptr<TempContainer> files_;  // sounds that were converted for the players; null for a run without any
};

// For runs that lead straight back to the app's screens. MakeRun has to set `run`.
template <class Kind> class PlainLauncher : public Launcher {
protected:
    using Launcher::Launcher;
    Task<> Start(End end) override {
        co_await router->CurrentTransition();
        std::exchange(run, nullptr)->Start([end, router = router] { end([router] { router->Activate(); }); });
    }

    Handle<Kind> run;
};

// Launches another run. Its loading screen closes when the run has started or failed, so the user returns to the one below.
void LaunchNext(Handle<Routing::Router> router, LaunchTarget target);

Handle<LauncherRoute> LaunchLevelPlay(LaunchTarget target);
Handle<LauncherRoute> LaunchLevelPreview(LaunchTarget target);
Handle<LauncherRoute> LaunchEngineTutorial(LaunchTarget target);
Handle<LauncherRoute> LaunchEffectPreview(LaunchTarget target);
Handle<LauncherRoute> LaunchBackgroundPreview(LaunchTarget target);
Handle<LauncherRoute> LaunchLevelWatch(LaunchTarget target);
Handle<LauncherRoute> LaunchReplayWatch(LaunchTarget target);

}  // namespace Vantrel::Routes
