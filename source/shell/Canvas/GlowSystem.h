// The glow between the playing field and the menus: a grid of square cells over the whole screen, on which random cells
// flash and ripples spread from the centre.
#pragma once
#include <functional>

#include "base/Task.h"

namespace Vantrel::Glow::GlowSystem {

// Call it after the canvas's initialization.
void Initialize();

// Flashes are off at first.
void EnableRandom(bool enable);
void ClearRandom();

// Returns a cell's light, from 0 to 1, for the progress, the cell's distance from the centre, and the largest such
// distance; both are counted in cells. Of several effects in a cell, the brightest is shown.
using Effect = std::function<float(float progress, float radius, float largestRadius)>;
// The duration is in seconds. The task ends one frame after the last frame that shows the effect.
Task<> Animate(Effect effect, float duration);
Task<> AnimateIn();   // lights all cells, from the centre outwards
Task<> AnimateOut();  // and puts them out again

}  // namespace Vantrel::Glow::GlowSystem
