#include "support/Device.h"

#include <gmock/gmock.h>

#include "gallery/Gallery.h"

namespace Vantrel {

// A person looks at a page, fills in a field and leaves it.
TEST(DeviceTest, FindsTextsTapsAndTypes) {
    Device device;
    Gallery::Show("text-fields");
    EXPECT_THAT(device.Texts(), testing::IsSupersetOf({String("A whole number"), String("••••••")}));
    device.TapOn("A whole number");
    device.Type("4x2");
    EXPECT_THROW(device.Find("A whole number"), Error);
    device.PressKey(Loop::Key::Backspace);
    device.Tap({5, 5});
    EXPECT_EQ(device.Find("4").Place().Bounds().height, 40);
}

}  // namespace Vantrel
