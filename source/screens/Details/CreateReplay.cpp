#include "Details/CreateReplay.h"

namespace Vantrel::Routes {

Handle<Routing::StepRoute<ReplayInfo>> CreateReplayInfo(FinishedPlay) { return nullptr; }
Handle<ReplayCreator> CreateReplay(ReplayInfo, FinishedPlay, String) { return nullptr; }

}  // namespace Vantrel::Routes
