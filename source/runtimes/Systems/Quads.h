// A mesh of quads, which keeps what was uploaded, so that a system can draw it again during a pause. And two vertex types,
// which stretch a part of a texture over a quad of any shape in different ways.
#pragma once
#include "Assets/Assets.h"
#include "Commands/Allowance.h"
#include "Commands/Sprite.h"
#include "draw/Stage.h"

namespace Vantrel::Runtimes {

// Four vertices for each quad.
template <class Vertex> class QuadMesh {
public:
    explicit QuadMesh(const Handle<Draw::Material>& material)
        : mesh_(New<Draw::Mesh>(Vertex::Layout())), material_(material->Clone()) {}

    std::vector<Vertex> vertices;

    Draw::Material& Material() { return *material_; }
    // Uploads `vertices`, which are drawn from now on.
    void Upload() {
        Allowance::CountBytes(static_cast<int64_t>(vertices.size() * sizeof(Vertex)));
        if (!vertices.empty()) mesh_->SetVertices(vertices);
        mesh_->SetQuadCount(static_cast<int>(vertices.size() / 4));
    }
    CornerMatrix Corners(size_t quad) const {
        const Vertex* corner = &vertices[quad * 4];
        return CornerMatrix::Of(corner[0].position, corner[1].position, corner[2].position, corner[3].position);
    }
    // From now on, only these of the uploaded quads are drawn, in this order.
    void Choose(std::span<const uint32_t> quads) { mesh_->SetQuads(quads); }
    void Draw(const Matrix4x4& transform) const {
        if (!vertices.empty()) Draw::DrawMesh(mesh_, transform, material_);
    }

private:
    Handle<Draw::Mesh> mesh_;
    Handle<Draw::Material> material_;
};

// Finds the place in the sprite for each pixel: correct for any quad, and for the parts of a curved one.
struct StandardVertex {
    static constexpr const Asset<Handle<Draw::Material>>& SkinMaterial = Assets::SkinStandardMaterial;
    static std::vector<Draw::VertexAttribute> Layout() {
        return {{Draw::Attribute::Position, 2}, {Draw::Attribute::Color, 1}, {Draw::Attribute::Uv0, 4},
            {Draw::Attribute::Uv1, 4}, {Draw::Attribute::Uv2, 4}};
    }
    static void Fill(StandardVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha);

    Vector2 position;
    float alpha;
    TextureRectangle uv;
    CornerMatrix corners;
};

// Stretches the texture in perspective: its coordinates are multiplied by a weight that is larger for nearer corners.
struct ProjectedVertex {
    static constexpr const Asset<Handle<Draw::Material>>& SkinMaterial = Assets::SkinLightweightMaterial;
    static std::vector<Draw::VertexAttribute> Layout() {
        return {{Draw::Attribute::Position, 2}, {Draw::Attribute::Color, 1}, {Draw::Attribute::Uv0, 3}};
    }
    static void Fill(ProjectedVertex* quad, TextureRectangle uv, const CornerMatrix& corners, float alpha);

    Vector2 position;
    float alpha;
    Vector3 uvq;
};

}  // namespace Vantrel::Runtimes
