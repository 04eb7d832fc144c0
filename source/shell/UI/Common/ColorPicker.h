// Edits a colour that is stored as an HTML text: a ring for the hue, in it a triangle for the saturation and the brightness,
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
    enum class Part { None, Ring, Triangle, Bar };  // the part that is being dragged

    Handle<Widget> MakeWheel();
    Handle<Widget> MakeBar();
    Part FindPart(Vector2 pixel) const;
    void Move(Vector2 pixel);

    Dep<Color> color_;
    Ref<Hsv> hsv_;     // kept apart from the text, in which greys lose their hue, and black its saturation, too
    String lastText_;  // the value as this widget last wrote it; null once others have changed it
    Part draggedPart_ = Part::None;
    Handle<Img> wheel_, bar_;
    Handle<Div> triangle_;
};

}  // namespace Vantrel::UI::Common
