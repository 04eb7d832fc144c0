// The glow between the playing field and the menus: a grid of square cells over the whole screen, on which random cells
// flash and ripples spread from the centre.
#pragma once
#include <functional>

#include "base/Task.h"

namespace Vantrel::Glow::GlowSystem {

// After the canvas.
void Initialize();

// Flashes are off at first.
void EnableRandom(bool enable);
void ClearRandom();

// Gives a cell's light, 0 to 1, from the progress, the cell's distance from the centre, and the largest such distance; both
// are counted in cells. Where effects meet, the brightest is seen.
using Effect = std::function<float(float progress, float radius, float largestRadius)>;
// Ends a frame after the last one that it is seen in.
Task<> Animate(Effect effect, float duration);
Task<> AnimateIn();   // lights all cells, from the centre outwards
Task<> AnimateOut();  // and puts them out again

}  // namespace Vantrel::Glow::GlowSystem
