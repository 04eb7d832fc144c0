// Keeping a play that has just ended: the user names the replay, and it is put into a collection.
#pragma once
#include "Browsing/Browsing.h"
#include "Core/ReplayItem.h"
#include "Level/Play/LevelPlayRuntime.h"
#include "Routing/LoadingRoute.h"

namespace Vantrel::Routes {

using FinishedPlay = Handle<Runtimes::Level::Play::LevelPlayRuntime>;

struct ReplayInfo {
    String title, subtitle, description;
    String name = NewName();  // of the replay, which takes the place of another one with this name

    static String NewName();
};
// Begins with what the user's templates make of the play.
Handle<Routing::StepRoute<ReplayInfo>> CreateReplayInfo(FinishedPlay play);

// Reports the new replay; null when it could not be made.
using ReplayCreator = Routing::LoadingRoute<Shared<Core::ReplayItem>>;
Handle<ReplayCreator> CreateReplay(ReplayInfo info, FinishedPlay play, String collectionId);

}  // namespace Vantrel::Routes
