// Screens that get ready all that a run needs, start it, and are gone when it is left. Each reports whether the run has started.
#pragma once
#include "Browsing/Browsing.h"
#include "Core/GameplayResult.h"
#include "Core/PlaylistItem.h"
#include "Routing/LoadingRoute.h"

namespace Vantrel::Runtimes::Level::Play {
struct Multiplayer;
}

namespace Vantrel::Routes {

enum class RunKind { LevelPlay, LevelWatch, LevelPreview, ReplayWatch, EngineTutorial, EffectPreview, BackgroundPreview };

struct LaunchTarget {
    RunKind kind;
    Shared<Core::IItem> item;  // of the kind that its name begins with
    Source source;
    Shared<Core::PlaylistItem> playlist;  // when the level is played as one of several
    int place = 0;                        // of the level among those; it may be there twice

    // Of a play in a room. Who takes its result says what is shown next: the router stays inactive.
    std::shared_ptr<const Runtimes::Level::Play::Multiplayer> multiplayer;
    CancellationToken round;  // whose play does not begin any more once this is cancelled
    std::function<Task<>()> focus;  // brings its tab to the front, as the player may look at another while the level loads
    Handler<Core::GameplayResult> onFinish;
};
using LauncherRoute = Routing::LoadingRoute<bool>;
Handle<LauncherRoute> Launch(LaunchTarget target);

}  // namespace Vantrel::Routes
