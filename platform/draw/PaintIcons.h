// The two icons with which tutorials show the player what to do, each with and without a rim.
#pragma once
#include "draw/Texture.h"

namespace Vantrel::Draw {

// One column for each icon: the hand, then the arrow. The upper square of a column has the plain shape, the lower one the
// same shape with a rim around it. In coordinates from -1 to 1 in each square, the hand's fingertip lies at (-0.275, 0.885)
// and the arrow's tip at (0, 0.775).
Handle<Texture> DrawPaintIcons();

}  // namespace Vantrel::Draw
