// Quads in one mesh, which keeps what it has uploaded: what a system draws again while a run is paused. And the two ways in
// which a part of a texture is stretched over a quad of any shape.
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
    // Makes the vertices what is drawn.
    void Upload() {
        Allowance::Take(static_cast<int64_t>(vertices.size() * sizeof(Vertex)));
        if (!vertices.empty()) mesh_->SetVertices(vertices);
        mesh_->SetQuadCount(static_cast<int>(vertices.size() / 4));
    }
    CornerMatrix Corners(size_t quad) const {
        const Vertex* corner = &vertices[quad * 4];
        return CornerMatrix::Of(corner[0].position, corner[1].position, corner[2].position, corner[3].position);
    }
    // Of what was uploaded, only these are drawn, in this order.
    void Choose(std::span<const uint32_t> quads) { mesh_->SetQuads(quads); }
    void Draw(const Matrix4x4& place) const {
        if (!vertices.empty()) Draw::DrawMesh(mesh_, place, material_);
    }

private:
    Handle<Draw::Mesh> mesh_;
    Handle<Draw::Material> material_;
};

// Each pixel looks up its place in the sprite: right for any quad, and for the parts of a curved one.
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

// A part of a texture, in perspective: its coordinates are multiplied by a weight that grows with the nearness of a corner.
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
