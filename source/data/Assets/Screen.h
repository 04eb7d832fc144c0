// The display, as the rest of the program sees it: its size, its refresh rates, and staying awake.
#pragma once
#include <vector>

#include "base/Geometry.h"

namespace Vantrel::Screen {

// In pixels.
float Width();
float Height();
Rect SafeArea();

// The rates that the display offers, the highest first; empty if it does not tell.
std::vector<float> RefreshRates();
// 0 stands for the display's own rate.
void SetFps(float fps);

// Keeps the screen on as long as there have been more calls with true than with false.
void NeverSleep(bool neverSleep);
void AutoRotation(bool autoRotation);

}  // namespace Vantrel::Screen
