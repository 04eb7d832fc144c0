// The one canvas on which the whole interface is drawn: its units, its layers, and the widgets that are laid out anew when
// the usable area changes.
#pragma once
#include "UI/Widget.h"

namespace Vantrel::Canvas::CanvasSystem {

// The scale is the user's setting: at 1 the screen is 800 units high.
void Initialize(const Dep<float>& scale);

// The safe area in canvas units: what screens lay themselves out in.
const Dep<Vector2>& Size();

// What a widget's Render, Destroy, Deactivate and Reactivate do on its layer.
void Render(UI::Widget& widget);
void Destroy(UI::Widget& widget);
void Deactivate(UI::Widget& widget);
void Reactivate(UI::Widget& widget);

}  // namespace Vantrel::Canvas::CanvasSystem
