// The seek bar of a run. It shows the time, and can be dragged or moved by milliseconds.
//
//     New<Progress>(run, run.BgmDuration())->GoTo([&run](float time) { run.Skip(time); });
#pragma once
#include "Running/Runtime.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

class Progress : public UI::CompositeWidget {
public:
    static constexpr float FirstTime = -2;  // where a run begins, in level time

    // The bar ends at `lastTime`, in level time.
    Progress(Runtime& runtime, float lastTime);
    PROPERTY(Handler<float>, goTo, GoTo)  // takes the run to a level time
    PROPERTY(Action, onStart, OnStart)    // when a drag begins
    PROPERTY(Action, onEnd, OnEnd)
    PROPERTY(Ref<bool>, isSeeking, IsSeeking, false)  // true while the player seeks, and a little longer
    PROPERTY(Ref<bool>, hasSteps, HasSteps, false)    // whether step buttons replace the bar
    PROPERTY(Handle<UI::Widget>, button, Button)  // at the end of the row
    // If it is narrow, the widget has two rows, with the bar in the second.
    auto Narrow(this auto& self, bool value) {
        self.isNarrow_ = value;
        return self.Height(value ? 140 : 60);
    }

    static String ToText(float time);         // "1:05"
    static String ToPreciseText(float time);  // "65.000"

protected:
    Handle<UI::Widget> Setup() override;

private:
    void Seek(float time);
    void OnFrame(double now);
    Handle<UI::Widget> MakeBar();
    Handle<UI::Widget> MakeStepButtons();

    Handle<Runtime> runtime_;
    float lastTime_;
    bool isNarrow_ = false;
    Ref<float> time_{0.0f};
    Ref<bool> isPrecise_{false};
    double lastSeek_ = 0;  // in the app's time; infinite while the bar is dragged
    int pendingSteps_ = 0;  // milliseconds to move by in the next frame
};

}  // namespace Vantrel::Runtimes
