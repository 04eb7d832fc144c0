// What developers see on the pause screen of a play: its memory, its entities, its scripts and what they have logged.
#pragma once
#include "Level/Play/LevelPlayRuntime.h"
#include "Routing/Route.h"

namespace Vantrel::Runtimes::Level::Play {

Routing::RouteSection MakeDebugSection(Routing::Route& route, LevelPlayRuntime& play);

}  // namespace Vantrel::Runtimes::Level::Play
