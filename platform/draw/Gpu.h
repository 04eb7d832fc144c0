// What we ask of the graphics context: textures, buffers, programs, framebuffers. The only file that knows OpenGL ES.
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

// The window calls these when its context is made, and before it goes. Everything that belongs to a context goes with it.
void Open();
void Close();
bool IsOpen();
// Whether the processor does the work of a graphics card.
bool IsSoftware();

// Something in the graphics context, freed with this object.
class Resource {
public:
    enum class Kind { Texture, Buffer, VertexArray, Program, Framebuffer, Renderbuffer };

    explicit Resource(Kind kind) : kind_(kind) {}
    Resource(const Resource&) = delete;
    ~Resource() { Free(); }

    bool Exists() const;
    uint32_t Make();  // a new one in place of the old
    void Free();
    uint32_t Name() const { return name_; }

private:
    Kind kind_;
    uint32_t name_ = 0;
    int context_ = 0;  // contexts are numbered, so that a name of a closed one is never used in the next
};

enum class Attribute { Position, Normal, Color, Uv0, Uv1, Uv2, Uv3, Uv4, Uv5, Uv6, Uv7 };
struct VertexAttribute {
    Attribute attribute;
    int dimension;
    bool isBytes = false;  // read as parts of 255 instead of 32-bit floats

    size_t Size() const { return dimension * (isBytes ? 1u : 4u); }
};

// Vertices in one stream, attributes one after another. What a shader reads beyond an attribute's dimension is (0, 0, 0, 1).
class VertexBuffer {
public:
    void SetLayout(std::span<const VertexAttribute> layout);
    void SetVertices(std::span<const std::byte> vertices);
    void SetIndexes(std::span<const uint32_t> indexes);
    void DrawTriangles(int firstIndex, int count) const;
    bool Exists() const { return array_.Exists(); }
    void Free();

private:
    Resource array_{Resource::Kind::VertexArray}, vertices_{Resource::Kind::Buffer}, indexes_{Resource::Kind::Buffer};
};

class Program {
public:
    // Both shaders in one text: it is compiled once with VERTEX defined, and once without.
    explicit Program(std::string_view source);

    bool Exists() const { return program_.Exists(); }
    void Use() const;
    // For the program in use; a name that it does not have is ignored.
    void Set(const char* name, float value) const;
    void Set(const char* name, const Vector4& value) const;
    void Set(const char* name, const Matrix4x4& value) const;
    void Set(const char* name, const Texture* texture, int unit) const;

private:
    int Find(const char* name) const;
    Resource program_{Resource::Kind::Program};
};

// Uploads what has changed, and makes it the texture that is read next. Null, and a destroyed one, are white.
void Bind(const Texture* texture, int unit);

// A picture to draw on.
class Surface {
public:
    // Does nothing when it already is so.
    void Resize(int width, int height, int samples = 1);
    // Draws on the window itself from now on.
    void BecomeWindow(int width, int height);
    void Use() const;
    // Stretched smoothly; from several samples a pixel to one only when both have the same size.
    void CopyTo(const Surface& other) const;
    void CopyTo(const Surface& other, Rect place) const;
    // Four bytes a pixel, rows from the bottom upwards.
    std::vector<uint8_t> Read() const;

private:
    Resource framebuffer_{Resource::Kind::Framebuffer}, pixels_{Resource::Kind::Renderbuffer};
    int width_ = 0, height_ = 0, samples_ = 0;
};
void Clear(Color color);
// While it is there, nothing changes outside of these whole pixels.
class Limit {
public:
    explicit Limit(const Rect& place);
    ~Limit();
    Limit(const Limit&) = delete;
};
// Waits until everything is drawn; for measuring.
void Finish();

}  // namespace Vantrel::Draw::Gpu
