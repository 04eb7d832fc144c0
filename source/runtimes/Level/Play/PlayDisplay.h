// What lies over a play: its numbers and the menu button, the pause screen on the dimmed level, and the count of three
// before it goes on.
#pragma once
#include "Display/Overlay.h"
#include "Display/RunLayout.h"
#include "Level/Play/LevelPlayRuntime.h"

namespace Vantrel::Runtimes::Level::Play {

// "3", "2", "1", in equal parts of the time.
class Countdown : public Vantrel::UI::CompositeWidget {
public:
    Task<> Run(double duration);  // ends early when it is taken away

protected:
    Handle<Vantrel::UI::Widget> Setup() override;

private:
    void ShowProgress(float progress);
    Ref<Rect> uv_;
    Ref<Vantrel::UI::WidgetTransform> place_;
    Ref<Vantrel::UI::WidgetGroup> group_;
};

class PlayDisplay : public RunScreens {
public:
    explicit PlayDisplay(LevelPlayRuntime& play) : play_(play) {}

    void ShowDisplay() override;
    void UpdateDisplay() override { display_->Update(); }
    void HideDisplay() override;
    void ShowPause() override;
    void ShowResult() override;
    void ShowFailure() override;

private:
    void LeavePause(Signal signal);
    Task<> ExplainFailure();

    LevelPlayRuntime& play_;
    Handle<UI::RunLayout> display_;
    Handle<UI::Backdrop> backdrop_;
    Handle<Routing::MainRouter> pause_;  // while its screen is there
    Handle<Countdown> countdown_;
};

}  // namespace Vantrel::Runtimes::Level::Play
