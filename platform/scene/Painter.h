// Collects what the canvas shows as quads, batched by texture. Each graphic adds its own when it is asked to draw; masks
// and alpha groups are already taken into account. All of it is plain computation: the picture needs a graphics context,
// the quads do not.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "base/Geometry.h"
#include "draw/Texture.h"
#include "scene/RectTransform.h"

namespace Vantrel::Scene {

class Object;

struct Vertex {
    float x, y;      // in pixels, from the screen's lower left corner
    float u, v, q;   // the texture's place is (u / q, v / q), v upwards; q is 1 unless the picture lies in perspective,
                     // and 0 where the colour is drawn without a picture
    uint32_t color;  // made by Painter::Tint
};
// The corners one after another around the quad.
using Quad = std::array<Vertex, 4>;

// Quads that are drawn in one go; four vertices each.
struct Batch {
    const Draw::Texture* texture;  // null when all its quads are plain
    int firstVertex, vertexCount;
};

class Painter {
public:
    // Replaces all quads by those of this object and everything below it.
    void Collect(const Object& root);
    std::span<const Vertex> Vertices() const { return vertices_; }
    std::span<const Batch> Batches() const { return batches_; }

    // For graphics, while they draw: where the object is, and a colour with the alpha of all groups around it.
    const Placement& Place() const { return place_; }
    uint32_t Tint(Color color) const;
    void Add(const Draw::Texture* texture, const Quad& quad);
    // Clips everything that this object and those below it add from now on to the left and right of this object's rectangle.
    void ClipSidesToPlace();

private:
    struct Edge {
        float x, y, distance;
        float DistanceOf(const Vertex& corner) const { return x * corner.x + y * corner.y - distance; }  // inside: >= 0
    };

    void Walk(const Object& object, const Placement& place);
    void AddMaskEdges(const Placement& place);
    void AddToBatch(const Draw::Texture* texture, const Quad& quad);
    void AddClipped(const Draw::Texture* texture, const Quad& quad);

    std::vector<Vertex> vertices_;
    std::vector<Batch> batches_;
    std::vector<Edge> edges_;  // of all masks around the object
    std::vector<Vertex> polygon_, clippedPolygon_;
    Placement place_;
    float alpha_ = 1;
    bool isClipped_ = false;
};

}  // namespace Vantrel::Scene
