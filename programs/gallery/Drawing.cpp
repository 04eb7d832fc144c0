// Rectangles, pictures, masks and groups.
#include "gallery/Gallery.h"
#include "gallery/Samples.h"
#include "scene/Graphics.h"

namespace Vantrel::Gallery {

static const Page pictures("drawing-pictures", [](Scene::Object& canvas) {
    auto smooth = MakeTestPicture(256, Draw::Filter::Smooth), sharp = MakeTestPicture(16, Draw::Filter::Nearest);
    AddImage(canvas, {40, 500, 256, 256}, smooth);
    AddImage(canvas, {336, 500, 256, 256}, sharp);
    AddImage(canvas, {632, 500, 256, 256}, smooth).uv = {0.25f, 0.25f, 0.5f, 0.5f};
    AddImage(canvas, {928, 500, 256, 256}, smooth, {1, 0.5f, 0.5f, 0.5f});
    for (int i = 0; i < 8; ++i) {
        float size = 200 / std::exp2(i * 0.75f);
        AddImage(canvas, {40 + 400 * (1 - std::exp2(i * -0.75f)) * 1.6f, 260, size, size}, smooth);
        AddImage(canvas, {40 + i * 70.0f, 160, 60, 60}, nullptr, {i / 7.0f, 0.6f, 1 - i / 7.0f, 1});
        AddImage(canvas, {40 + i * 70.0f, 60, 60, 60}, nullptr, {1, 1, 1, (i + 1) / 8.0f});
    }
    Scene::RawImage& turned = AddImage(canvas, {900, 130, 240, 240}, smooth);
    turned.GetObject().rect.rotation = 30;
});

static const Page masks("drawing-masks", [](Scene::Object& canvas) {
    auto picture = MakeTestPicture(256, Draw::Filter::Smooth);
    for (int i = 0; i < 4; ++i) {
        AddImage(canvas, {60 + i * 330.0f, 420, 280, 280}, nullptr, {1, 1, 1, 0.1f});
        Handle<Scene::Object> mask = Add<Scene::Mask, Scene::Group>(canvas, {60 + i * 330.0f, 420, 280, 280});
        mask->GetGroup()->alpha = 1 - i * 0.2f;
        mask->rect.rotation = i * 15.0f;
        Scene::Object& inner = AddImage(*mask, {70, 70, 280, 280}, picture).GetObject();
        inner.rect.rotation = i * -15.0f;

        Handle<Scene::Object> outer = Add<Scene::Mask>(canvas, {60 + i * 330.0f, 60, 280, 280});
        Handle<Scene::Object> nested = Add<Scene::Mask>(*outer, {0, 0, 280, 280});
        nested->rect.rotation = 22.5f * (i + 1);
        AddImage(*nested, {-70, -70, 420, 420}, picture);
    }
});

}  // namespace Vantrel::Gallery
