// A bar for each judged input, to be scrolled sideways. Bars go up and down from a middle line, or all up from the bottom
// while `isAbsolute` is set. Only what is in view is drawn, so a level may have any number of inputs.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

class InputGraph : public UI::CompositeWidget {
public:
    InputGraph() { height = 380; }
    struct Bar {
        float height;  // from -1 to 1
        int color = 0;  // index in `colors`
    };
    using BarOf = std::function<Bar(int input)>;
    PROPERTY(BarOf, getBar, GetBar)
    PROPERTY(std::vector<Dep<Color>>, colors, Colors, {Theme::Text::Soften})
    PROPERTY(int, barCount, BarCount)
    PROPERTY(int, inputCount, InputCount)  // how many there is room for
    PROPERTY(Dep<bool>, isAbsolute, IsAbsolute, true)

protected:
    Handle<UI::Widget> Setup() override;
};

}  // namespace Vantrel::Routes
