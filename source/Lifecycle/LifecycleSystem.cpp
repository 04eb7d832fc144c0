/*
 * Publishes the frame time, the safe area, the focus and the latest press of the back button as
 * values that others read through the accessors. A receiver in the scene writes them as the loop
 * calls it. Initialize has to come first, since it makes the cells.
 */
#include "Lifecycle/LifecycleSystem.h"

#include "base/Frame.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"

namespace Vantrel::Lifecycle {

namespace {

struct Values {
    Ref<float> time, back;
    Ref<bool> hasFocus;
    Ref<Rect> screenSafeArea;
};
[[clang::no_destroy]] Values values;

class LifecycleHook : public Loop::Receiver {
    void OnFrame() override {
        values.time.Set(static_cast<float>(Frame::Time()));
        values.screenSafeArea.Set(Display::SafeArea());
    }
    void OnFocusChanged(bool hasFocus) override { values.hasFocus.Set(hasFocus); }
    void OnMessage(std::string_view name, std::string_view) override {
        // A press is told as the time of the latest frame, so two within one frame set the same
        // number.
        if (name == "BackButtonPressed") values.back.Set(values.time.Value());
    }
};

}  // namespace

void LifecycleSystem::Initialize() {
    // The cells are made before the object that writes to them.
    values = {Ref(0.0f), Ref(0.0f), Ref(true), Ref(Display::SafeArea())};
    Scene::Object::Create<LifecycleHook>("Lifecycle");
}

const Dep<float>& LifecycleSystem::Time() { return values.time; }
const Dep<float>& LifecycleSystem::Back() { return values.back; }
const Dep<bool>& LifecycleSystem::HasFocus() { return values.hasFocus; }
const Dep<Rect>& LifecycleSystem::ScreenSafeArea() { return values.screenSafeArea; }

}  // namespace Vantrel::Lifecycle
