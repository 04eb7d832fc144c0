#include "Launchers/Launchers.h"

#include "Launchers/Launcher.h"

namespace Vantrel::Routes {

using MakeLauncher = Handle<LauncherRoute> (*)(LaunchTarget target);

static MakeLauncher FindLauncher(RunKind kind) {
    switch (kind) {
        case RunKind::LevelPlay: return LaunchLevelPlay;
        case RunKind::LevelWatch: return LaunchLevelWatch;
        case RunKind::ReplayWatch: return LaunchReplayWatch;
        case RunKind::LevelPreview: return LaunchLevelPreview;
        case RunKind::EngineTutorial: return LaunchEngineTutorial;
        case RunKind::EffectPreview: return LaunchEffectPreview;
        case RunKind::BackgroundPreview: return LaunchBackgroundPreview;
        default: return nullptr;
    }
}

Handle<LauncherRoute> Launch(LaunchTarget target) {
    if (auto launch = FindLauncher(target.kind)) return launch(std::move(target));
    throw Error("Cannot launch: kind=" + std::to_string(static_cast<int>(target.kind)));
}

bool CanLaunch(RunKind kind) { return FindLauncher(kind); }

}  // namespace Vantrel::Routes
