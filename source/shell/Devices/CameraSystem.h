// The one camera. Behind the menus it paints the colours of the theme, which slowly take turns; a running level paints its
// own and points the camera at the rectangle in which it plays.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Camera::CameraSystem {

// After the theme.
void Initialize();

void SetTo(Color color);
void SetToAlternatingBackground();
// What was painted last: where a change of colour begins.
Color BackgroundColor();

// The rectangle, in pixels, shows the world from -1 to 1 upwards, around its origin.
void Focus(Rect rect);
// How it sees the world, as Draw::Camera has it.
Vector4 View();
void SetPostprocessing(bool isEnabled);

}  // namespace Vantrel::Camera::CameraSystem
