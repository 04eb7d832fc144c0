#include "gallery/Samples.h"

namespace Vantrel::Gallery {

Scene::RawImage& AddImage(Scene::Object& parent, Rect place, Handle<Draw::Texture> texture, Color color) {
    auto& image = *Add<Scene::RawImage>(parent, place)->Get<Scene::RawImage>();
    image.texture = std::move(texture);
    image.color = color;
    return image;
}

Text::ShownText& AddText(Scene::Object& parent, Rect place, const String& text, int size) {
    Handle<Scene::Object> plate = Add<Scene::RawImage>(parent, place);
    plate->GetGraphic()->color = {1, 1, 1, 0.08f};
    plate->GetGraphic()->isPointerTarget = false;
    Text::ShownText& shown = *Add<Text::ShownText>(*plate, {0, 0, place.width, place.height})->Get<Text::ShownText>();
    shown.text = text;
    shown.font.size = size;
    return shown;
}

using Draw::Attribute;

Handle<Draw::Texture> MakeTestPicture(int size, Draw::Filter filter) {
    auto texture = New<Draw::Texture>(size, size, Draw::PixelFormat::Rgba, filter);
    uint8_t* pixel = texture->Pixels().data();
    for (int y = 0; y < size; ++y) {
        for (int x = 0; x < size; ++x, pixel += 4) {
            bool isLine = x * 8 / size != (x + 1) * 8 / size || y * 8 / size != (y + 1) * 8 / size;
            pixel[0] = isLine ? 255 : 40 + x * 200 / size;
            pixel[1] = isLine ? 255 : 40 + y * 200 / size;
            pixel[2] = isLine ? 255 : 160;
            pixel[3] = 255;
        }
    }
    return texture;
}

Handle<Draw::Mesh> MakeStandardMesh(const std::vector<Corners>& quads) {
    struct Vertex {
        Vector2 place;
        float alpha;
        Vector4 rectangle, left, right;
    };
    std::vector<Vertex> vertices;
    for (const Corners& c : quads) {
        for (Vector2 corner : c) {
            vertices.push_back({corner, 1, {0, 1, 0, 1}, {c[0].x, c[0].y, c[1].x, c[1].y}, {c[3].x, c[3].y, c[2].x, c[2].y}});
        }
    }
    return MakeQuads({{Attribute::Position, 2}, {Attribute::Color, 1}, {Attribute::Uv0, 4}, {Attribute::Uv1, 4}, {Attribute::Uv2, 4}},
        vertices);
}

Handle<Draw::Mesh> MakeLightweightMesh(const std::vector<Corners>& quads) {
    struct Vertex {
        Vector2 place;
        float alpha;
        Vector3 uvq;
    };
    std::vector<Vertex> vertices;
    for (const Corners& c : quads) {
        // The weights come from where the diagonals meet.
        auto cross = [](Vector2 a, Vector2 b) { return a.x * b.y - a.y * b.x; };
        Vector2 a = c[2] - c[0], b = c[3] - c[1];
        Vector2 middle = c[0] + a * (cross(c[1] - c[0], b) / cross(a, b));
        auto distance = [&](int i) { return std::hypot(c[i % 4].x - middle.x, c[i % 4].y - middle.y); };
        int i = 0;
        for (Vector2 uv : {Vector2{0, 0}, {0, 1}, {1, 1}, {1, 0}}) {
            float q = (distance(i) + distance(i + 2)) / distance(i + 2);
            vertices.push_back({c[i++], 1, {uv.x * q, uv.y * q, q}});
        }
    }
    return MakeQuads({{Attribute::Position, 2}, {Attribute::Color, 1}, {Attribute::Uv0, 3}}, vertices);
}

Handle<Draw::Material> MakeMaterial(const char* name, Handle<Draw::Texture> texture) {
    auto material = Draw::Material::Find(name)->Clone();
    material->SetTexture("_MainTex", std::move(texture));
    return material;
}

}  // namespace Vantrel::Gallery
