// The lettering of the product mark, the grades, the judgments and all numbers: lines of one width with round corners. An
// outline is the same letter drawn with a wider line.
#pragma once
#include <string_view>

#include "Canvas.h"

namespace Assets {

struct Box {
    double x, y, width, height;
};

// Capitals, digits and signs fill the box with the middle of their lines. Small letters do so from their base line to
// their middle height, and reach over the box where they are taller. What a solid letter encloses is filled at once; its
// lines are added to the path.
void AddLetter(Canvas& canvas, char letter, Box box, double radius, bool solid = false);

// How much of the usual line a crowded sign takes.
double LineShare(char letter);

// How wide a small letter is, as a part of an "o".
double SmallLetterWidth(char letter);

}  // namespace Assets
