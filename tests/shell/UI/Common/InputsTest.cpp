#include "Assets/Assets.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/ColorPicker.h"
#include "UI/Common/Slider.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Toggles.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

class InputsTest : public WidgetTest {
protected:
    Ref<bool> enabled{true};
};

TEST_F(InputsTest, AHeldButtonActsAtOnceAndThenInEveryFrame) {
    int triggered = 0;
    auto button = New<ImgHoldBtn>()->Icon(Assets::Plus.Get())->Enabled(enabled)->OnTrigger([&] { ++triggered; });
    button->Render();
    device.Tap({800, 400});
    EXPECT_EQ(triggered, 1);
    device.Press({800, 400});
    Wait(1);
    EXPECT_EQ(triggered, 1 + 1 + 52) << "from 0.2 seconds on, at 64 frames a second";
    device.Release();
    triggered = 0;
    Wait(0.5);
    EXPECT_EQ(triggered, 0);
    enabled.Set(false);
    device.Press({800, 400});
    Wait(0.5);
    EXPECT_EQ(triggered, 0);
    device.Release();
    button->Destroy();
}

TEST_F(InputsTest, ASliderTellsWhereAlongItsTrackTheFingerIs) {
    std::string events;
    float asked = 0;
    Ref<float> shown{0.5f};
    auto track = New<SliderBody>()->Percentage(shown)->Enabled(enabled)
        ->OnStart([&] { events += "s"; })->OnEnd([&] { events += "e"; })->OnSlide([&](float fraction) { asked = fraction; });
    track->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-220, -30}, {220, 30}, 1.5f, 90)->Render();  // upright, 600 pixels long
    struct Case {
        Vector2 pixel;
        float fraction;
    };
    for (auto [pixel, fraction] : {Case{{800, 400}, 0.5f}, {{830, 250}, 0.25f}, {{800, 99}, 0}, {{800, 716}, 1}}) {
        device.Press(pixel);
        EXPECT_NEAR(asked, fraction, 1e-5f);
        device.Release();
    }
    device.Drag({800, 400}, {1000, 550});
    EXPECT_NEAR(asked, 0.75f, 1e-5f);
    EXPECT_EQ(events, "sesesesese");
    enabled.Set(false);
    device.Drag({800, 400}, {800, 700});
    EXPECT_NEAR(asked, 0.75f, 1e-5f);
    EXPECT_EQ(events, "sesesesese");
    track->Destroy();
}

TEST_F(InputsTest, ASlidersArrowsAndItsTrackChangeTheValueThatItShows) {
    Ref<float> value{0.5f};
    auto slider = New<Slider>()->Percentage(value)->OnSlide([=](float to) { value.Set(to); })
        ->OnDecrease([=] { value.Set(value.Value() - 0.25f); })->OnIncrease([=] { value.Set(value.Value() + 0.25f); });
    auto screen = New<Rows>()->Children({slider});
    screen->Render();
    auto isFilledTo = [&](float x) { return device.ColorAt({x - 5, 400}) != device.ColorAt({x + 5, 400}); };
    EXPECT_TRUE(isFilledTo(800));
    device.TapOn(Assets::AngleLeft.Get());
    EXPECT_EQ(value.Value(), 0.25f);
    for (int i = 0; i < 2; ++i) device.TapOn(Assets::AngleRight.Get());
    EXPECT_EQ(value.Value(), 0.75f);
    EXPECT_TRUE(isFilledTo(1160));
    device.Tap({440, 400});
    EXPECT_EQ(value.Value(), 0.25f);
    EXPECT_TRUE(isFilledTo(440));
    screen->Destroy();
}

TEST_F(InputsTest, SwitchesWriteAndFollowTheirValue) {
    Ref<bool> isOn{false};
    Ref<int> chosen{0};
    auto toggle = New<Toggle>()->Value(isOn)->Enabled(enabled)->Transform({0, 0}, {0, 0}, {0, 0}, {120, 60});
    auto box = New<Checkbox>()->Value(isOn)->Title("Box")->Transform({0, 0}, {0, 0}, {200, 0}, {440, 60});
    auto radio = New<Radio>()->Value(chosen)->Index(2)->Title("Two")->Transform({0, 0}, {0, 0}, {500, 0}, {740, 60});
    for (Widget* widget : std::initializer_list<Widget*>{toggle.Get(), box.Get(), radio.Get()}) widget->Render();
    auto knobColor = [&] { return toggle->GetObject().Children()[0]->Children()[0]->GetGraphic()->color; };
    auto knob = [&] { return toggle->GetObject().Children()[0]->Children()[0]->Place().Bounds(); };
    EXPECT_EQ(knob(), (Rect{10, 10, 50, 40}));
    device.Tap({60, 30});
    EXPECT_TRUE(isOn.Value());
    EXPECT_NO_THROW(device.Find(Assets::CheckboxOn));
    Wait(0.1);
    EXPECT_GT(knob().width, 60) << "it stretches on its way";
    Wait(0.15);
    EXPECT_EQ(knob(), (Rect{60, 10, 50, 40}));
    EXPECT_NEAR(knobColor().r, Theme::Main::Success.Value().r, 0.01f);
    toggle->Destroy();
    toggle->Render();
    EXPECT_EQ(knob(), (Rect{60, 10, 50, 40})) << "what is on when the screen opens is shown so";
    enabled.Set(false);
    device.Tap({60, 30});
    EXPECT_TRUE(isOn.Value());
    device.TapOn("Box");
    EXPECT_FALSE(isOn.Value());
    device.TapOn("Two");
    device.TapOn("Two");
    EXPECT_EQ(chosen.Value(), 2);
    EXPECT_NO_THROW(device.Find(Assets::RadioOn));
    chosen.Set(1);
    EXPECT_NO_THROW(device.Find(Assets::RadioOff));
    for (Widget* widget : std::initializer_list<Widget*>{toggle.Get(), box.Get(), radio.Get()}) widget->Destroy();
}

TEST_F(InputsTest, AColourIsPickedByHueBrightnessAndOpacity) {
    Ref<String> color{"#ff0000"};
    auto picker = New<ColorPicker>()->Value(color)->Enabled(enabled);
    picker->Transform({0, 0}, {0, 0}, {0, 0}, {420, 360})->Render();
    Vector2 wheel{180, 180};
    struct Case {
        Vector2 from, to;
        const char* color;
        const char* what;
    };
    auto at = [&](float x, float y) { return wheel + Vector2{x, y}; };
    for (auto [from, to, wanted, what] : {
             Case{at(121.24f, -70), at(121.24f, -70), "#00FF00", "the ring"},
             Case{at(121.24f, -70), at(0, 30), "#FF0000", "what began on the ring turns the hue, also inside it"},
             Case{at(0, 0), at(-103.9f, -60), "#000000", "the black corner"},
             Case{at(0, 0), at(0, 125), "#FF0000", "black has kept its hue"},
             Case{at(0, 0), at(0, -60), "#808080", "greys lie on the edge between black and white"},
             Case{at(0, 0), at(150, -70), "#FFFFFF", "beyond the white corner"},
             Case{{380, 30}, {380, 180}, "#FFFFFF80", "the bar"},
             Case{{380, 180}, {380, 350}, "#FFFFFF", "the bar's top"},
             Case{{10, 10}, wheel, "#FFFFFF", "beside all of them"},
         }) {
        device.Drag(from, to);
        EXPECT_EQ(color.Value(), wanted) << what;
    }
    auto isMarked = [&](Vector2 pixel) { return device.ColorAt(pixel) == Theme::Text::Normal.Value(); };
    color.Set("#ff0000");
    EXPECT_TRUE(isMarked(at(0, 140)) && isMarked(at(0, 118)) && isMarked({380, 338})) << "markers show what is chosen";
    color.Set("#00ffff80");
    EXPECT_TRUE(isMarked(at(0, -140)) && isMarked(at(0, -118)) && isMarked({380, 180}));
    color.Set("#00f");
    device.Drag(at(0, 0), at(0, 0));
    EXPECT_EQ(Hsv::From(HtmlColor::FromOrDefault(color.Value())).hue, 2 / 3.0f) << "it follows what others write";
    color.Set("");
    device.Drag(at(0, 0), at(150, -70));
    EXPECT_EQ(color.Value(), "#FFFFFF") << "not a transparent one";
    enabled.Set(false);
    color.Set("#123456");
    device.Drag(at(140, 0), at(0, 0));
    EXPECT_EQ(color.Value(), "#123456");
    picker->Destroy();
}
