// Starts an engine's tutorial, with the items that the user has chosen for that engine.
#include "Core/EngineData.h"
#include "Engine/Tutorial/TutorialDisplay.h"
#include "I18n/Routes.h"
#include "Launchers/Launcher.h"

namespace Vantrel::Routes {
namespace {

using namespace Runtimes::Engine::Tutorial;

struct EngineTutorialRoute final : PlainLauncher<EngineTutorialRuntime> {
    Shared<Core::EngineTutorialData> program;

    using PlainLauncher::PlainLauncher;

    Task<bool> Load() override {
        MakePlayers();
        co_await CheckCompatibility(target.source, engine);
        program = co_await Get(Resources::EngineTutorialData, engine);
        co_await Gather({EngineFiles(), Skin(), Background(), Effect(program->effect->clips), Particle()});
        co_return co_await Boot();
    }

    Handle<Runtimes::Runtime> MakeRun() override {
        run = New<EngineTutorialRuntime>(EngineTutorialSetup{engine, program, std::move(resources)});
        run->screens = New<TutorialDisplay>(*run);
        return run;
    }
};

}  // namespace

Handle<LauncherRoute> LaunchEngineTutorial(LaunchTarget target) {
    const auto& texts = I18n::Routes.Server.Details.Engine.Tutorial;
    auto engine = target.item.As<Core::EngineItem>();
    return New<EngineTutorialRoute>(std::move(target), Launcher::Texts{texts.Boot, texts.Effect.Audio, {}}, engine, nullptr);
}

}  // namespace Vantrel::Routes
