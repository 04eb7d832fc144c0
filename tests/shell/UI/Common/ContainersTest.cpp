#include "UI/Common/Containers.h"

#include "UI/Common/ListV.h"
#include "UI/Common/Texts.h"
#include "UI/Common/Stacks.h"
#include "UI/LayoutPause.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

namespace {

class ContainersTest : public WidgetTest {
protected:
    // Where the widget lies on the screen, as "left top width height" with the top counted from above.
    static std::string Where(const Widget& widget) {
        Rect box = widget.GetObject().Place().Bounds();
        return Format("{0} {1} {2} {3}", box.x, 800 - box.Max().y, box.width, box.height).ToStd();
    }
    static Widgets Boxes(std::initializer_list<float> sizes) {
        std::vector<Handle<Widget>> boxes;
        for (float size : sizes) boxes.push_back(New<Box>()->Width(size)->Height(size));
        return boxes;
    }
    // Shows the widget in this much room, from the screen's upper left corner.
    static void ShowIn(float width, float height, const Handle<Widget>& widget) {
        widget->Transform({0, 1}, {0, 1}, {0, -height}, {width, 0});
        widget->Render();
    }
    static std::string Places(const Widget& parent) {
        std::string places;
        for (auto& child : parent.children) places += Where(*child) + ", ";
        return places;
    }
};

constexpr float Full = Size::Full;

}  // namespace

TEST_F(ContainersTest, ManyChangesAtOnceNeedOneLayout) {
    struct Counted : Rows {
        int layouts = 0;
        void Arrange() override {
            ++layouts;
            Rows::Arrange();
        }
    };
    Ref<String> text("one");
    std::vector<Handle<Widget>> rows;
    for (int i = 0; i < 10; ++i) rows.push_back(New<Rows>()->PreferredHeight()->Children({New<TxtV>()->Text(text)}));
    auto column = New<Counted>();
    column->PreferredHeight()->Children(rows);
    column->Render();
    float before = column->GetPreferredHeight(0);
    column->layouts = 0;
    {
        LayoutPause pause;
        text.Set("one\ntwo");
        EXPECT_EQ(column->layouts, 0);
    }
    EXPECT_EQ(column->layouts, 1);
    EXPECT_EQ(column->GetPreferredHeight(0), 2 * before);
    column->Destroy();
}

TEST_F(ContainersTest, StacksShareTheFreeSpaceOrPlaceTheirBlock) {
    struct Case {
        Handle<Stack> stack;
        Widgets children;
        const char* places;
        float measure;
    };
    Case cases[] = {
        {New<Rows>()->Gap(10), Boxes({100, Full, 100}), "100 0 100 100, 0 110 300 280, 100 400 100 100, ", 220},
        {New<Rows>()->Gap(10), Boxes({100, 50}), "100 170 100 100, 125 280 50 50, ", 160},
        {New<Rows>()->Main(Alignment::Start)->Cross(Alignment::End), Boxes({100}), "200 0 100 100, ", 100},
        {New<Rows>()->Main(Alignment::End)->Cross(Alignment::Start), Boxes({100}), "0 400 100 100, ", 100},
        {New<Cols>()->Gap(20), Boxes({100, Full, Full}), "0 200 100 100, 120 0 80 500, 220 0 80 500, ", 140},
        {New<Cols>()->Main(Alignment::End)->Cross(Alignment::Start), Boxes({100}), "200 0 100 100, ", 100},
        {New<Cols>()->Gap(10), Widgets{std::vector<Handle<Widget>>()}, "", -10},
        // If there is too little room, nothing overflows.
        {New<Rows>(), Boxes({400}), "0 50 300 400, ", 400},
        {New<Cols>()->Gap(40), Boxes({60, 200, 120}), "0 220 60 60, 70 150 110 200, 190 190 110 120, ", 460},
    };
    for (auto& [stack, children, places, measure] : cases) {
        stack->children = children;
        ShowIn(300, 500, stack);
        EXPECT_EQ(Places(*stack), places);
        EXPECT_EQ(std::min(stack->GetPreferredHeight(0), stack->GetPreferredWidth(0)), measure);
        stack->Destroy();
    }
}

TEST_F(ContainersTest, TextsThatShrinkTakeTheRoomThatIsLeft) {
    Handle<TxtH> title = New<TxtH>()->Text("A title that is far too long for its row")->Shrinks(true);
    Handle<Box> icon = New<Box>()->Width(40), value = New<Box>();
    auto row = New<Cols>()->Children({title, value, icon});
    ShowIn(340, 60, row);
    EXPECT_EQ(Places(*row), "0 0 200 60, 200 0 100 60, 300 0 40 60, ");
    EXPECT_GT(row->GetPreferredWidth(60), 340) << "it asks for all that the text would take";
    row->UpdateChildren({title, icon});
    EXPECT_EQ(Places(*row), "0 0 300 60, 300 0 40 60, ");
    Ref<String> words{""};
    row->UpdateChildren({title, New<TxtH>()->Text(words)->FullWidth(), icon});
    EXPECT_EQ(Places(*row), "0 0 300 60, 300 0 0 60, 300 0 40 60, ") << "what has little to say leaves the rest";
    words.Set("More than it has room for");
    EXPECT_EQ(Places(*row), "0 0 200 60, 200 0 100 60, 300 0 40 60, ");

    auto summary = New<TxtH>()->Text("{Grade} {Score} | {Perfect} / {Great} / {Good} / {Miss}")->FullWidth();
    row->UpdateChildren({New<TxtH>()->Text("A short title")->Shrinks(true), summary});
    EXPECT_EQ(summary->GetObject().Get<Text::ShownText>()->Lines().size(), 2u) << "all of it is seen";
    title = New<TxtH>()->Text("A title of some length")->Shrinks(true);
    row->UpdateChildren({title, summary});
    EXPECT_GT(title->GetObject().Size().x, title->GetPreferredWidth(60) * 0.59f) << "it can still be read";
    row->UpdateChildren({New<TxtH>()->Text("A title of medium")->Shrinks(true), summary});
    EXPECT_EQ(summary->GetObject().Get<Text::ShownText>()->Lines().size(), 2u) << "its end is not cut for that";
    row->Destroy();
}

TEST_F(ContainersTest, AChangedMeasureLaysParentsOutUpTheTree) {
    auto inner = New<Cols>()->Children(Boxes({50}))->PreferredWidth()->Height(30);
    auto outer = New<Cols>()->Main(Alignment::Start)->Children({inner, New<Box>()->Width(20)});
    ShowIn(300, 100, outer);
    EXPECT_EQ(Places(*outer), "0 35 50 30, 50 0 20 100, ");
    inner->UpdateChildren(Boxes({50, 60}));
    EXPECT_EQ(Places(*outer), "0 35 110 30, 110 0 20 100, ");
    EXPECT_EQ(outer->GetPreferredWidth(0), 130);
    outer->Destroy();
}

TEST_F(ContainersTest, ATextMayChangeWhileThoseBesideItAreMounted) {
    struct Writer : Box {
        Ref<String> text;
        void Bind() override { text.Set("A longer text"); }
    };
    for (Handle<Widget> stack : {Handle<Widget>(New<Cols>()), Handle<Widget>(New<Rows>()), Handle<Widget>(New<Container>())}) {
        Ref<String> text{"A text"};
        auto writer = New<Writer>();
        writer->text = text;
        Handle<TxtH> label;
        ShowIn(300, 100, stack->Children({New<TxtH>()->Text(text)->Self(label), writer, New<Box>()}));
        EXPECT_EQ(text.Value(), "A longer text");
        EXPECT_GT(label->GetPreferredWidth(0), 100);
        stack->Destroy();
    }
}

TEST_F(ContainersTest, ALongColumnIsNotLaidOutAnewForEachOfItsRows) {
    struct Counter : Box {
        int* count;
        void Layout() override { ++*count; }
    };
    int count = 0;
    std::vector<Handle<Widget>> rows;
    for (int i = 0; i < 1000; ++i) {
        auto counter = New<Counter>()->Width(10);
        counter->count = &count;
        rows.push_back(New<Cols>()->Height(1)->Children({counter}));
    }
    auto column = New<Rows>()->Children(std::move(rows));
    column->Render();
    EXPECT_LE(count, 3000);
    column->Destroy();
}

TEST_F(ContainersTest, GridsAndLinesWrap) {
    auto grid = New<Grd>()->Children(Boxes({1, 1, 1, 1, 1}));
    ShowIn(800, 180, grid);
    EXPECT_EQ(Places(*grid), "20 20 240 60, 280 20 240 60, 540 20 240 60, 20 100 240 60, 280 100 240 60, ");
    EXPECT_EQ(grid->GetPreferredHeight(0), 140);
    grid->Destroy();

    auto lines = New<WrapContainer>()->Children(Boxes({200, 100, 80, 500}));
    ShowIn(400, 500, lines);
    EXPECT_EQ(Places(*lines), "0 0 200 60, 220 0 100 60, 0 80 80 60, 0 160 400 60, ");
    EXPECT_EQ(lines->GetPreferredHeight(0), 220);
    lines->Destroy();

    auto tags = New<TagCols>()->Main(Alignment::End)->Children(Boxes({50, 60}));
    ShowIn(200, 40, tags);
    EXPECT_EQ(Places(*tags), "80 0 50 40, 140 0 60 40, ");
    tags->UpdateChildren(Boxes({150, 60}));
    EXPECT_EQ(Places(*tags), "0 0 150 40, 160 0 60 40, ");
    tags->Destroy();
}

TEST_F(ContainersTest, ContainersAskForWhatTheyHold) {
    Ref<float> follows{40.0f};
    auto box = New<Container>()->Children({New<Box>()->Width(30)->Height(Full)->Margin(1, 2, 3, 4), New<Box>()});
    auto sized = New<SizeContainer>()->GetHeight([=] { return Dep<float>(follows); });
    auto rows = New<Rows>()->Main(Alignment::Start)->Children({box, sized});
    ShowIn(300, 300, rows);
    EXPECT_EQ(Places(*rows), "133 0 34 6, 0 6 300 40, ");
    follows.Set(70);
    EXPECT_EQ(Where(*sized), "0 6 300 70");
    rows->Destroy();
}

TEST_F(ContainersTest, ARowOutlivesWhoeverLaidOutItsList) {
    Ref<int> score{1};
    Dep<int> shown;
    auto list = New<ListV>()->ItemHeight(100)->Count(1)->CreateItem([&](int) {
        shown = Computed(score, [](int now) { return now; });
        return New<Box>();
    });
    New<Owner>()->BuildWithin([&] { ShowIn(300, 300, list); });  // like a section that is replaced by another one
    Counted::EmptyBin();
    score.Set(2);
    EXPECT_EQ(shown.Get(), 2);
    list->Destroy();
}

TEST_F(ContainersTest, AListGrowsWithWhatItLists) {
    Ref<int> count{1};
    Handle<Box> after;
    auto list = New<ListV>()->ItemHeight(100)->Count(count)->CreateItem([](int row) { return New<Lbl>()->Text(ToText(row)); });
    auto column = New<Rows>()->Main(Alignment::Start)->Children({list, New<Box>()->Height(10)->Self(after)});
    ShowIn(300, 800, column);
    EXPECT_EQ(Where(*after), "0 100 300 10");
    count.Set(3);
    EXPECT_EQ(Where(*after), "0 340 300 10");
    EXPECT_TRUE(device.Shows("2"));
    column->Destroy();
}

TEST_F(ContainersTest, AListHasWidgetsOnlyForRowsInView) {
    Ref<int> count{10000};
    int made = 0;
    auto list = New<ListV>()->ItemHeight(100)->Count(count)->CreateItem([&](int) -> Handle<Widget> {
        ++made;
        return New<Box>();
    });
    EXPECT_EQ(list->GetPreferredHeight(0), 1199980);
    int before = Widget::Live();
    for (int time = 0; time < 2; ++time) {
        made = 0;
        Ref<WidgetTransform> place;
        place = Ref(WidgetTransform{{0, 1}, {1, 1}, {0, -1199980}, {0, 0}});
        list->Transform(place);
        list->Render();
        EXPECT_EQ(made, 7);
        place.Set({{0, 1}, {1, 1}, {0, -1199980 + 600000}, {0, 600000}});
        EXPECT_EQ(made, 7 + 7);
        place.Set({{0, 1}, {1, 1}, {0, -1199980 + 600010}, {0, 600010}});
        EXPECT_EQ(made, 7 + 7) << "rows that stay in view are kept";
        Counted::EmptyBin();
        EXPECT_EQ(Widget::Live(), before + 7);
        list->Destroy();
        Counted::EmptyBin();
        EXPECT_EQ(Widget::Live(), before);
    }
}
