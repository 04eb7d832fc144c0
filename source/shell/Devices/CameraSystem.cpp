#include "Devices/CameraSystem.h"

#include "Assets/Screen.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Theme/ThemeSystem.h"
#include "Timing/Easing.h"
#include "draw/Stage.h"

namespace Vantrel::Camera {

namespace {

using Lifecycle::LifecycleSystem::Time;

struct State {
    Handle<Draw::Camera> camera;
    bool isAlternating = false;
    double alternatingStart = 0;
    Color color{0, 0, 0.125f};
};
[[clang::no_destroy]] State state;

// From the background to one colour and back, then to the other and back; two seconds each way.
Color GetAlternatingColor(double time) {
    auto place = static_cast<float>(std::fmod(time, 8) / 2);
    int leg = static_cast<int>(place);
    Color from = Theme::Main::Background.Get();
    Color to = leg < 2 ? Theme::Main::BackgroundAltFirst.Get() : Theme::Main::BackgroundAltSecond.Get();
    if (leg % 2 == 1) std::swap(from, to);
    return Lerp(from, to, std::clamp(Animation::Easing::InOutCubic(place - static_cast<float>(leg)), 0.0f, 1.0f));
}

void Paint(double time) {
    state.camera->clearColor = state.isAlternating ? GetAlternatingColor(time - state.alternatingStart) : state.color;
}

}  // namespace

void CameraSystem::Initialize() {
    state = {};
    state.camera = Scene::Object::Create<Draw::Camera>("Camera")->Get<Draw::Camera>();
    WatchAndTrigger(Time(), Paint);
}

void CameraSystem::SetTo(Color color) {
    state.isAlternating = false;
    state.color = color;
}

void CameraSystem::SetToAlternatingBackground() {
    state.isAlternating = true;
    state.alternatingStart = Time().Value();
}

Color CameraSystem::BackgroundColor() { return state.camera->clearColor; }

void CameraSystem::Focus(Rect rect) {
    Vector2 screen{Screen::Width(), Screen::Height()};
    state.camera->size = screen.y / rect.height;
    state.camera->position = (screen - rect.Center() * 2) / rect.height;
}

Vector4 CameraSystem::View() { return state.camera->View(); }

void CameraSystem::SetPostprocessing(bool isEnabled) { state.camera->hasPostprocessing = isEnabled; }

}  // namespace Vantrel::Camera
