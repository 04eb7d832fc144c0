#include "Launchers/Launchers.h"

namespace Vantrel::Routes {

Handle<LauncherRoute> Launch(LaunchTarget) { return nullptr; }
bool CanLaunch(RunKind kind) { return kind == RunKind::LevelPlay; }

}  // namespace Vantrel::Routes
