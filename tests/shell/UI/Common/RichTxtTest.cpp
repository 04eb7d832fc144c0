#include "UI/Common/RichTxtV.h"

#include "Routing/Screens.h"
#include "loop/Window.h"
#include "shell/UI/WidgetFixture.h"
#include "support/ScriptedPopups.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

namespace {

class RichTxtTest : public WidgetTest {
protected:
    Handle<RichTxtV> shown;
    Ref<WidgetTransform> place{WidgetTransform()};

    ~RichTxtTest() override { shown->Destroy(); }

    void Show(Dep<String> text) {
        shown = New<RichTxtV>()->Text(text)->Transform(place);
        shown->Render();
        Wait(1.0 / 64);
    }
    // The links' areas lie behind the text.
    std::vector<Rect> Areas() const {
        std::vector<Rect> areas;
        for (auto& area : shown->GetObject().Children()[0]->Children()) areas.push_back(area->Place().Bounds());
        return areas;
    }
    // Taps each link, and returns the addresses that the browser opens.
    std::string Opened() {
        std::string opened;
        for (Rect area : Areas()) {
            device.Tap(area.Center());
            opened += Loop::OpenedOutside() + " ";
        }
        return opened;
    }
};

}  // namespace

TEST_F(RichTxtTest, AddressesAreFoundWithoutTheMarksAroundThem) {
    Ref text("");
    Show(text);
    for (auto [written, found] : {
             std::pair{"see https://a.example/x, now", "https://a.example/x "},
             {"(http://a.example/?q=1&r=%20;x#y).", "http://a.example/?q=1&r=%20;x#y "},
             {"(https://a.example/x_(y))", "https://a.example/x_(y) "},
             {"日本語🎵 https://a.example!? httphttp://b.example:80...", "https://a.example/ http://b.example:80/ "},
             {"http://a http:// https://.. HTTP://a.example http:/a.example file:///etc/passwd", ""},
             {"http://.a", "http://.a/ "},
             {"", ""},
         }) {
        text.Set(written);
        Wait(1.0 / 64);
        EXPECT_EQ(Opened(), found) << written;
    }
}

TEST_F(RichTxtTest, ALinkThatWrapsHasAnAreaOnEachLine) {
    Show("see https://a.example/x, now");
    Rect whole = Areas().at(0);
    EXPECT_GT(whole.x, 30);
    EXPECT_LT(whole.Max().x, 400);
    place.Set({.anchorMax = {0.125f, 1}});
    shown->Layout();
    Wait(1.0 / 64);
    auto areas = Areas();
    ASSERT_EQ(areas.size(), 2u);
    EXPECT_GT(areas[0].y, areas[1].y);
    EXPECT_EQ(Opened(), "https://a.example/x https://a.example/x ");
}

TEST_F(RichTxtTest, TheAppIsOfferedLinksToServers) {
    std::string offered;
    Routing::GetScreens().openServerLink = [&](auto& link, const String& url, auto&, auto&) {
        auto item = link.template As<DeepLink::ItemDetailsDeepLinkHandler>();
        offered += url.ToStd() + (item ? " " + item->name.ToStd() : "") + ", ";
    };
    Show("https://a.example/levels/x https://a.example/");
    Opened();
    EXPECT_EQ(offered, "") << "there is no router to open them on";
    shown->Router(New<ScriptedPopups>());
    Opened();
    EXPECT_EQ(offered, "https://a.example/levels/x x, https://a.example/, ");
    Routing::GetScreens().openServerLink = nullptr;
}
