// Draws single glyphs of the fonts that layouts use.
#pragma once
#include <cstdint>
#include <vector>

namespace Vantrel::Text {

struct GlyphPicture {
    int left, top;  // of the upper left pixel, from the pen's pixel; top counts upwards
    int width = 0, height = 0;
    bool isColored = false;       // four bytes a pixel, as of an emoji; otherwise one, the coverage
    std::vector<uint8_t> pixels;  // rows from the top
};
// `size` is the font's size in pixels; `fourths` is the pen's distance from its pixel's left edge, in fourths of a pixel.
GlyphPicture DrawGlyph(int font, uint32_t index, float size, int fourths);

}  // namespace Vantrel::Text
