// What lies over a play: its numbers and the menu button, the pause screen on the dimmed level, and the count of three
// before it goes on.
#pragma once
#include "Display/RunLayout.h"
#include "Level/Play/LevelPlayRuntime.h"

namespace Vantrel::Runtimes::Level::Play {

// Dims the level behind the pause screen.
class Backdrop : public Vantrel::UI::CompositeWidget {
public:
    explicit Backdrop(Ref<bool> showsLevel) : showsLevel_(std::move(showsLevel)) {}

    Task<> Come();
    Task<> Go();
    Task<> Close(float duration);  // as a band that narrows towards the middle

protected:
    Handle<Vantrel::UI::Widget> Setup() override;

private:
    Ref<bool> showsLevel_;  // through it, for as long as this is set
    Ref<float> opacity_{0.0f};
    Ref<Vantrel::UI::WidgetTransform> place_;
};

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

class PlayDisplay : public PlayScreens {
public:
    explicit PlayDisplay(LevelPlayRuntime& play) : play_(play) {}

    void ShowDisplay() override;
    void UpdateDisplay() override { display_->Update(); }
    void HideDisplay() override;
    void ShowPause() override;
    void ShowResult() override;

private:
    void LeavePause(Signal signal);

    LevelPlayRuntime& play_;
    Handle<UI::RunLayout> display_;
    Handle<Backdrop> backdrop_;
    Handle<Countdown> countdown_;
};

}  // namespace Vantrel::Runtimes::Level::Play
