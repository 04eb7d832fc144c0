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

Handle<Draw::Material> MakeMaterial(const char* name, Handle<Draw::Texture> texture) {
    auto material = Draw::Material::Find(name)->Clone();
    material->SetTexture("_MainTex", std::move(texture));
    return material;
}

}  // namespace Vantrel::Gallery
