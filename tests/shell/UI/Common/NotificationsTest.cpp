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
