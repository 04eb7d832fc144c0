// Shapes that every game draws in its own colours.
#pragma once
#include "Pictures.h"

namespace Content {

// A ring of light, and a round light that fades outwards.
Shade Circle(Color color);
Shade Light(Color color, double opacity);

Shade Arrow(Color color);
Shade Plain(Color color, double opacity);

// The parts of a road to the horizon: its ground between two edges, two marks for places on it, and the line across.
Shade Way(Color ground, Color light, Color edge);
Shade Beam(Color color);
Shade Seam(Color color);
Shade Line(Color color);
// The band on the road that a finger follows.
Shade Band(Color color, double inside);

}  // namespace Content
