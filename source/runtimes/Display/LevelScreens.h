// What lies over a level whether it is played or watched: the screen of its result at the end, and why it ends when the engine
// has failed. Displays and pauses are each kind's own.
#pragma once
#include "Display/Overlay.h"
#include "Routing/Screens.h"
#include "Running/RunScreens.h"

namespace Vantrel::Runtimes {

template <class Run, class Signal> class LevelScreens : public RunScreens {
public:
    // Screens lie above this part, so who makes the run says what shows its result.
    using MakeResult = std::function<Handle<Routing::StepRoute<Signal>>()>;
    LevelScreens(Run& shown, MakeResult makeResult) : run(shown), makeResult_(std::move(makeResult)) {}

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
    Handle<Routing::MainRouter> pause;  // while its screen is there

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
