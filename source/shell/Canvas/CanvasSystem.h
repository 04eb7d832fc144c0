// The one canvas on which the whole interface is drawn: its units, its layers, the picture behind them, and the widgets that
// are laid out anew when the usable area changes.
#pragma once
#include "Theme/Theme.h"
#include "UI/Widget.h"

namespace Vantrel::Canvas::CanvasSystem {

// The scale is the user's setting: at 1 the screen's smaller side is 800 units long. An absent theme has no picture.
void Initialize(const Dep<float>& scale, const Dep<Theme::ThemePointer>& theme = {});

// The safe area in canvas units: what screens lay themselves out in.
const Dep<Vector2>& Size();

// What a widget's Render, Destroy, Deactivate and Reactivate do on its layer.
void Render(UI::Widget& widget);
void Destroy(UI::Widget& widget);
void Deactivate(UI::Widget& widget);
void Reactivate(UI::Widget& widget);

// Behind everything lies this picture, or that of the theme when this one is null. It is only seen with an alpha above 0:
// menus show it faintly (ThemeSystem::BackgroundAlpha), a running level not at all.
void SetBackgroundImage(Handle<Draw::Texture> image);
void SetBackgroundAlpha(float alpha);

}  // namespace Vantrel::Canvas::CanvasSystem
