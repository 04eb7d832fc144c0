// The components of the interface's objects: the canvas, what is drawn on it, and what fades and clips a whole subtree.
#pragma once
#include "base/Geometry.h"
#include "draw/Texture.h"
#include "scene/Object.h"
#include "scene/Painter.h"

namespace Vantrel::Scene {

// Makes its object cover the whole screen. The screen's shorter side is as many units long as the reference size is high:
// what fits on a wide screen also fits on one that is higher than wide.
class Canvas : public Component {
public:
    Vector2 referenceSize{1422, 800};
    static float PixelsPerUnit(Vector2 referenceSize);
    Placement Place() const;
};

// Something that is drawn in the rectangle of its object.
class Graphic : public Component {
public:
    Color color{1, 1, 1, 1};
    bool isPointerTarget = true;  // catches the pointer, however transparent it is
    bool isMaskable = true;       // masks above it clip it

    virtual void Draw(Painter& painter) = 0;
};

// A picture, or without a texture a plain rectangle. A class that derives from it may draw other quads in its place.
class RawImage : public Graphic {
public:
    Handle<Draw::Texture> texture;
    Rect uv{0, 0, 1, 1};  // the part of the texture that is shown, in fractions

    void Draw(Painter& painter) override;

protected:
    // The vertex at these fractions of the rectangle's size, with the matching point of the texture.
    Vertex MakeVertex(const Painter& painter, float right, float top, uint32_t tint) const;
};

// Applies to its object and all below it; the effects of nested groups combine.
class Group : public Component {
public:
    float alpha = 1;              // multiplies the opacity; hit tests ignore it
    bool isInteractable = true;   // whether controls accept input; they catch the pointer all the same
    bool blocksPointer = true;    // if false, hit tests skip the whole subtree
};

// Clips all that is below its object to the object's rectangle, as it is scaled and turned; the pointer finds nothing
// outside either. The object's own graphic is not shown.
class Mask : public Component {};

// The front-most active pointer target under the pixel, or null.
Object* FindTarget(const Object& root, Vector2 pixel);
// False when a group around the object has taken input away from its controls.
bool IsInteractable(const Object& object);

}  // namespace Vantrel::Scene
