// The screen that the program draws on: the window, or in tests a picture of any size. All lengths are in pixels.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Display {

// Never 0.
float Width();
float Height();
// The part without notches or rounded corners, from the lower left corner; on a desktop all of it.
Rect SafeArea();

// For the window and for tests.
void SetSize(int width, int height);
void SetInsets(float left, float bottom, float right, float top);

}  // namespace Vantrel::Display
