// Starts a level that plays by itself, or as a replay has recorded it.
#include "Core/EngineData.h"
#include "Core/ReplayItem.h"
#include "I18n/Routes.h"
#include "Launchers/Launcher.h"
#include "Results/Results.h"

namespace Vantrel::Routes {
namespace {

using namespace Runtimes::Level::Watch;

struct LevelWatchRoute final : PlainLauncher<LevelWatchRuntime> {
    Shared<Core::ReplayItem> replay;  // null if the level plays by itself
    Shared<Core::EngineWatchData> program;
    Recording recording;

    LevelWatchRoute(LaunchTarget launched, const Texts& texts, const Shared<Core::LevelItem>& watched, Shared<Core::ReplayItem> played)
        : PlainLauncher(std::move(launched), texts, watched->engine, watched), replay(std::move(played)) {}

    Task<bool> Load() override {
        MakePlayers(false);
        if (replay) co_await CheckCompatibility(target.source, replay);
        co_await CheckCompatibility(target.source, level);
        co_await CheckCompatibility(target.source, engine);
        if (replay) {
            recording.data = co_await Get(Resources::ReplayData, replay);
            recording.configuration = co_await Get(Resources::ReplayConfiguration, replay);
        }
        program = co_await Get(Resources::EngineWatchData, engine);
        co_await Gather(LevelParts(program->effect->clips));
        co_return co_await Boot();
    }

    Handle<Runtimes::Runtime> MakeRun() override {
        run = New<LevelWatchRuntime>(LevelWatchSetup{level, program, std::move(resources), target.source, recording});
        run->screens = MakeWatchScreens(*run);
        return run;
    }

    Task<> Start(End end) override {
        run->launchAgain = LaunchAgain(end);
        return PlainLauncher::Start(end);
    }
};

Handle<LauncherRoute> Launch(LaunchTarget target, const Shared<Core::LevelItem>& level, Shared<Core::ReplayItem> replay = nullptr) {
    const auto& texts = I18n::Routes.Server.Details.Level.Watch;
    return New<LevelWatchRoute>(
        std::move(target), Launcher::Texts{texts.Boot, texts.Effect.Audio, texts.Level.Bgm}, level, std::move(replay));
}

}  // namespace

Handle<LauncherRoute> LaunchLevelWatch(LaunchTarget target) {
    auto level = target.item.As<Core::LevelItem>();
    return Launch(std::move(target), level);
}

Handle<LauncherRoute> LaunchReplayWatch(LaunchTarget target) {
    auto replay = target.item.As<Core::ReplayItem>();
    return Launch(std::move(target), replay->level, replay);
}

}  // namespace Vantrel::Routes
