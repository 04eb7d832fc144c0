// Shapes that every game draws in its own colours.
#pragma once
#include "Pictures.h"

namespace Content {

// A ring of light, and a round light that fades outwards.
Shade Circle(Color color);
Shade Light(Color color, double opacity);

Shade Arrow(Color color);
Shade Plain(Color color, double opacity);

// Of a road to the horizon: its ground between two edges, what marks a place on it, and the line across.
Shade Way(Color ground, Color light, Color edge);
Shade Beam(Color color);
Shade Seam(Color color);
Shade Line(Color color);
// What a finger follows there.
Shade Band(Color color, double inside);

}  // namespace Content
