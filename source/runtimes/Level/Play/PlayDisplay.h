// What lies over a play: its numbers and the menu button, the pause screen on the dimmed level, the count of three before it
// goes on, and at the end the screen of its result.
#pragma once
#include "Display/LevelScreens.h"
#include "Display/RunLayout.h"
#include "Level/Play/LevelPlayRuntime.h"

namespace Vantrel::Runtimes::Level::Play {

// "3", "2", "1", in equal parts of the time.
class Countdown : public UI::CompositeWidget {
public:
    Task<> Run(double duration);  // ends early when it is taken away

protected:
    Handle<UI::Widget> Setup() override;

private:
    void ShowProgress(float progress);
    Ref<Rect> uv_;
    Ref<UI::WidgetTransform> place_;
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
