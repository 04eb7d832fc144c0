#include <gtest/gtest.h>

#include "Devices/CameraSystem.h"
#include "Settings/Settings.h"
#include "Theme/ThemeSystem.h"
#include "draw/Stage.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Camera;

TEST(CameraTest, TheBackgroundTakesTurnsOrIsAsSet) {
    StartedApp app;
    CameraSystem::SetToAlternatingBackground();
    auto& theme = Theme::Default::DarkTheme()->main;
    auto middle = Lerp(theme.backgroundAltFirst, theme.background, 0.5f);
    for (auto [seconds, color] : {std::pair{2, theme.backgroundAltFirst}, {1, middle}, {1, theme.background},
             {2, theme.backgroundAltSecond}, {2, theme.background}, {2, theme.backgroundAltFirst}}) {
        app.device.Advance(seconds);
        EXPECT_EQ(CameraSystem::BackgroundColor(), color);
    }
    CameraSystem::SetTo({1, 0, 0});
    app.device.RunFrame();
    EXPECT_EQ(app.device.ColorAt({3, 3}), (Color{1, 0, 0}));
}

TEST(CameraTest, ItShowsARectangleAndFollowsTheSettings) {
    StartedApp app(1600, 800);
    auto& camera = *Scene::Object::Find("Camera")->Get<Draw::Camera>();
    CameraSystem::Focus({200, 100, 1200, 500});
    EXPECT_FLOAT_EQ(camera.size, 1.6f);
    EXPECT_FLOAT_EQ(camera.position.x, 0);
    EXPECT_FLOAT_EQ(camera.position.y, 0.2f);

    Settings::Graphics::RenderScale.Set(0.5f);
    Settings::Graphics::AntiAliasing.Set(true);
    EXPECT_EQ(std::tuple(camera.renderScale, camera.samples, camera.hasPostprocessing), std::tuple(0.5f, 4, true));
}
