// The lettering of the product mark, the grades, the judgments and all numbers: lines of one width with round corners. An
// outline is the same letter drawn with a wider line.
#pragma once
#include <string_view>

#include "Canvas.h"

namespace Assets {

struct Box {
    double x, y, width, height;
};

// Adds the letter's lines to the path, so that their middles, not their outer edges, touch the box. Small letters fill it
// from their base line to the height of an "x"; taller ones reach above it. Areas that a solid letter encloses are filled
// at once.
void AddLetter(Canvas& canvas, char letter, Box box, double radius, bool solid = false);

// The width of the letter's line, as a part of the usual one: crowded signs have thinner lines.
double LineShare(char letter);

// The width of a small letter, as a part of that of an "o".
double SmallLetterWidth(char letter);

}  // namespace Assets
