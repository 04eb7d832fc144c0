#include "UI/Common/Sections/Section.h"

#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;
using namespace Vantrel::UI::Common::Sections;

namespace {

class SectionsTest : public WidgetTest {
protected:
    static Widgets Boxes(int count) {
        std::vector<Handle<Widget>> boxes;
        while (count-- > 0) boxes.push_back(New<Box>()->Height(10));
        return boxes;
    }
    static size_t Rows(const Widget& section) { return section.GetObject().Children().size(); }
};

}  // namespace

TEST_F(SectionsTest, SectionsOfAScreenFillUpOverSeveralFrames) {
    CancellationSource screen;
    auto section = [&](int count) { return New<Section>()->Title("Title")->Token(screen.Token())->Children(Boxes(count)); };
    auto first = section(5), second = section(9);
    auto button = New<Box>()->Width(60);
    auto whole = New<Section>()->Title("Title", [=] { return Widgets{button}; })->Children(Boxes(5));
    std::string sizes;
    auto run = [&](int frames) {
        for (sizes = ""; frames-- > 0; Wait(1.0 / 64)) sizes += Format("{0},{1} ", Rows(*first), Rows(*second)).ToStd();
        return sizes;
    };
    first->Render();
    second->Render();
    whole->Render();
    EXPECT_EQ(Rows(*whole), 6u) << "without a token all is there at once";
    EXPECT_TRUE(button->IsMounted());
    EXPECT_EQ(run(4), "1,1 2,1 4,2 6,3 ");
    screen.Cancel();
    EXPECT_EQ(run(2), "6,5 6,5 ");

    auto fixed = New<Box>()->Height(70);
    auto column = New<Common::Rows>()->Children({New<CustomSection>()->Content(fixed)});
    column->Render();
    EXPECT_EQ(fixed->Bounds().height, 70) << "a widget keeps the height that it was given";
    column->Destroy();
    first->Destroy();
    second->Destroy();
    whole->Destroy();
}

TEST_F(SectionsTest, HoweverManyFillUpTheScreenNeedsFewLayouts) {
    struct Page : Common::Rows {
        int layouts = 0;
        void Arrange() override {
            ++layouts;
            Common::Rows::Arrange();
        }
    };
    CancellationSource screen;
    auto countLayouts = [&](int sections) {
        std::vector<Handle<Widget>> all;
        while (sections-- > 0) all.push_back(New<Section>()->Title("Title")->Token(screen.Token())->Children(Boxes(2)));
        auto page = New<Page>();
        page->Children(all)->Render();
        Wait(0.2);
        EXPECT_EQ(Rows(*all.back()), 3u);
        page->Destroy();
        return page->layouts;
    };
    EXPECT_LT(countLayouts(50), 2 * countLayouts(2));
}
