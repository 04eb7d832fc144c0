#include <gtest/gtest.h>

#include "Canvas/CanvasSystem.h"
#include "Settings/Settings.h"
#include "Theme/ThemeSystem.h"
#include "loop/Display.h"
#include "scene/Graphics.h"
#include "support/Shell.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using Canvas::CanvasSystem::SetBackgroundAlpha, Canvas::CanvasSystem::SetBackgroundImage, Canvas::CanvasSystem::Size;

static void ExpectNear(Vector2 a, Vector2 b) {
    EXPECT_NEAR(a.x, b.x, 0.01);
    EXPECT_NEAR(a.y, b.y, 0.01);
}

TEST(CanvasTest, ItsSizeIsTheSafeAreaInUnitsOfTheChosenScale) {
    Shell app(2400, 1080);
    Display::SetInsets(132, 0, 132, 0);
    app.device.RunFrame();
    ExpectNear(Size().Value(), {1582.22f, 800});
    Settings::UI::Scale.Set(1.25f);
    ExpectNear(Size().Value(), {1265.78f, 640});
    auto& canvas = *Scene::Object::Find("Canvas")->GetCanvas();
    app.device.Advance(0.1);
    ExpectNear(canvas.referenceSize, {1173.15f, 660});
    app.device.Advance(0.1);
    ExpectNear(canvas.referenceSize, {1137.6f, 640});
}

TEST(CanvasTest, AnUprightScreenHasTheUnitsOfTheSameScreenLyingDown) {
    StartedApp app(1080, 2400);
    Display::SetInsets(0, 132, 0, 132);
    app.device.RunFrame();
    ExpectNear(Size().Value(), {800, 1582.22f});
    ExpectNear(Scene::Object::Find("Canvas")->Size(), {800, 1777.78f});
}

TEST(CanvasTest, ThePictureBehindEverythingIsTheTitlesOrTheThemes) {
    StartedApp app(2500, 1000);
    auto make = [](uint8_t red) {
        Draw::Picture picture{2, 1, {red, 0, 0, 255, red, 0, 0, 255}};
        return picture;
    };
    app.hosts.server.Serve("/background", {200, Draw::EncodePng(make(200))});
    const auto& background = *Scene::Object::Find("Canvas")->Children()[0];
    EXPECT_EQ(background.Place().Bounds(), (Rect{0, -125, 2500, 1250}));

    auto image = [&] { return static_cast<Scene::RawImage*>(background.GetGraphic())->texture; };
    SetBackgroundAlpha(Theme::ThemeSystem::BackgroundAlpha);
    EXPECT_FALSE(background.IsActive()) << "there is no picture";
    SetBackgroundImage(Draw::MakeTexture(make(100)));
    EXPECT_TRUE(background.IsActive());

    auto theme = *Theme::Default::DarkTheme();
    theme.background = Core::Vrl{nullptr, "/background"};
    Theme::ThemeSystem::OverrideTheme().Set(std::make_shared<const Theme::Theme>(theme));
    SetBackgroundImage(nullptr);
    app.device.WaitUntil([&] { return background.IsActive(); });
    EXPECT_EQ(image()->Pixels()[0], 200);

    Theme::ThemeSystem::OverrideTheme().Set(nullptr);
    EXPECT_FALSE(background.IsActive());
}
