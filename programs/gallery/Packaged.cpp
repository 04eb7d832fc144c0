// All packaged icons and pictures.
#include "Assets/Assets.h"
#include "gallery/Gallery.h"
#include "gallery/Samples.h"

namespace Vantrel::Gallery {

static const Page icons("packaged-icons", [](Scene::Object& canvas) {
    float x = 20, y = 745;
#define ICON(Name, ...)                                     \
    AddImage(canvas, {x, y, 44, 44}, Assets::Name);         \
    if ((x += 57) > 1360) x = 20, y -= 57;
#include "../../assets/Catalogue.inc"
});

// In rows 90 units high, each picture with its own aspect ratio.
static const Page shapes("packaged-pictures", [](Scene::Object& canvas) {
    float x = 20, y = 690;
    auto add = [&](const Handle<Draw::Texture>& texture) {
        float width = 90.0f * texture->Width() / texture->Height();
        if (x + width > 1400) x = 20, y -= 105;
        AddImage(canvas, {x, y, width, 90}, texture);
        x += width + 15;
    };
#define SHAPE(Name, ...) add(Assets::Name);
#define STRIP SHAPE
#define PICTURE SHAPE
#include "../../assets/Catalogue.inc"
});

}  // namespace Vantrel::Gallery
