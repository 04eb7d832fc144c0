// The seek bar of a paused run: where it stands in its music, to be dragged, or moved by milliseconds.
#pragma once
#include "Running/Runtime.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes::UI {

class Progress : public Vantrel::UI::CompositeWidget {
public:
    static constexpr float FirstTime = -2;  // where a run begins, in level time

    // The flag is true while the player seeks and wants to see the level behind the screen. `goTo` takes the run to a level time.
    Progress(Runtime& runtime, const IBgmRuntime& bgm, Ref<bool> hideBackground, Handler<float> goTo);

    static String ToText(float time);         // "1:05"
    static String ToPreciseText(float time);  // "65.000"

protected:
    Handle<Vantrel::UI::Widget> Setup() override;

private:
    void Seek(float time);
    void OnFrame(double now);
    Handle<Vantrel::UI::Widget> MakeStepButtons();

    Handle<Runtime> runtime_;
    const IBgmRuntime& bgm_;
    Ref<bool> hideBackground_;
    Handler<float> goTo_;
    bool isNarrow_;  // then the bar has a row of its own
    Ref<float> time_{0.0f};
    Ref<bool> isPrecise_{false}, hasSteps_{false};
    double lastSeek_ = 0;  // in the app's time; endless while the bar is dragged
    int pendingSteps_ = 0;  // milliseconds since the last frame
};

}  // namespace Vantrel::Runtimes::UI
