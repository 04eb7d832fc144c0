// A bar for each judged input, to be scrolled sideways. Bars stand up and hang down from a middle line, or all stand on the
// bottom while `isAbsolute` is set. Only what is seen is made, so a level may have any number of inputs.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routes {

class InputGraph : public UI::CompositeWidget {
public:
    InputGraph() { height = 380; }
    struct Bar {
        float height;  // from -1 to 1
        int color = 0;  // its place in the list
    };
    using BarOf = std::function<Bar(int input)>;
    PROPERTY(BarOf, getBar, GetBar)
    PROPERTY(std::vector<Dep<Color>>, colors, Colors, {Theme::Text::Soften})
    PROPERTY(int, barCount, BarCount)
    PROPERTY(int, inputCount, InputCount)  // for how many there is room
    PROPERTY(Dep<bool>, isAbsolute, IsAbsolute, true)

protected:
    Handle<UI::Widget> Setup() override;
};

}  // namespace Vantrel::Routes
