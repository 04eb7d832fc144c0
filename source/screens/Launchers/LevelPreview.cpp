// Opens the preview of a whole level.
#include "Core/EngineData.h"
#include "I18n/Routes.h"
#include "Launchers/Launcher.h"
#include "Level/Preview/PreviewDisplay.h"

namespace Vantrel::Routes {
namespace {

using namespace Runtimes::Level::Preview;

struct LevelPreviewRoute final : PlainLauncher<LevelPreviewRuntime> {
    Shared<Core::EnginePreviewData> program;

    using PlainLauncher::PlainLauncher;

    Task<bool> Load() override {
        co_await CheckCompatibility(target.source, level);
        co_await CheckCompatibility(target.source, engine);
        program = co_await Get(Resources::EnginePreviewData, engine);
        co_await Gather({EngineFiles(), Skin(), Background(), Chart()});
        co_return co_await Boot();
    }

    Handle<Runtimes::Runtime> MakeRun() override {
        run = New<LevelPreviewRuntime>(LevelPreviewSetup{level, program, std::move(resources)});
        run->screens = New<PreviewDisplay>(*run);
        return run;
    }
};

}  // namespace

Handle<LauncherRoute> LaunchLevelPreview(LaunchTarget target) {
    auto level = target.item.As<Core::LevelItem>();
    return New<LevelPreviewRoute>(
        std::move(target), Launcher::Texts{I18n::Routes.Server.Details.Level.Preview.Boot, {}, {}}, level->engine, level);
}

}  // namespace Vantrel::Routes
