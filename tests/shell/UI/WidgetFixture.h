// What tests of widgets share: the shell's systems on a screen without a window, and the plainest widget.
#pragma once
#include <gtest/gtest.h>

#include "support/Shell.h"

namespace Vantrel::UI {

struct Box : NativeWidget {
    static inline int built = 0;
    PROPERTY(Dep<float>, shown, Shown)
    float heard = 0;
    using Widget::Tween;

    Handle<Scene::Object> Build() override {
        ++built;
        return Scene::Object::Create<Scene::RawImage>("Box");
    }
    void Bind() override {
        if (!shown.IsAbsent()) WatchAndTrigger(shown, [this](float value) { heard = value; });
    }
    Rect Bounds() const { return GetObject().Place().Bounds(); }
};

// The screen has 1600 x 800 pixels. At an interface scale of 1, it is 800 units high.
class WidgetTest : public testing::Test, protected Shell {
protected:
    WidgetTest() : Shell(1600, 800) {}
    void Wait(double seconds) { device.Advance(seconds); }
};

}  // namespace Vantrel::UI
