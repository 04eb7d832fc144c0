#include "scene/Graphics.h"

#include "loop/Display.h"

namespace Vantrel::Scene {

float Canvas::PixelsPerUnit(Vector2 referenceSize) {
    return std::min(Display::Width(), Display::Height()) / referenceSize.y;
}

Placement Canvas::Place() const {
    Vector2 screen{Display::Width(), Display::Height()};
    float factor = PixelsPerUnit(referenceSize);
    return {screen / factor, {0.5f, 0.5f}, {factor, 0, screen.x / 2, 0, factor, screen.y / 2}};
}

Vertex RawImage::MakeVertex(const Painter& painter, float right, float top, uint32_t tint) const {
    Rect rect = painter.Place().LocalRect();
    Vector2 pixel = painter.Place().toScreen.Map({rect.x + rect.width * right, rect.y + rect.height * top});
    return {pixel.x, pixel.y, uv.x + uv.width * right, uv.y + uv.height * top, texture ? 1.0f : 0.0f, tint};
}

void RawImage::Draw(Painter& painter) {
    uint32_t tint = painter.Tint(color);
    auto corner = [&](float right, float top) { return MakeVertex(painter, right, top, tint); };
    painter.Add(texture.Get(), {corner(0, 0), corner(0, 1), corner(1, 1), corner(1, 0)});
}

static Object* FindTarget(const Object& object, const Placement& place, Vector2 pixel) {
    if (!object.IsActive()) return nullptr;
    if (object.GetGroup() && !object.GetGroup()->blocksPointer) return nullptr;
    if (object.GetMask() && !place.Contains(pixel)) return nullptr;
    for (const Handle<Object>& child : std::views::reverse(object.Children())) {
        if (Object* found = FindTarget(*child, place.PlaceChild(child->rect), pixel)) return found;
    }
    const Graphic* graphic = object.GetGraphic();
    return graphic && graphic->isPointerTarget && place.Contains(pixel) ? &graphic->GetObject() : nullptr;
}

Object* FindTarget(const Object& root, Vector2 pixel) {
    return root.IsActiveInScene() ? FindTarget(root, root.Place(), pixel) : nullptr;
}

bool IsInteractable(const Object& object) {
    for (const Object* above = &object; above; above = above->Parent()) {
        if (above->GetGroup() && !above->GetGroup()->isInteractable) return false;
    }
    return true;
}

}  // namespace Vantrel::Scene
