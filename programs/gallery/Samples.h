// Things to draw, for the gallery and for tests.
#pragma once
#include "Systems/Quads.h"
#include "scene/Graphics.h"
#include "scene/Object.h"
#include "text/ShownText.h"

namespace Vantrel::Gallery {

// An object at a place in its parent, from the lower left corner.
template <class... Components> Handle<Scene::Object> Add(Scene::Object& parent, Rect place) {
    Handle<Scene::Object> object = Scene::Object::Create<Components...>("");
    object->SetParent(&parent);
    object->rect.anchorMax = {0, 0};
    object->rect.SetOffsets(place.Min(), place.Max());
    return object;
}
Scene::RawImage& AddImage(Scene::Object& parent, Rect place, Handle<Draw::Texture> texture, Color color = {1, 1, 1, 1});
// The text stands on a plate that shows its rectangle.
Text::ShownText& AddText(Scene::Object& parent, Rect place, const String& text, int size = 32);

// Shades that differ in every corner, under a grid: shows at once which way up a picture is, and how it is stretched.
Handle<Draw::Texture> MakeTestPicture(int size, Draw::Filter filter);

// Lower left, upper left, upper right, lower right.
using Corners = std::array<Vector2, 4>;

// Each quad has four vertices.
template <class Vertex> Handle<Draw::Mesh> MakeQuads(std::vector<Draw::VertexAttribute> layout, const std::vector<Vertex>& vertices) {
    auto mesh = New<Draw::Mesh>(std::move(layout));
    mesh->SetVertices(vertices);
    mesh->SetQuadCount(static_cast<int>(vertices.size() / 4));
    return mesh;
}

// Puts the whole texture on each quad. Vertex is one of the formats in which levels draw sprites.
template <class Vertex> Handle<Draw::Mesh> MakeSprites(const std::vector<Corners>& quads) {
    std::vector<Vertex> vertices(quads.size() * 4);
    Vertex* quad = vertices.data();
    for (const auto& [p1, p2, p3, p4] : quads) {
        Vertex::Fill(quad, {0, 1, 0, 1}, Runtimes::CornerMatrix::Of(p1, p2, p3, p4), 1);
        quad += 4;
    }
    return MakeQuads(Vertex::Layout(), vertices);
}

Handle<Draw::Material> MakeMaterial(const char* name, Handle<Draw::Texture> texture);

}  // namespace Vantrel::Gallery
