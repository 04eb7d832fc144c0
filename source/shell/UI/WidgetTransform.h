// WidgetTransform places a widget instead of its parent's layout. WidgetGroup fades a widget and switches its input off.
#pragma once
#include "base/Geometry.h"
#include "scene/Graphics.h"

namespace Vantrel::UI {

struct WidgetTransform {
    Vector2 anchorMin{0, 0}, anchorMax{1, 1};  // in fractions of the parent's rectangle
    Vector2 offsetMin, offsetMax;              // in canvas units, from those corners
    float scale = 1;
    float rotation = 0;            // in degrees, counter-clockwise
    Vector2 pivot{0.5f, 0.5f};     // in fractions of the widget's rectangle; any but the centre moves it

    void Apply(Scene::RectTransform& rect) const;
    // Invisibly small differences count as equal, so that effects stop running once an animation has settled.
    friend bool operator==(const WidgetTransform& a, const WidgetTransform& b);
};

struct WidgetGroup {
    float alpha = 1;             // multiplies the opacity of the widget and all below it
    bool interactable = true;    // whether controls accept input
    bool blocksRaycasts = true;  // whether the pointer can hit the widget or anything below it

    void Apply(Scene::Group& group) const;
    bool operator==(const WidgetGroup&) const = default;
    // The combined effect of nested groups.
    friend WidgetGroup operator*(const WidgetGroup& a, const WidgetGroup& b) {
        return {a.alpha * b.alpha, a.interactable && b.interactable, a.blocksRaycasts && b.blocksRaycasts};
    }
};

}  // namespace Vantrel::UI
