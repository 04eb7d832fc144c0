// The graphics context: textures, buffers, programs, framebuffers. No other part of the program calls OpenGL ES.
// Main thread only. Without an open context nothing is uploaded, and nothing fails.
#pragma once
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

#include "base/Geometry.h"

namespace Vantrel::Draw {
class Texture;
}

namespace Vantrel::Draw::Gpu {

// The window calls these after it creates its context, and before it destroys it. All resources of a context end with it.
void Open();
void Close();
bool IsOpen();
// Whether the processor renders, in place of a graphics card.
bool IsSoftware();

// A resource in the graphics context, freed with this object.
class Resource {
public:
    enum class Kind { Texture, Buffer, VertexArray, Program, Framebuffer, Renderbuffer };

    explicit Resource(Kind kind) : kind_(kind) {}
    Resource(const Resource&) = delete;
    ~Resource() { Free(); }

    bool Exists() const;
    uint32_t Make();  // replaces the old resource by a new one, and returns its name
    void Free();
    uint32_t Name() const { return name_; }

private:
    Kind kind_;
    uint32_t name_ = 0;
    int context_ = 0;  // the number of its context, so that a name from a closed context is never used in the next
};

enum class Attribute { Position, Normal, Color, Uv0, Uv1, Uv2, Uv3, Uv4, Uv5, Uv6, Uv7 };
struct VertexAttribute {
    Attribute attribute;
    int dimension;
    bool isBytes = false;  // each from 0 to 255, read as 0 to 1, instead of 32-bit floats

    size_t Size() const { return dimension * (isBytes ? 1u : 4u); }
};

// Vertices with interleaved attributes. Components that an attribute does not have read as those of (0, 0, 0, 1).
class VertexBuffer {
public:
    void SetLayout(std::span<const VertexAttribute> layout);
    void SetVertices(std::span<const std::byte> vertices);
    void SetIndexes(std::span<const uint32_t> indexes);
    void DrawTriangles(int firstIndex, int count) const;
    bool Exists() const { return array_.Exists(); }

private:
    Resource array_{Resource::Kind::VertexArray}, vertices_{Resource::Kind::Buffer}, indexes_{Resource::Kind::Buffer};
};

class Program {
public:
    // The source holds both shaders: it is compiled once with VERTEX defined, and once with FRAGMENT.
    explicit Program(std::string_view source);

    bool Exists() const { return program_.Exists(); }
    void Use() const;
    // Set a uniform of this program, which must be in use. Unknown names are ignored.
    void Set(const char* name, float value) const;
    void Set(const char* name, const Vector4& value) const;
    void Set(const char* name, const Matrix4x4& value) const;
    void Set(const char* name, const Texture* texture, int unit) const;

private:
    int FindUniform(const char* name) const;
    Resource program_{Resource::Kind::Program};
};

// Uploads the texture's changes, and binds it to the unit. A null or destroyed texture reads as white.
void Bind(const Texture* texture, int unit);

// A picture to draw on: a framebuffer of its own, or the window's.
class Surface {
public:
    // Does nothing if the surface already has this size and number of samples.
    void Resize(int width, int height, int samples = 1);
    // From now on, this surface is the window itself.
    void BecomeWindow(int width, int height);
    void Use() const;
    // Scales smoothly if the sizes differ. With several samples a pixel, both surfaces must have the same size.
    void CopyTo(const Surface& other) const;
    void CopyTo(const Surface& other, Rect place) const;
    // Four bytes a pixel, rows from the bottom upwards.
    std::vector<uint8_t> Read() const;

private:
    Resource framebuffer_{Resource::Kind::Framebuffer}, pixels_{Resource::Kind::Renderbuffer};
    int width_ = 0, height_ = 0, samples_ = 0;
};
void Clear(Color color);
// While this object exists, drawing changes nothing outside of the place, which must consist of whole pixels.
class ClipArea {
public:
    explicit ClipArea(const Rect& place);
    ~ClipArea();
    ClipArea(const ClipArea&) = delete;
};
// Waits until everything is drawn; for measuring.
void Finish();

}  // namespace Vantrel::Draw::Gpu
