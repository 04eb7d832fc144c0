// What lies over a run that goes on until it is left: the elements that its scripts have placed, among them a button that leaves
// it, and a pause screen whose only choice is the same. Players get there when they look away, developers by that button.
#pragma once
#include "Debugging/ScriptRows.h"
#include "Display/RunLayout.h"
#include "Running/EndlessRuntime.h"

namespace Vantrel::Runtimes {

class EndlessScreens : public RunScreens {
public:
    EndlessScreens(EndlessRuntime& run, String engineTitle) : run_(run), engineTitle_(std::move(engineTitle)) {}

    void ShowDisplay() override;
    void UpdateDisplay() override { display_->Update(); }
    void HideDisplay() override;
    void ShowPause() override;
    void ShowResult() override {}
    void ShowFailure() override;

    // For the developers' part of the pause screen.
    virtual std::vector<Routes::DebugEntry> MakeDebugEntries() = 0;

protected:
    virtual std::vector<RunElement> MakeElements() = 0;
    RunElement MakeMenu() const;

private:
    EndlessRuntime& run_;
    String engineTitle_;
    Handle<RunLayout> display_;
};

}  // namespace Vantrel::Runtimes
