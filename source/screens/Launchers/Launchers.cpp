#include "Launchers/Launchers.h"

#include "Launchers/Launcher.h"

namespace Vantrel::Routes {

Handle<LauncherRoute> Launch(LaunchTarget target) {
    switch (target.kind) {
        case RunKind::LevelPlay: return LaunchLevelPlay(std::move(target));
        default: throw Error("Cannot launch: kind=" + std::to_string(static_cast<int>(target.kind)));
    }
}

bool CanLaunch(RunKind kind) { return kind == RunKind::LevelPlay; }

}  // namespace Vantrel::Routes
