// Pictures, icons and plain rectangles, none of which takes the pointer.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/NativeWidget.h"

namespace Vantrel::UI::Common {

// A tinted texture, or without a texture a plain rectangle in that colour.
class Img : public NativeWidget {
public:
    PROPERTY(Dep<Handle<Draw::Texture>>, texture, Texture)
    PROPERTY(Dep<Rect>, uv, UV, Rect{0, 0, 1, 1})  // the part that is shown, in fractions
    PROPERTY(Dep<Vantrel::Color>, color, Color, Theme::Text::Normal)
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

// A rectangle in one colour.
class Bg : public NativeWidget {
public:
    PROPERTY(Dep<Vantrel::Color>, color, Color)
    PROPERTY(bool, maskable, Maskable)

protected:
    Handle<Scene::Object> Build() override;
    void Bind() override;
};

}  // namespace Vantrel::UI::Common
