// Saves a play that has just ended as a replay: the user names it, and it is put into a collection.
#pragma once
#include "Browsing/Browsing.h"
#include "Core/ReplayItem.h"
#include "Level/Play/LevelPlayRuntime.h"
#include "Routing/LoadingRoute.h"

namespace Vantrel::Routes {

using FinishedPlay = Handle<Runtimes::Level::Play::LevelPlayRuntime>;

struct ReplayInfo {
    String title, subtitle, description;
    String name = NewName();  // identifies the replay, which replaces an existing one of this name

    static String NewName();
};
// The texts are prefilled from the user's templates.
Handle<Routing::StepRoute<ReplayInfo>> CreateReplayInfo(FinishedPlay play);

// Reports the new replay; null when it could not be made.
using ReplayCreator = Routing::LoadingRoute<Shared<Core::ReplayItem>>;
Handle<ReplayCreator> CreateReplay(ReplayInfo info, FinishedPlay play, String collectionId);

}  // namespace Vantrel::Routes
