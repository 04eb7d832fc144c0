// What tests of widgets share: the shell's lowest systems on a small screen, and the plainest widget.
#pragma once
#include <gtest/gtest.h>

#include "Canvas/CanvasSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/NativeWidget.h"
#include "base/Frame.h"
#include "input/Input.h"
#include "loop/Display.h"
#include "loop/FrameLoop.h"

namespace Vantrel::UI {

struct Box : NativeWidget {
    static inline int built = 0;
    PROPERTY(Dep<float>, shown, Shown)
    float heard = 0;

    Handle<Scene::Object> Build() override {
        ++built;
        return Scene::Object::Create<Scene::RawImage>("Box");
    }
    void Bind() override {
        if (!shown.IsAbsent()) WatchAndTrigger(shown, [this](float value) { heard = value; });
    }
    Rect Bounds() const { return GetObject().Place().Bounds(); }
};

// The shell's lowest systems on a screen of 1600 x 800 pixels, which at scale 1 is as many units high.
class WidgetTest : public testing::Test {
protected:
    Ref<float> scale{1.0f};

    WidgetTest() {
        Display::SetSize(1600, 800);
        Input::Start();
        Lifecycle::LifecycleSystem::Initialize();
        Animation::AnimationSystem::Initialize(Lifecycle::LifecycleSystem::Time());
        UISystem::Initialize();
        Canvas::CanvasSystem::Initialize(scale);
    }
    ~WidgetTest() override { Loop::TearDown(); }

    // One finger, in pixels from the lower left corner; each call takes a frame.
    void Press(float x, float y) { Touch(Loop::PointerEvent::Phase::Down, ++finger_, {x, y}); }
    void MoveTo(float x, float y) { Touch(Loop::PointerEvent::Phase::Move, finger_, {x, y}); }
    void Release() { Touch(Loop::PointerEvent::Phase::Up, finger_, position_); }

    static void Wait(double seconds) {
        for (double end = Frame::Time() + seconds; Frame::Time() < end;) Loop::RunFrame(Frame::Time() + 1.0 / 64);
    }

private:
    void Touch(Loop::PointerEvent::Phase phase, int32_t finger, Vector2 position) {
        position_ = position;
        Loop::Push({Frame::Time(), Loop::PointerEvent{phase, finger, position}});
        Wait(1.0 / 64);
    }
    int32_t finger_ = 0;
    Vector2 position_;
};

}  // namespace Vantrel::UI
