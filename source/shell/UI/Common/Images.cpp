#include "UI/Common/Images.h"

namespace Vantrel::UI::Common {

static Handle<Scene::Object> MakeImage(const char* name) {
    auto object = Scene::Object::Create<Scene::RawImage>(name);
    auto& image = *object->Get<Scene::RawImage>();
    image.isPointerTarget = image.isMaskable = false;
    return object;
}

Handle<Scene::Object> Img::Build() { return MakeImage("Img"); }

void Img::Bind() {
    auto& image = *GetObject().Get<Scene::RawImage>();
    image.isMaskable = maskable;
    WatchAndTrigger(texture, [&image](Handle<Draw::Texture> now) { image.texture = std::move(now); });
    WatchAndTrigger(uv, [&image](Rect now) { image.uv = now; });
    WatchAndTrigger(color, [&image](Vantrel::Color now) { image.color = now; });
}

Handle<Scene::Object> Bg::Build() { return MakeImage("Bg"); }

void Bg::Bind() {
    auto& image = *GetObject().Get<Scene::RawImage>();
    image.isMaskable = maskable;
    WatchAndTrigger(color, [&image](Vantrel::Color now) { image.color = now; });
}

}  // namespace Vantrel::UI::Common
