#include "UI/WidgetTransform.h"

namespace Vantrel::UI {

// Sets the pivot last: the offsets assume a pivot in the centre, and layouts rely on the shift that any other pivot causes.
void WidgetTransform::Apply(Scene::RectTransform& rect) const {
    rect.pivot = {0.5f, 0.5f};
    rect.anchorMin = anchorMin;
    rect.anchorMax = anchorMax;
    rect.SetOffsets(offsetMin, offsetMax);
    rect.scale = {scale, scale};
    rect.rotation = rotation;
    rect.pivot = pivot;
}

static bool AreClose(Vector2 a, Vector2 b) {
    Vector2 difference = a - b;
    return difference.x * difference.x + difference.y * difference.y < 9.9999994e-11f;
}

bool operator==(const WidgetTransform& a, const WidgetTransform& b) {
    return AreClose(a.pivot, b.pivot) && AreClose(a.anchorMin, b.anchorMin) && AreClose(a.anchorMax, b.anchorMax)
        && AreClose(a.offsetMin, b.offsetMin) && AreClose(a.offsetMax, b.offsetMax) && a.scale == b.scale
        && a.rotation == b.rotation;
}

void WidgetGroup::Apply(Scene::Group& group) const {
    group.alpha = alpha;
    group.isInteractable = interactable;
    group.blocksPointer = blocksRaycasts;
}

}  // namespace Vantrel::UI
