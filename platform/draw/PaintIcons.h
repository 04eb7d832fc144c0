// The two icons with which tutorials show what to do, in two layers.
#pragma once
#include "draw/Texture.h"

namespace Vantrel::Draw {

// A column for each icon, the hand and the arrow; above its shape, below the same shape with a rim around it. The hand's
// fingertip lies at (-0.275, 0.885) and the arrow's tip at (0, 0.775) of squares from -1 to 1.
Handle<Texture> DrawPaintIcons();

}  // namespace Vantrel::Draw
