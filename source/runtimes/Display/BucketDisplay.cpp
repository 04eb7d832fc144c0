#include "Display/BucketDisplay.h"

#include "Systems/Quads.h"
#include "scene/Graphics.h"

namespace Vantrel::Runtimes {

namespace {

class BucketGraphic : public Scene::Graphic {
public:
    BucketGraphic() { isPointerTarget = false; }

    Handle<Draw::Texture> texture;
    std::vector<ProjectedVertex> vertices;  // in halves of the icon's height, from its middle

    void Draw(Scene::Painter& painter) override {
        if (!texture) return;
        const Scene::Placement& place = painter.Place();
        Vector2 middle = place.LocalRect().Center();
        float half = place.size.y / 2;
        uint32_t tint = painter.Tint(color);
        auto corner = [&](const ProjectedVertex& vertex) {
            Vector2 pixel = place.toScreen.Map(middle + vertex.position * half);
            return Scene::Vertex{pixel.x, pixel.y, vertex.uvq.x, vertex.uvq.y, vertex.uvq.z, tint};
        };
        for (size_t i = 0; i < vertices.size(); i += 4) {
            painter.Add(texture.Get(),
                {corner(vertices[i]), corner(vertices[i + 1]), corner(vertices[i + 2]), corner(vertices[i + 3])});
        }
    }
};

CornerMatrix PlaceSprite(const Core::EngineDataBucket::Sprite& sprite) {
    float angle = sprite.rotation * std::numbers::pi_v<float> / 180, cosine = std::cos(angle), sine = std::sin(angle);
    auto corner = [&](float right, float up) {
        float x = right * sprite.w / 2, y = up * sprite.h / 2;
        return Vector2{sprite.x + cosine * x - sine * y, sprite.y + sine * x + cosine * y};
    };
    return CornerMatrix::Of(corner(-1, -1), corner(-1, 1), corner(1, 1), corner(1, -1));
}

}  // namespace

Handle<Scene::Object> BucketDisplay::Build() { return Scene::Object::Create<BucketGraphic>("BucketDisplay"); }

// What the skin lacks is left out.
void BucketDisplay::Bind() {
    auto& graphic = *GetObject().Get<BucketGraphic>();
    graphic.texture = runtime_.SkinTexture();
    const auto& skin = runtime_.SkinSprites();
    for (auto& sprite : runtime_.Buckets()[index_]->sprites) {
        auto found = skin.find(sprite->id);
        if (found == skin.end()) found = skin.find(sprite->fallbackId);
        if (found == skin.end()) continue;
        auto& vertices = graphic.vertices;
        vertices.resize(vertices.size() + 4);
        ProjectedVertex::Fill(&*vertices.end() - 4, found->second.uv, found->second.Transform(PlaceSprite(*sprite)), 1);
    }
}

}  // namespace Vantrel::Runtimes
