#include "UI/Common/Scroll.h"

#include "UI/Common/Buttons.h"
#include "loop/FrameLoop.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

namespace {

// A view of 1600 x 800 with content that is 3000 long.
class ScrollTest : public WidgetTest {
protected:
    Handle<ScrollView> view;
    std::vector<float> ends;
    int clicks = 0;  // on the content

    void Show(Handle<ScrollView> shown, float length = 3000) {
        view = shown->OnScrollEnd([this](float offset) { ends.push_back(offset); })->Children({
            New<Btn>()->OnClick([this] { ++clicks; })->Width(length)->Height(length),
        });
        view->Render();
    }
    ~ScrollTest() override {
        if (view) view->Destroy();
    }
    float Offset() const { return view->View().Value().offset; }
    // Waits until nothing moves.
    void Rest() {
        for (float last = NAN; last != Offset();) {
            last = Offset();
            Wait(0.1);
        }
    }
};

}  // namespace

TEST_F(ScrollTest, TheContentFollowsTheFingerAndTheRubberBand) {
    Show(New<ScrollV>());
    EXPECT_EQ(view->View().Value(), (ScrollState{0, 2200, 800, 3000}));
    device.Press({100, 100}), device.Move({100, 120}), device.Move({100, 320});
    EXPECT_EQ(Offset(), 200);
    device.Move({900, 120 - 239.26f});
    EXPECT_NEAR(Offset(), -80, 0.01);
    Wait(1);
    device.Release();
    ASSERT_EQ(ends.size(), 1u);
    EXPECT_NEAR(ends[0], -80, 0.01);
    Rest();
    EXPECT_EQ(Offset(), 0) << "it comes to rest exactly at the end";
}

TEST_F(ScrollTest, AFlickSlidesOnAndAPressStopsIt) {
    Show(New<ScrollH>(), 6000);
    device.Press({1500, 100});
    for (int frame = 1; frame <= 30; ++frame) device.Move({1500.0f - 23.4375f * static_cast<float>(frame), 100});  // 1500 units a second
    float released = Offset();
    device.Release();
    Rest();
    EXPECT_NEAR(Offset() - released, 1100, 60);
    device.Press({1500, 100});
    for (int frame = 1; frame <= 10; ++frame) device.Move({1500.0f + 30 * static_cast<float>(frame), 100});
    device.Release();
    Wait(0.1);
    device.Press({100, 100});
    float stopped = Offset();
    EXPECT_GT(stopped, 0);
    Wait(0.3);
    EXPECT_EQ(Offset(), stopped);
    device.Release();
    EXPECT_EQ(clicks, 0) << "the press was meant for the list";
    device.Tap({100, 100});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, TheWheelMovesItAsFarAsItIsTurned) {
    Show(New<ScrollV>());
    for (int step = 0; step < 20; ++step) {
        Loop::Push({device.Time(), Loop::WheelEvent{{100, 100}, {0, -1}}});
        device.RunFrame();
    }
    Wait(0.2);
    EXPECT_NEAR(Offset(), 960, 0.1);
    Wait(1);
    EXPECT_NEAR(Offset(), 960, 0.1) << "it slides on later";
    Loop::Push({device.Time(), Loop::WheelEvent{{100, 100}, {0, -20}}});
    Wait(0.1);
    device.Tap({100, 100});
    EXPECT_EQ(clicks, 1);
}

TEST_F(ScrollTest, ItScrollsToPlacesWithinTheContent) {
    Show(New<ScrollV>());
    view->ScrollTo(99999);
    Wait(0.1);
    view->Shift(100);  // as when a page is put in above, during the animation
    Rest();
    EXPECT_EQ(Offset(), 2200) << "what lies beyond the end springs back";
    view->ScrollTo(NAN);
    Rest();
    EXPECT_EQ(Offset(), 2200);
    view->ScrollTo(-5);
    Rest();
    EXPECT_EQ(Offset(), 0);
    view->ScrollTo(2000);
    view->SetOffset(500);  // ends the animation
    EXPECT_EQ(Offset(), 0) << "reported in the next frame";
    Wait(0.02);
    EXPECT_EQ(Offset(), 500);
    view->ScrollTo(2000);
    Wait(0.1);
    Loop::Push({device.Time(), Loop::WheelEvent{{100, 100}, {0, 1}}});
    Rest();
    Wait(0.5);
    EXPECT_LT(Offset(), 1900) << "it goes on from where the wheel has moved it";
}

TEST_F(ScrollTest, ABarAtTheEdgeShowsWhichPartIsSeen) {
    Show(New<ScrollV>());
    auto findBar = [this] {  // a # for each tenth of the view, from the top, in which the bar is
        std::string places;
        Color empty = device.ColorAt({1595, 400});
        for (int tenth = 0; tenth < 10; ++tenth) places += device.ColorAt({1595, 760.0f - 80 * tenth}) == empty ? '-' : '#';
        return places;
    };
    EXPECT_EQ(findBar(), "###-------");
    view->SetOffset(2200);
    Wait(0.02);
    EXPECT_EQ(findBar(), "-------###");
}

TEST_F(ScrollTest, ShortContentSpringsBackFromBothSides) {
    Show(New<ScrollV>(), 100);
    for (float way : {-300.0f, 300.0f}) {
        device.Press({100, 400}), device.Move({100, 420}), device.Move({100, 420 + way});
        EXPECT_NEAR(Offset(), std::copysign(95.87f, way), 0.1);
        device.Release();
        Rest();
        EXPECT_EQ(Offset(), 0);
    }
}
