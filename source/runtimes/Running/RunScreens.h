// The UI over a run, and the system that keeps it up to date.
#pragma once
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

class RunScreens : public Owner {
public:
    virtual void PrepareDisplay() {}   // once, when the run has been prepared
    virtual void ShowDisplay() = 0;    // at every start
    virtual void UpdateDisplay() = 0;  // whenever the run has moved on, or time has jumped
    virtual void ForgetDisplay() {}    // clears what is still shown from before a jump
    virtual void HideDisplay() = 0;
    virtual void ShowPause() = 0;
    virtual void ShowResult() = 0;
    virtual void ShowFailure() = 0;  // the run was stopped, since its scripts used too much time or memory
};

class DisplaySystem : public System {
public:
    // `screens` is null for a run without a display. Set `worksInPauses` if the display also changes during a pause.
    DisplaySystem(const Runtime& runtime, const Handle<RunScreens>& screens, bool worksInPauses = false)
        : runtime_(runtime), screens_(screens), worksInPauses_(worksInPauses) {}

    void Start() override { Call(&RunScreens::ShowDisplay); }
    void Pause() override { Call(&RunScreens::UpdateDisplay); }
    void Skip(float, float) override {
        Call(&RunScreens::ForgetDisplay);
        Call(&RunScreens::UpdateDisplay);
    }
    void Replay() override { Call(&RunScreens::UpdateDisplay); }
    void Update() override {
        if (worksInPauses_ || !runtime_.IsPaused()) Call(&RunScreens::UpdateDisplay);
    }
    void Stop() override { Call(&RunScreens::HideDisplay); }

protected:
    void Call(void (RunScreens::*method)()) {
        if (screens_) ((*screens_).*method)();
    }

private:
    const Runtime& runtime_;
    const Handle<RunScreens>& screens_;
    bool worksInPauses_;
};

}  // namespace Vantrel::Runtimes
