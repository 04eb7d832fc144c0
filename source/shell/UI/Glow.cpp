#include "UI/Glow.h"

namespace Vantrel::UI {

Handle<Scene::Object> Glow::Build() {
    Handle<Scene::Object> object = Scene::Object::Create<Scene::RawImage>("Glow");
    Scene::Graphic& image = *object->GetGraphic();
    image.color = {0, 0, 0, 0};
    image.isPointerTarget = image.isMaskable = false;
    return object;
}

void Glow::Set(float value) {
    float scale = std::min(value + 0.75f, 1.0f);
    GetObject().rect.scale = {scale, scale};
    GetObject().GetGraphic()->color = {1, 1, 1, value};
}

}  // namespace Vantrel::UI
