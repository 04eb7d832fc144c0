#include "UI/Common/Notifications.h"

#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;

TEST_F(WidgetTest, ANoticeStaysForAMomentAndFades) {
    int before = Widget::Live();
    auto notice = New<Common::SuccessNotification>()->Title([] { return "Saved"; });
    Spawn(notice->Show());
    auto alpha = [&] { return notice->GetObject().GetGroup()->alpha; };
    Wait(0.19);
    EXPECT_EQ(alpha(), 1);
    EXPECT_EQ(notice->GetObject().Parent()->Name(), "Popup");
    Wait(0.27);
    EXPECT_NEAR(alpha(), 0.5, 0.1);
    Wait(0.3);
    EXPECT_FALSE(notice->IsMounted());
    notice = nullptr;
    Wait(0.02);
    EXPECT_EQ(Widget::Live(), before);
}

TEST_F(WidgetTest, ALongNoticeStaysInTheWindow) {
    String title = "Added to the suggestions of this room, where everybody can see it and vote for it";
    Spawn(New<Common::SuccessNotification>()->Title([=] { return title; })->Show());
    Wait(0.1);
    Rect words = device.Find(title).Place().Bounds();
    EXPECT_GT(words.x, 100) << "the picture stands before them";
    EXPECT_LT(words.Max().x, 1600);
    Wait(1);
}
