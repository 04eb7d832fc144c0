// The UI that plays and watched levels share: the result screen at the end, and the message when a run is stopped because
// its scripts took too much. Displays and pause screens differ.
#pragma once
#include "Display/Overlay.h"
#include "Routing/Screens.h"
#include "Running/RunScreens.h"

namespace Vantrel::Runtimes {

template <class Run, class Signal> class LevelScreens : public RunScreens {
public:
    // Result screens build on this layer, so it cannot make them: whoever makes the run passes in a function that does.
    using MakeResult = std::function<Handle<Routing::StepRoute<Signal>>()>;
    LevelScreens(Run& run, MakeResult makeResult) : run(run), makeResult_(std::move(makeResult)) {}

    void ShowResult() override {
        auto& prepareAd = Routing::GetScreens().prepareAd;
        auto showAd = prepareAd ? prepareAd() : nullptr;
        ShowOverlay(makeResult_, Signal::Exit, [run = Handle(&run), showAd](Signal signal) {
            Spawn(FollowAfterAd(run, showAd, signal));
        });
    }
    void ShowFailure() override { Spawn(EndAfterFailure()); }

protected:
    Run& run;
    Handle<Routing::MainRouter> pause;  // the pause screen's router, while it is open

private:
    static Task<> FollowAfterAd(Handle<Run> run, std::function<Task<>()> showAd, Signal signal) {
        if (showAd) co_await showAd();
        run->Follow(signal);
    }

    Task<> EndAfterFailure() {
        Handle held(&run);
        co_await ExplainFailure(run.Setup().level->engine->title);
        if (pause) pause->RemoveAll();
        else run.Follow(Signal::Exit);
    }

    MakeResult makeResult_;
};

}  // namespace Vantrel::Runtimes
