// Breaks a text into lines and places its characters, in any script and direction. Lengths are canvas units, so the lines
// never depend on the window. Layouts are remembered: asking again for the same text is cheap.
//
// x counts from the left end of a line, y upwards from its baseline. Characters are counted as in Characters.h.
#pragma once
#include <cstdint>
#include <limits>
#include <memory>
#include <vector>

#include "base/Geometry.h"
#include "base/String.h"

namespace Vantrel::Text {

enum class FontStyle { Normal, Bold, Italic, BoldAndItalic };

struct Font {
    int size = 32;
    FontStyle style = FontStyle::Normal;

    // The same for all scripts, so that a text keeps its place when its language changes.
    float LineHeight() const { return size * 1.2f; }
    float Baseline() const { return size * 0.96f; }  // below the top of its line
    bool operator==(const Font&) const = default;
};

struct TextLayout {
    struct Glyph {
        int font;  // for GlyphPictures.h
        uint32_t index;
        Vector2 pen;
    };
    struct Line {
        int firstCharacter, firstGlyph;
        float width;
    };
    struct Character {
        float x, width;  // from its left edge, in either direction
        bool isRightToLeft;
    };
    std::vector<Line> lines;  // at least one
    std::vector<Glyph> glyphs;
    std::vector<Character> characters;
    float width = 0;      // of the longest line
    bool isWrapped = false;
    bool isWhole = true;  // whether the text was laid out to its end
};

struct TextBounds {
    float width = std::numeric_limits<float>::infinity();  // lines are wrapped here
    // What lies below may be left out of the layout.
    float height = std::numeric_limits<float>::infinity();
    bool breaksWords = true;  // otherwise a word that is too long for a line runs past its end

    bool operator==(const TextBounds&) const = default;
};
std::shared_ptr<const TextLayout> LayOut(const String& text, Font font, const TextBounds& bounds = {});

// Han characters look different in each country. Texts that do not show where they come from take the forms of this
// language, given as "ja", "ko", "zh-CN" or the like.
void SetLanguage(std::string_view code);

// Where the caret may stand, and where words begin and end: one entry for each character and one for the text's end.
struct TextStop {
    bool isCaretStop = false, isWordStart = false, isWordEnd = false;
};
std::vector<TextStop> FindStops(std::string_view text);

}  // namespace Vantrel::Text
