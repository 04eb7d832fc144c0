// Previews for the screens that edit the game's look, and for the camera's screen.
#pragma once
#include "UI/Common/Images.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

// A picture on a plate, each tinted in a colour that is given as an HTML text. A text that is no colour hides its layer.
class ColorsPreview : public CompositeWidget {
public:
    using Picture = Dep<Handle<Draw::Texture>>;
    struct Layer {
        Dep<String> color;
        Picture texture;
    };
    Layer foreground, background;
    PROPERTY(Rect, uv, UV, 0, 0, 1, 1)  // the part of both pictures that is shown, in fractions

    auto Color(this auto& self, Dep<String> foreground, Dep<String> background) {
        self.foreground.color = std::move(foreground);
        self.background.color = std::move(background);
        return Handle(&self);
    }
    auto Texture(this auto& self, Picture foreground, Picture background) {
        self.foreground.texture = std::move(foreground);
        self.background.texture = std::move(background);
        return Handle(&self);
    }

protected:
    Handle<Widget> Setup() override;
};

// A box that shows the logo in the size and opacity chosen for an element of the game.
class UIPreview : public CompositeWidget {
public:
    UIPreview() {
        width = 568;
        height = 115.2f;
    }
    PROPERTY(Dep<float>, scale, Scale)
    PROPERTY(Dep<float>, alpha, Alpha)

protected:
    Handle<Widget> Setup() override;
};

// The live picture of a camera (video/LiveCamera.h), which the owner of this widget starts and stops.
class Webcam : public Img {
public:
    Webcam() { color = Vantrel::Color{1, 1, 1, 1}; }
};

}  // namespace Vantrel::UI::Common
