// Loading screens that fetch everything a run needs and then start it. They are gone when the user comes back from the run.
// Each reports whether the run has started.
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
    Shared<Core::IItem> item;  // an engine for EngineTutorial, a level for LevelPlay, and so on
    Source source;
    Shared<Core::PlaylistItem> playlist;  // if the level is played from a playlist
    int playlistIndex = 0;                // index in the playlist, which may have the level twice

    // For a play in a room. The router stays inactive after it: onFinish decides what is shown next.
    std::shared_ptr<const Runtimes::Level::Play::Multiplayer> multiplayer;
    CancellationToken round;  // when cancelled, a play that is still loading does not start
    std::function<Task<>()> focus;  // brings the Play tab to the front: the player may be on another while the level loads
    Handler<Core::GameplayResult> onFinish;
};
using LauncherRoute = Routing::LoadingRoute<bool>;
Handle<LauncherRoute> Launch(LaunchTarget target);

}  // namespace Vantrel::Routes
