// Widgets that show plain text: markup is not interpreted. A changed text or colour shows at once, so a new language or
// theme reaches every screen without rebuilding it.
#pragma once
#include "Theme/ThemeSystem.h"
#include "UI/NativeWidget.h"
#include "text/ShownText.h"

namespace Vantrel::UI::Common {

struct TextSettings {
    PROPERTY(Dep<String>, text, Text)
    PROPERTY(Dep<Vantrel::Color>, color, Color, Theme::Text::Normal)
    PROPERTY(int, fontSize, FontSize, 32)
    PROPERTY(Vantrel::Text::FontStyle, fontStyle, FontStyle)
    PROPERTY(Vantrel::Text::Anchor, alignment, Alignment)
    PROPERTY(bool, maskable, Maskable)
    // Whether the text gets smaller if there is too little room, as in a Lbl.
    PROPERTY(bool, shrinks, Shrinks)
};

class TextWidget : public NativeWidget, public TextSettings {
protected:
    void Bind() override;
    Text::ShownText& Shown() const { return *GetObject().Get<Vantrel::Text::ShownText>(); }
};

// A label in a given rectangle; its text shrinks, down to half its size, until it fits.
class Lbl : public TextWidget {
public:
    Lbl() { alignment = Vantrel::Text::Anchor::MiddleCenter; }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Vantrel::Text::ShownText>("Lbl"); }
    void Bind() override;
};

// One line, as wide as its text.
class TxtH : public TextWidget {
public:
    TxtH() { width = Size::Preferred; }
    float GetPreferredWidth(float height) override;

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Vantrel::Text::ShownText>("TxtH"); }
    void Bind() override;
};

// Wrapped text, as high as its lines. If it may shrink, it asks only for the height that it needs at half its size.
class TxtV : public TextWidget {
public:
    TxtV() { height = Size::Preferred; }
    float GetPreferredHeight(float width) override;

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Vantrel::Text::ShownText>("TxtV"); }
    void Bind() override;
};

// One line that may run past its rectangle, on the side opposite to its alignment.
class OverflowH : public TextWidget {
public:
    OverflowH() {
        alignment = Vantrel::Text::Anchor::MiddleLeft;
        maskable = true;
    }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create<Vantrel::Text::ShownText>("OverflowH"); }
    void Bind() override;
};

}  // namespace Vantrel::UI::Common
