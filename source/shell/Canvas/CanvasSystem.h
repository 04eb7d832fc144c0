// The one canvas on which the whole interface is drawn: its units, its layers, the picture behind them, and the widgets that
// are laid out anew when the usable area changes.
#pragma once
#include "Theme/Theme.h"
#include "UI/Widget.h"

namespace Vantrel::Canvas::CanvasSystem {

// The scale is the user's setting: at 1, the screen's smaller side is 800 units long. An absent theme has no picture.
void Initialize(const Dep<float>& scale, const Dep<Theme::ThemePointer>& theme = {});

// The safe area in canvas units: what screens lay themselves out in.
const Dep<Vector2>& Size();

// The widget methods of the same names call these.
void Render(UI::Widget& widget);
void Destroy(UI::Widget& widget);
void Deactivate(UI::Widget& widget);
void Reactivate(UI::Widget& widget);

// Sets the picture behind everything; null stands for the theme's picture. It is visible only with an alpha above 0: menus
// show it faintly (ThemeSystem::BackgroundAlpha), a running level not at all.
void SetBackgroundImage(Handle<Draw::Texture> image);
void SetBackgroundAlpha(float alpha);

}  // namespace Vantrel::Canvas::CanvasSystem
