// Two records that place and fade a widget when it does so itself, in place of its parent's layout.
#pragma once
#include "base/Geometry.h"
#include "scene/Graphics.h"

namespace Vantrel::UI {

struct WidgetTransform {
    Vector2 anchorMin{0, 0}, anchorMax{1, 1};  // in fractions of the parent's rectangle
    Vector2 offsetMin, offsetMax;              // in canvas units, from those corners
    float scale = 1;
    float rotation = 0;            // in degrees, counter-clockwise
    Vector2 pivot{0.5f, 0.5f};     // in fractions of the own rectangle; another than the centre moves the rectangle

    void Apply(Scene::RectTransform& rect) const;
    // Places that differ by less than anybody could see are equal, so that an animation that has ended stops its effects.
    friend bool operator==(const WidgetTransform& a, const WidgetTransform& b);
};

struct WidgetGroup {
    float alpha = 1;             // multiplies the opacity of all below
    bool interactable = true;    // whether controls accept input
    bool blocksRaycasts = true;  // whether the pointer finds anything below

    void Apply(Scene::Group& group) const;
    bool operator==(const WidgetGroup&) const = default;
    // What a group looks like within another.
    friend WidgetGroup operator*(const WidgetGroup& a, const WidgetGroup& b) {
        return {a.alpha * b.alpha, a.interactable && b.interactable, a.blocksRaycasts && b.blocksRaycasts};
    }
};

}  // namespace Vantrel::UI
