#include "scene/RectTransform.h"

namespace Vantrel::Scene {

Rect Placement::Bounds() const {
    Rect rect = LocalRect();
    Vector2 a = toScreen.Map(rect.Min()), b = toScreen.Map({rect.x, rect.y + rect.height});
    Vector2 c = toScreen.Map(rect.Max()), d = toScreen.Map({rect.x + rect.width, rect.y});
    return Rect::FromCorners({std::min({a.x, b.x, c.x, d.x}), std::min({a.y, b.y, c.y, d.y})},
        {std::max({a.x, b.x, c.x, d.x}), std::max({a.y, b.y, c.y, d.y})});
}

bool Placement::Contains(Vector2 pixel) const { return LocalRect().Contains(toScreen.Inverse().Map(pixel)); }

Vector2 Placement::FractionAt(Vector2 pixel) const { return pivot + toScreen.Inverse().Map(pixel) / size; }

Placement Placement::PlaceChild(const RectTransform& child) const {
    Vector2 span = child.anchorMax - child.anchorMin;
    Vector2 pivotPlace = (child.anchorMin + span * child.pivot - pivot) * size + child.anchoredPosition;
    Affine placed = toScreen * Affine::Move(pivotPlace);
    if (child.rotation != 0) placed = placed * Affine::Rotate(child.rotation);
    return {size * span + child.sizeDelta, child.pivot, placed * Affine::Scale(child.scale)};
}

}  // namespace Vantrel::Scene
