// The only camera. Behind the menus, its background changes slowly between the theme's colours. A running level sets a
// colour of its own, and points the camera at the rectangle in which it plays.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Camera::CameraSystem {

// Call it after the theme's initialization.
void Initialize();

void SetTo(Color color);
void SetToAlternatingBackground();
// The colour that was painted last, from which a change of colour can start.
Color BackgroundColor();

// Shows the world's origin in the middle of the rectangle, which is in pixels; its lower edge is at -1, its upper edge at 1.
void Focus(Rect rect);
// From world coordinates to the picture: factors and offsets, as in Draw::Camera.
Vector4 View();
void SetPostprocessing(bool isEnabled);

}  // namespace Vantrel::Camera::CameraSystem
