// The UI over a play: its numbers and the menu button, the pause screen over the dimmed level, the countdown before the play
// goes on, and the result screen at the end.
#pragma once
#include "Display/LevelScreens.h"
#include "Display/RunLayout.h"
#include "Level/Play/LevelPlayRuntime.h"

namespace Vantrel::Runtimes::Level::Play {

// Shows "3", "2" and "1", each for a third of the duration.
class Countdown : public UI::CompositeWidget {
public:
    Task<> Run(double duration);  // ends early if the widget is destroyed

protected:
    Handle<UI::Widget> Setup() override;

private:
    void ShowProgress(float progress);
    Ref<Rect> uv_;
    Ref<UI::WidgetTransform> transform_;
    Ref<UI::WidgetGroup> group_;
};

class PlayDisplay : public LevelScreens<LevelPlayRuntime, Signal> {
public:
    using LevelScreens::LevelScreens;

    void ShowDisplay() override;
    void UpdateDisplay() override { display_->Update(); }
    void HideDisplay() override;
    void ShowPause() override;

private:
    void LeavePause(Signal signal);

    Handle<RunLayout> display_;
    Handle<Backdrop> backdrop_;
    Handle<Countdown> countdown_;
};

}  // namespace Vantrel::Runtimes::Level::Play
