// The recipes of the pictures that the catalogue lists.
#pragma once
#include <functional>
#include <string>
#include <string_view>

#include "Canvas.h"

namespace Assets {

// A part of an icon, drawn on a square of 24 units: a glyph of Material Icons by its name, or anything else.
struct Layer {
    std::function<void(Canvas&)> draw;

    Layer(const char* glyph, double size = 24, double degrees = 0);
    Layer(std::function<void(Canvas&)> drawn) : draw(std::move(drawn)) {}
};
Image Icon(std::initializer_list<Layer> layers);

inline Layer Larger(const char* glyph) { return {glyph, 32}; }
inline Layer Turned(const char* glyph, double degrees) { return {glyph, 24, degrees}; }
Layer Brand(const char* character);  // a glyph of Font Awesome
Layer CornerArrows();
Layer Crown();
Layer Fish();
Layer Hat();
Layer Triangle(bool up, double tone = 1);
// The parts of the sorting icons: an arrow on the left, and what is sorted beside it, from the top down.
Layer SortArrow(bool up);
Layer Pair(char first, char second);
Layer Bars(bool growing);

// Lettering. Words and capitals are 90 units high; a capital is also 90 units wide.
Image Capital(char letter);
Image Word(std::string_view letters);
Image ProductMark(bool sign, bool name);
Image ProgramIcon();

enum Weight { Regular, Bold };
enum Outline { NoOutline, ThinOutline, NormalOutline };
Image Digits(Weight weight, Outline outline);       // ten columns and two rows of 75 x 100 units
Image JudgmentWords(Outline outline);               // four rows of seven letters, 100 units each way
Image ErrorMarks(Outline outline);                  // four rows of five
Image ComboCaption(Outline outline);                // one row of five

Image Disc();
Image Ring(double width);  // on a square of 80 units
Image HalfDisc();          // the upper half

Image AlphaBar();
Image TriangleOfHue();
Image TriangleOfGreys();
Image HueWheel();

Image TitleBackdrop();
Image Waveform();

}  // namespace Assets
