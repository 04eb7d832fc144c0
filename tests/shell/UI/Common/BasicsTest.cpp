#include "Assets/Assets.h"
#include "Audio/NativeAudioSystem.h"
#include "Audio/UISfxSystem.h"
#include "UI/Common/Block.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "loop/FrameLoop.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

class BasicsTest : public WidgetTest {};

TEST_F(BasicsTest, MeasuredTextsLayTheirParentsOutWhenTheyChange) {
    Ref<String> word{"Short"};
    Handle<Box> after;
    auto cols = New<Cols>()->Main(Alignment::Start)->Children({
        New<TxtH>()->Text(word),
        New<Box>()->Width(10)->Self(after),
    });
    cols->Render();
    float left = after->Bounds().x;
    EXPECT_GT(left, 50);
    word.Set("A longer text");
    EXPECT_GT(after->Bounds().x, 1.5f * left);
    cols->Destroy();

    auto text = New<TxtV>()->Text("A text of several words that is wrapped when there is little room for it");
    auto rows = New<Rows>()->Children({text});
    rows->Render();
    EXPECT_GT(text->GetPreferredHeight(200), 2 * text->GetPreferredHeight(1500));
    rows->Destroy();
}

TEST_F(BasicsTest, ATapCatcherTakesOneTapFromAllThatLiesBelow) {
    int below = 0;
    auto screen = New<Click>()->OnClick([&] { ++below; });
    screen->Render();
    auto tap = New<Click>()->AsTask();
    device.Tap({800, 400});
    EXPECT_TRUE(tap.IsDone());
    EXPECT_EQ(below, 0);
    device.Tap({800, 400});
    EXPECT_EQ(below, 1);
    auto block = New<Block>()->Transparent(true);
    block->Render();
    device.Tap({800, 400});
    EXPECT_EQ(below, 1);
    block->Destroy();
    screen->Destroy();
}

TEST_F(BasicsTest, LazyContentIsMountedWhenItIsFirstSeen) {
    Ref<WidgetTransform> place{WidgetTransform{{0, 1}, {1, 2}}};
    auto child = New<Box>();
    auto root = New<Box>()->Children({New<Lazy>()->Child(child)->Transform(place)});
    for (int time = 0; time < 2; ++time) {
        place.Set({{0, 1}, {1, 2}});
        root->Render();
        EXPECT_FALSE(child->IsMounted());
        place.Set({});
        EXPECT_TRUE(child->IsMounted());
        place.Set({{0, 1}, {1, 2}});
        EXPECT_TRUE(child->IsMounted());
        root->Destroy();
        EXPECT_FALSE(child->IsMounted());
    }
}

TEST_F(BasicsTest, PicturesAndColoursFollowTheirValues) {
    Ref<Color> color{Color{1, 0, 0, 1}};
    auto bg = New<Bg>()->Color(color)->Children({New<Loading>()->Transform({0, 0}, {0, 0}, {0, 0}, {80, 80})});
    bg->Render();
    EXPECT_EQ(device.ColorAt({800, 400}), (Color{1, 0, 0, 1}));
    color.Set({0, 1, 0, 1});
    EXPECT_EQ(device.ColorAt({800, 400}), (Color{0, 1, 0, 1}));
    bg->Destroy();
}

// The smallest rectangle around everything that is drawn in red.
static Rect FindRed(const Draw::Picture& picture) {
    Vector2 min{1e9f, 1e9f}, max;
    for (int i = 0; i < picture.width * picture.height; ++i) {
        const uint8_t* pixel = &picture.pixels[static_cast<size_t>(i) * 4];
        if (pixel[0] < 128 || pixel[1] > 64 || pixel[2] > 64) continue;
        Vector2 place{static_cast<float>(i % picture.width), static_cast<float>(i / picture.width)};
        min = {std::min(min.x, place.x), std::min(min.y, place.y)};
        max = {std::max(max.x, place.x), std::max(max.y, place.y)};
    }
    return Rect::FromCorners(min, max);
}

TEST_F(BasicsTest, ALabelStandsWhereItShouldInItsSizeAndColourAndShrinksIfItMust) {
    Ref<String> words{"HHH"};
    auto show = [&](int size, Text::Anchor place) {
        auto label = New<Lbl>()->Text(words)->FontSize(size)->Alignment(place)->Color(Color{1, 0, 0, 1})
            ->Transform({0, 0}, {0, 0}, {400, 200}, {1000, 500});
        label->Render();
        Rect ink = FindRed(device.TakePicture());
        label->Destroy();
        return ink;
    };
    Rect left = show(32, Text::Anchor::UpperLeft), right = show(64, Text::Anchor::LowerRight);
    EXPECT_NEAR(left.x, 400, 10);
    EXPECT_GT(left.y, 450);
    EXPECT_NEAR(right.Max().x, 1000, 10);
    EXPECT_LT(right.Max().y, 300);
    EXPECT_NEAR(right.height, 2 * left.height, 4);
    words.Set(std::string(15, 'H'));
    Rect all = show(64, Text::Anchor::MiddleCenter);
    EXPECT_LT(all.height, right.height - 5);
    EXPECT_GT(all.x, 400);
    EXPECT_LT(all.Max().x, 1000);
}

TEST_F(BasicsTest, WhatIsMaskedEndsAtTheMask) {
    Color red{1, 0, 0, 1};
    for (Handle<Widget> wide : {Handle<Widget>(New<Lbl>()->Text("HHHHHHHHHHHH")->FontSize(100)->Color(red)->Maskable(true)),
             Handle<Widget>(New<Img>()->Texture(Handle<Draw::Texture>())->Color(red)->Maskable(true))}) {
        wide->Transform({-1, 0}, {2, 1});
        auto window = New<Mask>()->Transform({0, 0}, {0, 0}, {400, 200}, {700, 500})->Children({wide});
        window->Render();
        Rect seen = FindRed(device.TakePicture());
        EXPECT_GE(seen.x, 400);
        EXPECT_LE(seen.Max().x, 700);
        EXPECT_GT(seen.width, 250);
        window->Destroy();
    }
}

TEST_F(BasicsTest, AButtonShowsItsKindAndThePointerOverIt) {
    struct Case {
        BtnType type;
        Color resting, pressed;
    };
    Color normal = Theme::Button::Normal.Value(), pressed = Theme::Button::Pressed.Value();
    for (auto [type, resting, held] : {Case{BtnType::Normal, normal, pressed}, {BtnType::Success, normal, Theme::Main::Success.Value()},
             {BtnType::Warning, normal, Theme::Main::Warning.Value()}, {BtnType::Transparent, normal.WithAlpha(0), pressed}}) {
        auto button = New<Btn>()->Type(type);
        button->Render();
        auto color = [&] {
            Wait(0.25);
            return button->GetObject().GetGraphic()->color;
        };
        EXPECT_EQ(color(), resting);
        Loop::Push({device.Time(), Loop::PointerEvent{Loop::PointerEvent::Phase::Move, 0, {800, 400}}});
        EXPECT_EQ(color(), Theme::Button::Highlighted.Value());
        device.Press({800, 400});
        EXPECT_EQ(color(), held);
        device.Release();
        button->Destroy();
    }
}

TEST_F(BasicsTest, ALargeButtonCountsWhatWaitsBehindIt) {
    Ref<int> count{0};
    auto button = New<LargeBtn>()->Icon(Assets::Level.Get())->Title("News")->Count(count);
    button->Render();
    EXPECT_TRUE(device.Shows("News"));
    EXPECT_FALSE(device.Shows("0"));
    count.Set(12);
    EXPECT_TRUE(device.Shows("12"));
    button->Destroy();
}

TEST_F(BasicsTest, ButtonsSoundShowTheirStateAndClick) {
    auto isHeard = [this](double seconds) {
        double from = device.Time();
        Wait(seconds);
        return std::ranges::any_of(device.Heard(from, device.Time()), [](float sample) { return sample != 0; });
    };
    Audio::NativeAudioSystem::Initialize();
    Audio::UISfxSystem::Initialize();
    device.WaitUntil([&] {
        Audio::UISfxSystem::Play(Audio::UISfxType::TailWarning);  // the last to be loaded
        return isHeard(0.05);
    });
    Wait(2);
    Ref<bool> enabled{true};
    int clicks = 0;
    auto button = New<Btn>()->Type(BtnType::Success)->Enabled(enabled)->OnClick([&] { ++clicks; });
    button->Render();
    auto color = [&] { return button->GetObject().Get<Scene::RawImage>()->color; };
    EXPECT_FALSE(isHeard(0.25));
    EXPECT_EQ(color(), Theme::Button::Normal.Value());
    device.Press({800, 400});
    EXPECT_TRUE(isHeard(0.25));
    EXPECT_EQ(color(), Theme::Main::Success.Value());
    device.Release();
    EXPECT_EQ(clicks, 1);
    Wait(2);
    clicks = 0;
    enabled.Set(false);
    device.Tap({800, 400});
    EXPECT_FALSE(isHeard(0.25));
    EXPECT_EQ(clicks, 0);
    EXPECT_EQ(color(), Theme::Button::Disabled.Value());
    button->Destroy();
}
