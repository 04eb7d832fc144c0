#include "support/Device.h"

#include <gmock/gmock.h>

#include "Canvas/CanvasSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/NativeWidget.h"
#include "base/Workers.h"
#include "gallery/Gallery.h"
#include "text/ShownText.h"

namespace Vantrel {

// A person looks at a page, fills in a field and leaves it.
TEST(DeviceTest, FindsTextsTapsAndTypes) {
    Device device;
    Lifecycle::LifecycleSystem::Initialize();
    UI::UISystem::Initialize();
    Canvas::CanvasSystem::Initialize(1);
    Gallery::Show("text-fields");
    EXPECT_THAT(device.Texts(), testing::IsSupersetOf({String("A whole number"), String("••••••")}));
    device.TapOn("A whole number");
    device.Type("4x2");
    EXPECT_THROW(device.Find("A whole number"), Error);
    device.PressKey(Loop::Key::Backspace);
    device.Tap({5, 5});
    EXPECT_EQ(device.Find("4").Place().Bounds().height, 40);
}

TEST(DeviceTest, WaitsForWhatOtherThreadsBring) {
    Device device;
    Handle<Scene::Object> canvas = Scene::Object::Create<Scene::Canvas>("Canvas"), label = Scene::Object::Create<Text::ShownText>("");
    label->SetParent(canvas.Get());
    auto answer = RunOnWorker([] { return String("An answer"); });
    answer.WhenDone([&] { label->Get<Text::ShownText>()->text = answer.Result(); });
    device.WaitFor("An answer");
}

}  // namespace Vantrel
