#include "Display/BucketDisplay.h"

#include "Systems/Coverage.h"
#include "Systems/Quads.h"
#include "base/Limits.h"
#include "loop/Display.h"
#include "scene/Graphics.h"

namespace Vantrel::Runtimes {

namespace {

class BucketGraphic : public Scene::Graphic {
public:
    BucketGraphic() { isPointerTarget = false; }

    Handle<Draw::Texture> texture;
    std::vector<ProjectedVertex> vertices;  // from the icon's middle, in halves of its height
    float share = 1;                        // of what all icons of the result may paint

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
        // Sprites cost what they cover, in every frame of the result. Those beyond the icon's share are left out.
        float screenArea = Display::WindowSize().x * Display::WindowSize().y,
              areaLeft = screenArea * share * Limits::IconScreens.most;
        for (size_t i = 0; i < vertices.size() && areaLeft > 0; i += 4) {
            Scene::Quad quad{corner(vertices[i]), corner(vertices[i + 1]), corner(vertices[i + 2]), corner(vertices[i + 3])};
            auto at = [&](int k) { return Vector2{quad[k].x, quad[k].y}; };
            constexpr float LeastArea = 1000;  // in pixels: a smaller quad takes as long as one of this size
            areaLeft -= std::fmax(std::fmin(Coverage::DoubleArea(at(0), at(1), at(2), at(3)) / 2, screenArea), LeastArea);
            painter.Add(texture.Get(), quad);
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

// Sprites that the skin lacks are left out.
void BucketDisplay::Bind() {
    auto& graphic = *GetObject().Get<BucketGraphic>();
    graphic.texture = runtime_.SkinTexture();
    graphic.share = 1 / static_cast<float>(runtime_.Buckets().Size());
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
