// The screen of a paused play: seek, mark a moment and jump back to it, restart, leave. It reports the player's choice as a
// signal and leaves it to the receiver to act. Without a choice, the play goes on.
#pragma once
#include "Level/Play/Signal.h"
#include "Routing/Steps.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes::Level::Play {

class PauseRoute : public Routing::Route, public Routing::IStep<Signal> {
public:
    // Sets `showsLevel` while the player seeks, to reveal the level behind the screen.
    PauseRoute(Runtime& runtime, const IBgmRuntime& bgm, Ref<bool> showsLevel, std::optional<PlaylistPlace> playlist = {});

    // One more section, for developers.
    using MakeSection = std::function<Routing::RouteSection(Routing::Route& route)>;
    PROPERTY(MakeSection, makeDebug, MakeDebug)

    Handle<Draw::Texture> MenuIcon() override;
    Dep<String> MenuTitle() override;
    Task<Routing::RouteContent> Setup() override;

private:
    void GoTo(float time);
    Routing::RouteSection MakeControl();
    Routing::RouteSection MakePlaylist();
    Routing::RouteSection MakeSnapshot();

    Handle<Runtime> runtime_;
    const IBgmRuntime& bgm_;
    Ref<bool> showsLevel_;
    std::optional<PlaylistPlace> playlist_;
};

}  // namespace Vantrel::Runtimes::Level::Play
