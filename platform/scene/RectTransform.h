// Where an object lies in its parent: a rectangle hung on anchors, then scaled and turned about its pivot.
#pragma once
#include "base/Geometry.h"

namespace Vantrel::Scene {

// The members are independent of each other: setting the anchors keeps the offsets, and setting the pivot moves the
// rectangle. By default, the rectangle fills the parent's.
struct RectTransform {
    Vector2 anchorMin{0, 0}, anchorMax{1, 1};  // in fractions of the parent's rectangle
    Vector2 pivot{0.5f, 0.5f};                 // in fractions of the own rectangle
    Vector2 anchoredPosition;                  // the pivot's offset from its place between the anchors
    Vector2 sizeDelta;                         // own size minus the distance between the anchors
    Vector2 scale{1, 1};
    float rotation = 0;  // in degrees, counter-clockwise

    // The offsets of the lower left and the upper right corner from their anchors.
    Vector2 OffsetMin() const { return anchoredPosition - sizeDelta * pivot; }
    Vector2 OffsetMax() const { return OffsetMin() + sizeDelta; }
    void SetOffsets(Vector2 min, Vector2 max) {
        sizeDelta = max - min;
        anchoredPosition = min + sizeDelta * pivot;
    }
};

// An object's rectangle in its own units, which count from the pivot, and how these map to the screen.
struct Placement {
    Vector2 size;  // may be negative
    Vector2 pivot;
    Affine toScreen;  // from own units to pixels, from the screen's lower left corner

    Rect LocalRect() const { return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y}; }
    // The smallest upright rectangle on the screen around all four corners.
    Rect Bounds() const;
    // Whether the pixel lies in the rectangle, as it is scaled and turned.
    bool Contains(Vector2 pixel) const;
    // Where the pixel lies in the rectangle: (0, 0) is its lower left corner, (1, 1) the upper right.
    Vector2 FractionAt(Vector2 pixel) const;
    Placement PlaceChild(const RectTransform& child) const;
};

}  // namespace Vantrel::Scene
