// What developers see on the pause screen of a watched level: its memory, entities and scripts, and what the replay holds.
#pragma once
#include "Level/Watch/LevelWatchRuntime.h"
#include "Routing/Route.h"

namespace Vantrel::Runtimes::Level::Watch {

Routing::RouteSection MakeDebugSection(Routing::Route& route, LevelWatchRuntime& watch);

}  // namespace Vantrel::Runtimes::Level::Watch
