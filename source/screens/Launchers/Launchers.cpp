#include "Launchers/Launchers.h"

#include "Launchers/Launcher.h"

namespace Vantrel::Routes {

static auto FindLauncher(RunKind kind) {
    switch (kind) {
        case RunKind::LevelPlay: return LaunchLevelPlay;
        case RunKind::LevelWatch: return LaunchLevelWatch;
        case RunKind::ReplayWatch: return LaunchReplayWatch;
        case RunKind::LevelPreview: return LaunchLevelPreview;
        case RunKind::EngineTutorial: return LaunchEngineTutorial;
        case RunKind::EffectPreview: return LaunchEffectPreview;
        case RunKind::BackgroundPreview: return LaunchBackgroundPreview;
    }
    throw Error("Cannot launch: kind=" + std::to_string(static_cast<int>(kind)));
}

Handle<LauncherRoute> Launch(LaunchTarget target) {
    auto launch = FindLauncher(target.kind);
    return launch(std::move(target));
}

}  // namespace Vantrel::Routes
