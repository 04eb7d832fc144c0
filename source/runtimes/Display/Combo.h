// The running combo: its number, and a caption. Both have the colours of the grade that the run would get if it ended now,
// and are animated at each change.
#pragma once
#include "Core/GameplayResult.h"
#include "Display/RunDisplay.h"

namespace Vantrel::Runtimes {

class ComboWidget : public StatWidget {
public:
    void Update() override;

protected:
    ComboWidget(const RunView& view, DisplayConfiguration configuration, float alignment)
        : StatWidget(view), alignment_(alignment), configuration_(std::move(configuration)) {}
    // Creates the values that both widgets use. Returns the opacity, which follows the animation.
    Dep<UI::WidgetGroup> Begin();

    float alignment_;
    Ref<Color> foreground_, background_;

private:
    DisplayConfiguration configuration_;
    bool showsZero_ = false;
    Ref<float> sinceChange_;
    Ref<std::optional<Core::Grade>> grade_;  // none while the combo is hidden
};

class ComboValue : public ComboWidget {
public:
    ComboValue(const RunView& view, DisplayConfiguration configuration, float alignment)
        : ComboWidget(view, std::move(configuration), alignment) {}
    void Update() override;

protected:
    Handle<UI::Widget> Setup() override;

private:
    Ref<double> number_;
};

class ComboText : public ComboWidget {
public:
    ComboText(const RunView& view, DisplayConfiguration configuration, float alignment)
        : ComboWidget(view, std::move(configuration), alignment) {}

protected:
    Handle<UI::Widget> Setup() override;
};

}  // namespace Vantrel::Runtimes
