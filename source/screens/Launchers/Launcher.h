// What all launchers share: how the files of a run are gathered, and how the run takes the screen and gives it back. A launcher
// names the parts that it needs, each of which fills in its share of the resources, and ends with Boot:
//
//     Task<bool> Load() override {
//         co_await Check(target.source, level);
//         program = co_await Get(Resources::EnginePreviewData, engine);
//         co_await Gather({EngineFiles(), Skin(), Background(), Chart()});
//         co_return co_await Boot();
//     }
//
// A file that cannot be had shows why, and offers to try again. When the screen is left, all that was gathered goes with it.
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
    // What it says while it works, and when that fails. Not every run has sounds and music.
    struct Texts {
        I18n::TaskI18n boot;
        std::optional<I18n::TaskI18n> effect, bgm;
    };
    // Whose items the user may have chosen; the level is null for an engine's tutorial, and both for what needs no others.
    Launcher(LaunchTarget launched, Texts texts, Shared<Core::EngineItem> engine = nullptr,
        Shared<Core::LevelItem> level = nullptr);

protected:
    UI::Widgets GetContent() override;
    Task<> Preload() override;

    using Config = Web::RequestConfig;
    Config Asking() const;
    Task<> Check(Source source, Shared<Core::IItem> item) { return source->CheckCompatibility(item, Asking()); }
    template <class Item, class Content>
    auto Get(const Clients::ResourceOf<Item, Content>& resource, std::type_identity_t<Shared<Item>> item) {
        return target.source->Get(resource, item, Asking());
    }

    // With a folder for their sounds. The second one is for sounds that answer to touches.
    void MakePlayers(bool withNative = true);

    struct Part {
        bool isHere;  // all its files are, so that nobody has to be asked for them
        std::function<Task<>(Config config)> load;
    };
    // What is not here is asked for in this order, one after another; what is here is read beside all that follows.
    Task<> Gather(std::vector<Part> parts);
    Part EngineFiles();  // its configuration and its numbers; each launcher has a program of its own
    Part Skin();
    Part Background();
    Part Effect(Core::EngineDataImportEntries clips);
    Part Particle();
    Part Chart();
    Part Music();
    std::vector<Part> AllOf(Core::EngineDataImportEntries clips);  // that a level with its sounds has

    Task<> UseBackground(Source source, Shared<Core::BackgroundItem> background, Config config);  // this very one
    // Gives them to the players.
    Task<> ConvertClips(Core::EngineDataImportEntries clips, Shared<Core::EffectData> data,
        std::shared_ptr<const Files::ZipReader> archive, Config config);

    // Puts the app's screens away and starts the run.
    Task<bool> Boot();
    // From what has been gathered.
    virtual Handle<Runtimes::Runtime> MakeRun() = 0;
    // Ends when the run's clock runs. Once the run is left, it has to call `end` with what is to be shown next. The launcher of
    // the next level holds this one, which therefore lets its run go.
    using End = std::function<void(const Action& next)>;
    virtual Task<> Start(End end) = 0;
    // For a run that cannot begin anew by itself.
    Action LaunchAgain(End end) const;

    LaunchTarget target;
    Shared<Core::EngineItem> engine;
    Shared<Core::LevelItem> level;
    Runtimes::LaunchResources resources;

private:
    // The user's choice of an item, or else the default one, by what the function makes of it. It tells itself what goes wrong;
    // a choice that cannot be used is forgotten then, unless it is only out of reach.
    using Use = std::function<Task<>(Source source, Shared<Core::IItem> item, Config config)>;
    template <class Item> Use With(Task<> (Launcher::*use)(Source source, Shared<Item> item, Config config)) {
        return [=, this](Source source, Shared<Core::IItem> item, Config config) {
            return (this->*use)(source, item.As<Item>(), config);
        };
    }
    Part Chosen(ItemType kind, Use use);
    Task<> LoadChosen(Configurations::ItemChoice choice, Use use, Config config);
    Task<> UseChoice(Core::SavedItem choice, Use use, Config config);

    Task<> LoadEngine(Config config);
    Task<> UseSkin(Source source, Shared<Core::SkinItem> skin, Config config);
    Task<> UseEffect(Source source, Shared<Core::EffectItem> effect, Core::EngineDataImportEntries clips, Config config);
    Task<> UseParticle(Source source, Shared<Core::ParticleItem> particle, Config config);
    Task<> LoadChart(Config config);
    Task<> LoadMusic(Config config);
    Task<bool> PrepareMusic(String hash, Config config);
    Task<std::exception_ptr> Show(Task<> part, Config config);
    Task<> StartRun();
    Dep<String> Title() const;

    Texts texts_;
    CancellationRegistration endOfRound_;
    std::shared_ptr<TempContainer> files_;  // sounds that were converted for the players; null for a run without any
};

// For a run after which there is nothing more to show. MakeRun sets it.
template <class Kind> class PlainLauncher : public Launcher {
protected:
    using Launcher::Launcher;
    Task<> Start(End end) override {
        co_await router->CurrentTransition();
        std::exchange(run, nullptr)->Start([end, router = router] { end([router] { router->Activate(); }); });
    }

    Handle<Kind> run;
};

// One run after another: the launcher leads back to the screen below it, also when it fails.
void LaunchNext(Handle<Routing::Router> router, LaunchTarget target);

Handle<LauncherRoute> LaunchLevelPlay(LaunchTarget target);
Handle<LauncherRoute> LaunchLevelPreview(LaunchTarget target);
Handle<LauncherRoute> LaunchEngineTutorial(LaunchTarget target);
Handle<LauncherRoute> LaunchEffectPreview(LaunchTarget target);
Handle<LauncherRoute> LaunchBackgroundPreview(LaunchTarget target);
Handle<LauncherRoute> LaunchLevelWatch(LaunchTarget target);
Handle<LauncherRoute> LaunchReplayWatch(LaunchTarget target);

}  // namespace Vantrel::Routes
