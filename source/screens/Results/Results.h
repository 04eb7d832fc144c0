// What players have reached: the screen after a play, its graphs, and handing the result in to the level's server.
#pragma once
#include "Details/CreateReplay.h"
#include "Level/Play/PlayDisplay.h"

namespace Vantrel::Routes {

// All that lies over a play, with its result at the end.
Handle<Runtimes::RunScreens> MakePlayScreens(Runtimes::Level::Play::LevelPlayRuntime& play);

// Of a play that has ended.
Handle<Routing::StepRoute<Runtimes::Level::Play::Signal>> PlayResult(FinishedPlay play);

}  // namespace Vantrel::Routes
