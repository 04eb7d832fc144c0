#include "Background/BackgroundPreview.h"

#include <gtest/gtest.h>

#include "Settings/Configurations.h"
#include "runtimes/Level/SmallLevel.h"
#include "support/Errors.h"
#include "support/StartedApp.h"

namespace Vantrel::Tests {

// A square white picture on a wide screen.
TEST(BackgroundPreviewTest, ShowsWhatLiesBehindALevel) {
    StartedApp app;
    Core::BackgroundItem item = SmallLevel::Named<Core::BackgroundItem>("background");
    item.title = "Background";
    Core::BackgroundData data{.color = "#F00", .scaleX = 1, .scaleY = 1};
    auto make = [&] {
        return Runtimes::BackgroundPreview(item, data, Core::BackgroundConfiguration{.mask = "#000"}, SmallLevel::MakeWhite());
    };
    Configurations::Background::Mask({}, "background", {}).Set("#0000FF80");
    struct Case {
        Core::BackgroundFit fit;
        bool hasSides;  // the background colour shows at the sides
    };
    using enum Core::BackgroundFit;
    for (auto [fit, hasSides] : {Case{Width, false}, {Height, true}, {Contain, true}, {Cover, false}}) {
        data.fit = fit;
        auto preview = make();
        bool hasLeft = false;
        preview->Start([&] { hasLeft = true; });
        app.device.Advance(1);
        EXPECT_EQ(app.device.ColorAt({100, 400}).g > 0.4f, !hasSides);
        EXPECT_GT(app.device.ColorAt({700, 400}).g, 0.4f);
        EXPECT_LT(app.device.ColorAt({700, 400}).g, 0.6f) << "under the mask that the player has chosen";
        EXPECT_GT(app.device.ColorAt({700, 400}).b, 0.9f);
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(1);
        EXPECT_TRUE(hasLeft);
    }

    // A white square on black, without the mask.
    Configurations::Background::Mask({}, "background", {}).Set("#0000");
    auto picture = New<Draw::Texture>(16, 16);
    auto isInside = [](size_t place) { return place >= 6 && place < 10; };
    for (size_t i = 0; i < picture->Pixels().size(); ++i) {
        picture->Pixels()[i] = i % 4 == 3 || (isInside(i / 4 % 16) && isInside(i / 64)) ? 255 : 0;
    }
    for (float blur : {0.0f, 1.0f}) {
        Configurations::Background::Blur({}, "background", 0).Set(blur);
        auto preview = Runtimes::BackgroundPreview(item, data, Core::BackgroundConfiguration(), picture);
        preview->Start([] {});
        app.device.Advance(1);
        Vector2 middle = app.device.Find(picture).Place().Bounds().Center();
        float beside = app.device.ColorAt(middle - Vector2{220, 0}).g, above = app.device.ColorAt(middle + Vector2{0, 220}).g;
        EXPECT_EQ(beside > 0.02f, blur > 0) << "the white comes across";
        EXPECT_NEAR(beside, above, 0.01f) << "equally far in all directions";
        app.device.PressKey(Loop::Key::Escape);
        app.device.Advance(1);
    }
    data.fit = static_cast<Core::BackgroundFit>(7);
    EXPECT_EQ(ErrorOf(make), "Invalid background data: fit=7");
}

}  // namespace Vantrel::Tests
