// The UI over a watched level: the numbers of a play, and controls that fade out when they are not needed.
#pragma once
#include "Display/LevelScreens.h"
#include "Display/RunLayout.h"
#include "Level/Watch/SeekBar.h"

namespace Vantrel::Runtimes::Level::Watch {

class WatchDisplay : public LevelScreens<LevelWatchRuntime, Signal> {
public:
    using LevelScreens::LevelScreens;

    void PrepareDisplay() override;
    void ShowDisplay() override;
    void UpdateDisplay() override;
    void ForgetDisplay() override { score_->Forget(); }
    void HideDisplay() override;
    void ShowPause() override;

private:
    Handle<RunLayout> MakeControls();
    Task<> LeavePause(Handle<Backdrop> backdrop, bool leaves);

    Handle<RunLayout> score_, controls_;
    Handle<UI::Widget> display_;  // both, and between them the layer that takes touches
    std::optional<ProgressGraph::Pictures> graph_;
};

}  // namespace Vantrel::Runtimes::Level::Watch
