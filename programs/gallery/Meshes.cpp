// The shaders of levels: skins on quads of all shapes, particles, painted icons.
#include "draw/Stage.h"
#include "gallery/Gallery.h"
#include "gallery/Samples.h"

namespace Vantrel::Gallery {

// Draws the meshes in every frame for as long as the page is shown.
static void DrawWhileShown(std::vector<std::pair<Handle<Draw::Mesh>, Handle<Draw::Material>>> meshes) {
    Draw::BeforeEachFrame([meshes] {
        for (const auto& [mesh, material] : meshes) Draw::DrawMesh(mesh, {}, material);
    });
}

static const Page sprites("drawing-sprites", [](Scene::Object&) {
    std::vector<Corners> quads = {
        {{{-0.4f, -0.4f}, {-0.4f, 0.4f}, {0.4f, 0.4f}, {0.4f, -0.4f}}},    // a square
        {{{-0.5f, -0.4f}, {-0.15f, 0.4f}, {0.15f, 0.4f}, {0.5f, -0.4f}}},  // a lane that runs away
        {{{-0.4f, -0.4f}, {-0.2f, 0.4f}, {0.45f, 0.2f}, {0.3f, -0.3f}}},   // any shape
        {{{-0.4f, -0.4f}, {0, 0.4f}, {0, 0.4f}, {0.4f, -0.4f}}},           // two corners in one
    };
    for (int strip = 0; strip < 8; ++strip) {  // a bent band of strips
        auto edge = [](int i, float radius) {
            float angle = 3.14159f * (1 - i / 8.0f);
            return Vector2{std::cos(angle) * radius, std::sin(angle) * radius - 0.3f};
        };
        quads.push_back({edge(strip, 0.2f), edge(strip, 0.5f), edge(strip + 1, 0.5f), edge(strip + 1, 0.2f)});
    }
    auto move = [&](float y) {
        std::vector<Corners> moved = quads;
        for (size_t i = 0; i < moved.size(); ++i) {
            for (Vector2& corner : moved[i]) corner = corner * 0.75f + Vector2{-1.4f + std::min<size_t>(i, 4) * 0.7f, y};
        }
        return moved;
    };
    auto picture = MakeTestPicture(256, Draw::Filter::Smooth);
    DrawWhileShown({{MakeSprites<Runtimes::StandardVertex>(move(0.5f)), MakeMaterial("SkinStandardMaterial", picture)},
        {MakeSprites<Runtimes::ProjectedVertex>(move(-0.5f)), MakeMaterial("SkinLightweightMaterial", picture)}});
});

static const Page icons("drawing-paint", [](Scene::Object&) {
    struct Vertex {
        Vector2 place;
        float alpha;
        Vector2 front, back;
    };
    std::vector<Vertex> vertices;
    for (int i = 0; i < 4; ++i) {
        for (Vector2 corner : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            Vector2 uv = Vector2{corner.x + i % 2, corner.y} * 0.5f;
            vertices.push_back({{corner.x * 0.8f - 1.7f + i * 0.85f, corner.y * 0.8f - 0.4f}, i < 2 ? 1 : 0.5f, uv + Vector2{0, 0.5f}, uv});
        }
    }
    auto material = Draw::Material::Find("PaintMaterial")->Clone();
    material->SetColor("_FgColor", {1, 1, 1, 1});
    material->SetColor("_BgColor", {0.2f, 0.4f, 0.9f, 1});
    DrawWhileShown(
        {{MakeQuads({{Draw::Attribute::Position, 2}, {Draw::Attribute::Color, 1}, {Draw::Attribute::Uv0, 4}}, vertices),
            material}});
});

}  // namespace Vantrel::Gallery
