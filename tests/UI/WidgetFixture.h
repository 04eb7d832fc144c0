// What tests of widgets share: the shell's lowest systems on a small screen, and the plainest widget.
#pragma once
#include <gtest/gtest.h>

#include "Canvas/CanvasSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/NativeWidget.h"
#include "base/Frame.h"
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
        Lifecycle::LifecycleSystem::Initialize();
        Animation::AnimationSystem::Initialize(Lifecycle::LifecycleSystem::Time());
        UISystem::Initialize();
        Canvas::CanvasSystem::Initialize(scale);
    }
    ~WidgetTest() override { Loop::TearDown(); }

    static void Wait(double seconds) {
        for (double end = Frame::Time() + seconds; Frame::Time() < end;) Loop::RunFrame(Frame::Time() + 1.0 / 64);
    }
};

}  // namespace Vantrel::UI
