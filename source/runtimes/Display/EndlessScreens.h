// The UI over a preview or a tutorial: the elements that its scripts have placed, among them a button to leave, and a pause
// screen that offers the same. That screen opens when the window loses focus; in debug mode, the button opens it.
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

    // The entries for the debug section of the pause screen.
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
