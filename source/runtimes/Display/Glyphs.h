// Numbers that may change in every frame of a run. They are rows of cells that show parts of one packaged picture, so a new
// digit only selects another part, and no widget is made.
#pragma once
#include <vector>

#include "Theme/ThemeSystem.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

// A glyph or a word in two layers: its outline and, over it, its fill.
class UIImg : public UI::CompositeWidget {
public:
    PROPERTY(Handle<Draw::Texture>, foregroundTexture, ForegroundTexture)
    PROPERTY(Handle<Draw::Texture>, backgroundTexture, BackgroundTexture)
    PROPERTY(Dep<Color>, foregroundColor, ForegroundColor)
    PROPERTY(Dep<Color>, backgroundColor, BackgroundColor)
    PROPERTY(Dep<Rect>, uv, UV)

protected:
    Handle<UI::Widget> Setup() override;
};

// The cells of the picture.
enum Glyph { Digit0 = 0, Point = 10, Percent, Plus, Minus, Colon };

// How a number is written. Each format returns glyphs from right to left, and cuts off digits instead of rounding.
using NumberFormat = std::vector<int> (*)(double value);
std::vector<int> IntegerText(double value);        // negative numbers become 0
std::vector<int> PercentageText(double value);     // 0.123 is "12.3%"
std::vector<int> SignedIntegerText(double value);  // "+12"
std::vector<int> TimeText(double value);           // seconds as "1:05"

// Turns an alignment into a fraction of the width: below 0 is the left edge, above 0 the right one, 0 the middle.
inline float GetSide(float alignment) { return alignment > 0 ? 1 : alignment < 0 ? 0 : 0.5f; }

// A number in a row of cells, each 75 units wide and 100 high.
class MonoText : public UI::CompositeWidget {
public:
    static constexpr float GlyphWidth = 75, GlyphHeight = 100;

    PROPERTY(Dep<double>, value, Value)
    PROPERTY(NumberFormat, format, Format)
    PROPERTY(float, alignment, Alignment)
    PROPERTY(int, bufferLength, BufferLength)  // cells made in advance
    PROPERTY(Dep<Color>, foregroundColor, ForegroundColor, Theme::Text::Normal)
    PROPERTY(Dep<Color>, backgroundColor, BackgroundColor, Theme::Main::Surface)
    PROPERTY(bool, bold, Bold)
    PROPERTY(bool, thin, Thin)  // the outline

protected:
    Handle<UI::Widget> Setup() override;

private:
    struct Cell {
        Ref<UI::WidgetTransform> place;
        Ref<Rect> uv;
    };
    void Show(double now);
    void Arrange(int length);
    Handle<UI::Widget> MakeCell();

    Handle<UI::Widget> root_;
    std::vector<Cell> cells_;  // from the right
    int length_ = -1;
};

// The opacity of a metric's bar. It pulses once a second, beginning with each change, unless the user has turned that off.
Dep<UI::WidgetGroup> GetMetricGroup(const Dep<float>& secondsSinceChange);

}  // namespace Vantrel::Runtimes
