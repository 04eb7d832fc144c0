// Results: the screens after a play and after watching, their graphs, and the submission to the level's server.
#pragma once
#include "Level/Play/PlayDisplay.h"
#include "Level/Watch/WatchDisplay.h"
#include "Results/CreateReplay.h"

namespace Vantrel::Routes {

// All screens over a run, including the result at the end.
Handle<Runtimes::RunScreens> MakePlayScreens(Runtimes::Level::Play::LevelPlayRuntime& play);
Handle<Runtimes::RunScreens> MakeWatchScreens(Runtimes::Level::Watch::LevelWatchRuntime& watch);

// The result screen of a run that has ended.
Handle<Routing::StepRoute<Runtimes::Level::Play::Signal>> PlayResult(FinishedPlay play);
Handle<Routing::StepRoute<Runtimes::Level::Watch::Signal>> WatchResult(Handle<Runtimes::Level::Watch::LevelWatchRuntime> watch);

}  // namespace Vantrel::Routes
