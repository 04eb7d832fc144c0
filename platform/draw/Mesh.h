// Triangles in the world, with whatever attributes their shader reads at each vertex.
#pragma once
#include <span>
#include <vector>

#include "base/Error.h"
#include "base/Lifetime.h"
#include "draw/Fingerprint.h"
#include "draw/Gpu.h"

namespace Vantrel::Draw {

using Gpu::Attribute;
using Gpu::VertexAttribute;

class Mesh final : public Counted {
public:
    // The attributes lie one after another in each vertex.
    explicit Mesh(std::vector<VertexAttribute> layout);

    // Replaces all vertices.
    template <std::ranges::contiguous_range Vertices> void SetVertices(const Vertices& vertices) {
        std::span span(vertices);
        if (sizeof(span[0]) != stride_) throw Error("The vertices do not fit the mesh's layout");
        SetVertexBytes(std::as_bytes(span));
    }
    // Three for each triangle.
    void SetIndexes(std::span<const uint32_t> indexes);
    // Draws this many quads. Each takes the next four vertices, which lie in order around it.
    void SetQuadCount(int count);
    // Draws only these quads, in this order.
    void SetQuads(std::span<const uint32_t> quads);
    int IndexCount() const { return indexCount_; }
    void DrawTriangles(int firstIndex, int count);
    // Adds everything that affects what it shows.
    void AddTo(Fingerprint& print) const;

private:
    void SetVertexBytes(std::span<const std::byte> vertices);
    bool TryUpload();

    std::vector<VertexAttribute> layout_;
    size_t stride_ = 0;
    Gpu::VertexBuffer buffer_;
    std::vector<std::byte> vertices_;  // these and the indexes wait here until there is a graphics context
    std::vector<uint32_t> indexes_;
    int indexCount_ = 0, quadCapacity_ = 0;  // quadCapacity_: how many quads have indexes; fewer may be drawn
    Fingerprint vertexPrint_;
    int indexChanges_ = 0;
};

}  // namespace Vantrel::Draw
