// Edits a colour that is held as an HTML text: a ring for the hue, in it a triangle for the saturation and the brightness,
// and beside them a bar for the opacity.
#pragma once
#include "UI/Common/Containers.h"
#include "UI/Common/Control.h"
#include "UI/Common/Images.h"
#include "Values/HtmlColor.h"

namespace Vantrel::UI::Common {

class ColorPicker : public Control {
public:
    ColorPicker() : Control(420, 360) {}
    PROPERTY(Ref<String>, value, Value)

protected:
    Handle<Widget> Setup() override;

private:
    enum class Part { None, Ring, Triangle, Bar };  // what the finger has hold of

    Handle<Widget> MakeWheel();
    Handle<Widget> MakeBar();
    Part FindPart(Vector2 pixel) const;
    void Move(Vector2 pixel);

    Dep<Color> color_;
    Ref<Hsv> hsv_;     // kept apart, since greys have no hue, and black nothing at all
    String lastText_;  // that was written here, not by others
    Part held_ = Part::None;
    Handle<Img> wheel_, bar_;
    Handle<Div> triangle_;
};

}  // namespace Vantrel::UI::Common
