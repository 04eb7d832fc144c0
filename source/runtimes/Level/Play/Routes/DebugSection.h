// What developers see on the pause screen of a play: its memory, its entities, its scripts and what they have logged.
#pragma once
#include "Routing/Route.h"
#include "Level/Play/LevelPlayRuntime.h"

namespace Vantrel::Runtimes::Level::Play {

Routing::RouteSection MakeDebugSection(Routing::Route& route, LevelPlayRuntime& play);

}  // namespace Vantrel::Runtimes::Level::Play
