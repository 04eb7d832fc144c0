// The screen that the program draws on: the window, or in tests a picture of any size. All lengths are in pixels.
#pragma once
#include <vector>

#include "base/Geometry.h"

namespace Vantrel::Display {

// Never 0.
float Width();
float Height();
// The part without notches or rounded corners, measured from the lower left corner; on a desktop, all of it.
Rect SafeArea();

// A running level cannot change its size. While the size is held, a window of another size shows the whole picture,
// scaled to fit, with black bars beside it.
void HoldSize(bool hold);
Rect PlaceInWindow();  // where the picture lies, in the window's pixels

// Of the window's display, in frames per second. If it reports none, these return 120 and an empty list.
float RefreshRate();
const std::vector<float>& RefreshRates();

// Whether the display stays on without any input.
void KeepAwake(bool keepAwake);
bool IsKeptAwake();

// Whether the picture may turn with the device. A desktop never turns it, so this is only remembered.
void AllowRotation(bool allow);
bool IsRotationAllowed();

// For the window and for tests.
Vector2 WindowSize();
void SetSize(int width, int height);
void SetInsets(float left, float bottom, float right, float top);
void SetRefreshRates(float current, std::vector<float> supported);

}  // namespace Vantrel::Display
