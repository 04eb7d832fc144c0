#include <gtest/gtest.h>

#include "Canvas/GlowSystem.h"
#include "loop/Display.h"
#include "scene/Graphics.h"
#include "support/StartedApp.h"

using namespace Vantrel;
using namespace Vantrel::Glow;

namespace {

struct GlowTest : testing::Test {
    StartedApp app{2400, 1080};

    static std::vector<float> Lights() {
        std::vector<float> lights;
        for (auto& cell : Scene::Object::Find("Canvas")->Children()[2]->Children()) {
            lights.push_back(cell->GetGraphic()->color.a);
        }
        return lights;
    }
    static auto Lit() { return std::ranges::count_if(Lights(), [](float light) { return light > 0; }); }
};

}  // namespace

TEST_F(GlowTest, RipplesSpreadFromTheCentreOverTheWholeScreen) {
    EXPECT_EQ(Lights().size(), 171u);
    auto ripple = GlowSystem::AnimateIn();
    app.device.Advance(0.5);
    EXPECT_EQ(Lights().at(85), 1) << "the centre";
    EXPECT_EQ(Lights().at(0), 0) << "a corner";
    Display::SetInsets(0, 0, 0, 540);
    app.device.RunFrame();
    EXPECT_GT(Lights().size(), 500u) << "cells are an eighth of the safe area";
    app.device.Advance(31 / 64.0);
    EXPECT_EQ(Lit(), static_cast<int>(Lights().size()));
    EXPECT_FALSE(ripple.IsDone());
    app.device.RunFrame();
    EXPECT_TRUE(ripple.IsDone());

    auto end = GlowSystem::AnimateOut();
    app.device.Advance(1.1);
    EXPECT_EQ(Lit(), 0);

    Display::SetInsets(0, 0, 0, 0);
    Display::SetSize(1080, 2400);
    app.device.RunFrame();
    EXPECT_EQ(Lights().size(), 171u) << "an upright screen has as many";
}

TEST_F(GlowTest, FlashesComeAboutTenTimesASecondWhileTheyAreOn) {
    app.device.Advance(1);
    EXPECT_EQ(Lit(), 0);
    GlowSystem::EnableRandom(true);
    app.device.Advance(10);
    EXPECT_NEAR(Lit(), 20, 12);
    EXPECT_LE(std::ranges::max(Lights()), 0.25f);
    GlowSystem::EnableRandom(false);
    GlowSystem::ClearRandom();
    app.device.RunFrame();
    EXPECT_EQ(Lit(), 0);
}
