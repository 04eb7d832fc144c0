// Draws each frame: what the camera sees, and the interface over it. The picture goes to the window, or without a display
// stays in a surface of its own.
#pragma once
#include "draw/Material.h"
#include "draw/Mesh.h"
#include "draw/Picture.h"
#include "scene/Object.h"

namespace Vantrel::Draw {

// Looks straight at the world's plane. The world may be rendered at renderScale times the screen's resolution; the interface
// is always drawn at the screen's own.
class Camera : public Scene::Component {
public:
    float size = 1;  // half the height of what it sees, in world units
    Vector2 position;
    Color clearColor{0, 0, 0, 1};
    float renderScale = 1;
    int samples = 1;  // 4 smooths the edges of meshes
    bool hasPostprocessing = false;  // for effects on the finished picture; none is packaged

    // Maps the world to the picture, which reaches from -1 to 1: two factors, then two offsets.
    Vector4 View() const;
};

// Calls the function before each frame. Code that draws meshes must call DrawMesh there, every time. The subscription ends
// with the current lifetime; returns its entry's number there, to end it earlier.
int BeforeEachFrame(Action beginRendering);

// Draws the mesh in this frame only. The material decides the order: backgrounds, skins, particles, paint. Meshes of the
// same order are drawn in the order of these calls.
void DrawMesh(Handle<Mesh> mesh, const Matrix4x4& place, Handle<Material> material);

// Call this before a large picture is first drawn, with the width that it will have on the screen, in pixels. Unless the
// picture shrinks to less than half, this turns off smoothing, which would not be seen: without a graphics card, it costs
// more than everything else.
void SkipUnseenSmoothing(float width, Texture& picture);

// For the frame loop: draws the objects "Camera" and "Canvas". If the picture would be the same as the last one, draws
// nothing and returns false.
bool DrawFrame();
// Forces the next frame to be drawn, because the window has lost the last picture.
void ForgetFrame();
Picture ReadFrame();

}  // namespace Vantrel::Draw
