// Starts a play of a level, and comes back from it to the screens of the app, or to the next level of the playlist.
#include "Core/EngineData.h"
#include "I18n/Routes.h"
#include "Launchers/Launcher.h"
#include "Level/Play/LevelPlayRuntime.h"
#include "Results/Results.h"

namespace Vantrel::Routes {
namespace {

using namespace Runtimes::Level::Play;

bool HasLevelAt(const LaunchTarget& target, int index) {
    return target.playlist && index >= 0 && index < target.playlist->levels.Size();
}

void ShowNext(const LaunchTarget& played, const Handle<Routing::Router>& router, int direction, const Core::GameplayResult& result) {
    if (played.onFinish) return played.onFinish(result);
    router->Activate();
    LaunchTarget next = played;
    next.playlistIndex += direction;
    if (!direction || !HasLevelAt(next, next.playlistIndex)) return;
    next.item = next.playlist->levels[next.playlistIndex];
    LaunchNext(router, next);
}

struct LevelPlayRoute final : Launcher {
    Shared<Core::EnginePlayData> program;
    Handle<LevelPlayRuntime> play;

    LevelPlayRoute(LaunchTarget launched, const Texts& texts, const Shared<Core::LevelItem>& played)
        : Launcher(std::move(launched), texts, played->engine, played) {}

    Task<bool> Load() override {
        MakePlayers();
        if (target.playlist) co_await CheckCompatibility(target.source, target.playlist);
        co_await CheckCompatibility(target.source, level);
        co_await CheckCompatibility(target.source, engine);
        program = co_await Get(Resources::EnginePlayData, engine);
        co_await Gather(LevelParts(program->effect->clips));
        co_return co_await Boot();
    }

    Handle<Runtimes::Runtime> MakeRun() override {
        LevelPlaySetup setup{level, program, std::move(resources), target.source, {}, {}};
        if (target.playlist) {
            setup.playlist = {HasLevelAt(target, target.playlistIndex - 1), HasLevelAt(target, target.playlistIndex + 1)};
        }
        if (target.multiplayer) setup.multiplayer = *target.multiplayer;
        play = New<LevelPlayRuntime>(std::move(setup));
        play->screens = MakePlayScreens(*play);
        return play;
    }

    Task<> Start(End end) override {
        play->launchAgain = LaunchAgain(end);
        return std::exchange(play, nullptr)->Start([=, played = target, router = router](int direction, const Core::GameplayResult& result) {
            end([=] { ShowNext(played, router, direction, result); });
        });
    }
};

}  // namespace

Handle<LauncherRoute> LaunchLevelPlay(LaunchTarget target) {
    const auto& texts = I18n::Routes.Server.Details.Level.Play;
    auto level = target.item.As<Core::LevelItem>();
    return New<LevelPlayRoute>(std::move(target), Launcher::Texts{texts.Boot, texts.Effect.Audio, texts.Level.Bgm}, level);
}

}  // namespace Vantrel::Routes
