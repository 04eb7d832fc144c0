#include "UI/Common/Banners.h"

#include "Theme/ThemeSystem.h"

namespace Vantrel::UI::Common {

namespace {

// The upper half is as opaque as its colour; from there it fades to nothing at the bottom.
class BannerRawImage : public Scene::RawImage {
public:
    BannerRawImage() { isPointerTarget = isMaskable = false; }

    void Draw(Scene::Painter& painter) override {
        uint32_t full = painter.Tint(color), none = painter.Tint(color.WithAlpha(0));
        auto add = [&](float bottom, float top, uint32_t tintBelow) {
            painter.Add(texture.Get(), {MakeVertex(painter, 0, bottom, tintBelow), MakeVertex(painter, 0, top, full),
                                           MakeVertex(painter, 1, top, full), MakeVertex(painter, 1, bottom, tintBelow)});
        };
        add(0, 0.5f, none);
        add(0.5f, 1, full);
    }
};

}  // namespace

Handle<Scene::Object> BannerBg::Build() { return Scene::Object::Create<BannerRawImage>("BannerBg"); }

void BannerBg::Bind() {
    auto& image = *GetObject().Get<BannerRawImage>();
    WatchAndTrigger(Theme::Main::Background, [&image](Color now) { image.color = now; });
}

Handle<Scene::Object> BannerImg::Build() { return Scene::Object::Create<BannerRawImage>("BannerImg"); }

void BannerImg::Bind() {
    auto& image = *GetObject().Get<BannerRawImage>();
    image.isMaskable = maskable;
    WatchAndTrigger(texture, [&image](Handle<Draw::Texture> now) { image.texture = std::move(now); });
    WatchAndTrigger(uv, [&image](Rect now) { image.uv = now; });
}

}  // namespace Vantrel::UI::Common
