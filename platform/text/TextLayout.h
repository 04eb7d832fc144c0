// Breaks a text into lines and places its characters, in any script and direction. All lengths are multiples of the font's
// size, so that one layout serves every size, and line breaks never depend on the window. Layouts are cached: asking again
// for the same text is cheap.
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

// The same for all scripts, so that a text keeps its place when its language changes.
constexpr float LineHeight = 1.2f;
constexpr float Baseline = 0.96f;  // below the top of its line

struct TextLayout {
    struct Glyph {
        int font;  // for GlyphPictures.h
        uint32_t index;
        Vector2 pen;
    };
    struct Line {
        int firstCharacter, firstGlyph;
        float width;
        bool isRightToLeft;  // as its paragraph; single words may run the other way
    };
    struct Character {
        float x, width;  // x is its left edge, whatever the direction
        bool isRightToLeft;
    };
    std::vector<Line> lines;  // at least one
    std::vector<Glyph> glyphs;
    std::vector<Character> characters;
    float width = 0;      // of the longest line
    bool isWrapped = false;
    bool isWhole = true;  // whether the text was laid out to its end

    // For rounding errors, since widths are sums of floats: a text must fit into the width that it was measured to have.
    static constexpr float Tolerance = 0.002f;
    // Whether the layout would be the same for this width.
    bool Suits(float room) const { return isWhole && !isWrapped && width <= room + Tolerance; }
};

struct TextBounds {
    float width = std::numeric_limits<float>::infinity();  // lines are wrapped here
    int lines = std::numeric_limits<int>::max();           // further lines may be left out of the layout
    bool breaksWords = true;  // otherwise a word that is too long for a line runs past its end

    bool operator==(const TextBounds&) const = default;
};
std::shared_ptr<const TextLayout> LayOut(const String& text, FontStyle style = {}, const TextBounds& bounds = {});

// Han characters look different in each country. If a text does not show which language it is in, it takes the forms of this
// one, given as "ja", "ko", "zh-CN", "zht" or the like.
void SetLanguage(std::string_view code);

// Whether the text's first letter belongs to a script that is written from right to left.
bool RunsToTheLeft(std::string_view text);

// Where the caret may stand, and where words begin and end: one entry for each character and one for the text's end.
struct TextStop {
    bool isCaretStop = false, isWordStart = false, isWordEnd = false;
    // Backspace deletes only the last character, not the whole letter: in Thai or Hindi, each vowel and tone has its own key.
    bool deletesOne = false;
};
std::vector<TextStop> FindStops(std::string_view text);

}  // namespace Vantrel::Text
