#include "Canvas/GfxSystem.h"

#include "Devices/CameraSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Settings/Settings.h"
#include "draw/Stage.h"

namespace Vantrel::Gfx {

void GfxSystem::Initialize() {
    Handle camera = Scene::Object::Find("Camera")->Get<Draw::Camera>();
    WatchAndTrigger(Settings::Graphics::RenderScale, [camera](float scale) { camera->renderScale = scale; });
    WatchAndTrigger(Settings::Graphics::AntiAliasing, [camera](bool isSmooth) {
        camera->samples = isSmooth ? 4 : 1;
        Camera::CameraSystem::SetPostprocessing(isSmooth);
    });
}

}  // namespace Vantrel::Gfx
