// What players have reached: the screens after a play and after watching, graphs, and handing the result in to the level's server.
#pragma once
#include "Level/Play/PlayDisplay.h"
#include "Level/Watch/WatchDisplay.h"
#include "Results/CreateReplay.h"

namespace Vantrel::Routes {

// All that lies over a run, with its result at the end.
Handle<Runtimes::RunScreens> MakePlayScreens(Runtimes::Level::Play::LevelPlayRuntime& play);
Handle<Runtimes::RunScreens> MakeWatchScreens(Runtimes::Level::Watch::LevelWatchRuntime& watch);

// Of one that has ended.
Handle<Routing::StepRoute<Runtimes::Level::Play::Signal>> PlayResult(FinishedPlay play);
Handle<Routing::StepRoute<Runtimes::Level::Watch::Signal>> WatchResult(Handle<Runtimes::Level::Watch::LevelWatchRuntime> watch);

}  // namespace Vantrel::Routes
