// The display, as the rest of the program sees it: its size, its refresh rates, and staying awake.
#pragma once
#include <vector>

#include "base/Geometry.h"

namespace Vantrel::Screen {

// In pixels.
float Width();
float Height();
Rect SafeArea();

// The rates that the display offers, the highest first; none when it does not tell.
std::vector<float> RefreshRates();
// 0 stands for the display's own rate.
void SetFps(float fps);

// Each true asks for a screen that stays on, until as many false have followed.
void NeverSleep(bool neverSleep);
void AutoRotation(bool autoRotation);

}  // namespace Vantrel::Screen
