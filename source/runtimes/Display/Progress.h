// The seek bar of a run: where it stands in its time, to be dragged, or moved by milliseconds.
//
//     New<Progress>(run, run.BgmDuration())->GoTo([&run](float time) { run.Skip(time); });
#pragma once
#include "Running/Runtime.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

class Progress : public UI::CompositeWidget {
public:
    static constexpr float FirstTime = -2;  // where a run begins, in level time

    // Up to a level time.
    Progress(Runtime& runtime, float lastTime);
    PROPERTY(Handler<float>, goTo, GoTo)  // takes the run to a level time
    PROPERTY(Action, onStart, OnStart)    // the bar is dragged from here on
    PROPERTY(Action, onEnd, OnEnd)
    PROPERTY(Ref<bool>, isSeeking, IsSeeking, false)  // true while the player seeks, and a little longer
    PROPERTY(Ref<bool>, hasSteps, HasSteps, false)    // whether there are buttons in place of the bar
    PROPERTY(Handle<UI::Widget>, button, Button)  // at the end of the row
    // Then the bar has a row of its own.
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
    double lastSeek_ = 0;  // in the app's time; endless while the bar is dragged
    int pendingSteps_ = 0;  // milliseconds since the last frame
};

}  // namespace Vantrel::Runtimes
