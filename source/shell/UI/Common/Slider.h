// Sliders choose a value between two ends. They store no value: they show the fraction that they are given, and report the
// one that the user asks for.
#pragma once
#include "UI/Common/Containers.h"
#include "UI/Common/Control.h"

namespace Vantrel::UI::Common {

// The track alone, also used to seek in a run.
class SliderBody : public Control {
public:
    SliderBody() : Control(Size::Full, 60) {}
    PROPERTY(Dep<float>, percentage, Percentage)
    PROPERTY(Action, onStart, OnStart)
    PROPERTY(Action, onEnd, OnEnd)
    PROPERTY(Handler<float>, onSlide, OnSlide)  // the fraction under the finger, on the press and on every move

protected:
    Handle<Widget> Setup() override;

private:
    void Slide(Vector2 pixel);

    Handle<Div> track_;
};

// A track with an arrow button at each end, which keeps stepping while it is held.
class Slider : public Control {
public:
    Slider() : Control(Size::Full, 60) {}
    PROPERTY(Dep<float>, percentage, Percentage)
    PROPERTY(Handler<float>, onSlide, OnSlide)
    PROPERTY(Action, onIncrease, OnIncrease)
    PROPERTY(Action, onDecrease, OnDecrease)

protected:
    Handle<Widget> Setup() override;
};

}  // namespace Vantrel::UI::Common
