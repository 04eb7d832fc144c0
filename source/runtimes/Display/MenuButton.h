// The button in the corner of a display, for leaving or pausing the run. The back key presses it, too: during a run, there
// is nothing else to go back from.
#pragma once
#include "Display/RunDisplay.h"

namespace Vantrel::Runtimes {

class MenuButton : public RunWidget {
public:
    explicit MenuButton(const Runtime& run) : run_(run) {}
    void Update() override { isEnabled_.Set(IsEnabled()); }

protected:
    Handle<UI::Widget> Setup() override;
    virtual Dep<Handle<Draw::Texture>> MakeIcon() = 0;
    virtual bool IsEnabled() const { return !run_.IsPaused(); }
    virtual void Press() = 0;

private:
    const Runtime& run_;
    Ref<bool> isEnabled_{false};
};

}  // namespace Vantrel::Runtimes
