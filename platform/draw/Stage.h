// The picture of a frame: what the camera sees, and the interface over it. It is drawn on the window, or without a display
// on a picture of its own.
#pragma once
#include "draw/Material.h"
#include "draw/Mesh.h"
#include "draw/Picture.h"
#include "scene/Object.h"

namespace Vantrel::Draw {

// Looks straight at the world's plane. Several pixels of the world's picture may become one of the screen; the interface
// is always drawn at the screen's own size.
class Camera : public Scene::Component {
public:
    float size = 1;  // half the height of what it sees, in world units
    Vector2 position;
    Color clearColor{0, 0, 0, 1};
    float renderScale = 1;
    int samples = 1;  // 4 smooths the edges of meshes
    bool hasPostprocessing = false;  // for effects on the finished picture; none is packaged

    // From the world to the picture, which reaches from -1 to 1: factors and offsets.
    Vector4 View() const;
};

// Called once for each frame that is drawn, before it is: whoever draws meshes hands them over now, in every frame. Ends with
// the current lifetime; gives the number of its entry there, to end it earlier.
int BeforeEachFrame(Action beginRendering);

// For this frame only. Materials know their order: backgrounds, skins, particles, paint; within it, first come, first drawn.
void DrawMesh(Handle<Mesh> mesh, const Matrix4x4& place, Handle<Material> material);

// For a large picture that will be so many pixels wide, before it is first drawn: smoothing it costs more than all else without
// a graphics card, and is seen only where it shrinks to less than half.
void FitTo(float width, Texture& picture);

// For the frame loop: draws the objects "Camera" and "Canvas". Gives false, and draws nothing, when the picture would be the
// same as the one before.
bool DrawFrame();
// The next picture is drawn in any case: the window has lost the one before.
void ForgetFrame();
Picture ReadFrame();

}  // namespace Vantrel::Draw
