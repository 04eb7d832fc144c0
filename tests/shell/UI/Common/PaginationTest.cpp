#include "UI/Common/PaginationV.h"

#include "Core/PostItem.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Stacks.h"
#include "UI/CompositeWidget.h"
#include "loop/Display.h"
#include "shell/UI/WidgetFixture.h"

using namespace Vantrel;
using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

namespace {

// A list in a scroll view of 700 units, as below a screen's header. Items are 100 high and named by page and place: "2.0".
class PaginationTest : public WidgetTest {
protected:
    Ref<int> currentPage{0}, pageCount{1};
    Ref<String> cursor{String()};
    Handle<ScrollV> scroll;
    Handle<PaginationV> list;
    std::map<std::string, Handle<Box>> cards;
    std::string asked, focused;           // requested pages, as "<1" for above or "1>" for below; focused items
    std::vector<Completion<>> loads;      // for the requested pages

    ~PaginationTest() override {
        if (scroll) Close();
    }

    static PaginationV::Items Page(int page, int size) {
        std::vector<PaginationV::Item> items;
        for (int i = 0; i < size; ++i) {
            Core::PostItem item;
            item.name = Format("{0}.{1}", page, i);
            items.push_back(item);
        }
        return items;
    }
    void Show(int page, int size, int count) {
        currentPage.Set(page);
        pageCount.Set(count);
        scroll = New<ScrollV>()->Transform({0, 0}, {1, 1}, {0, 0}, {0, -100})->Children({New<Box>()});
        scroll->Render();
        list = New<PaginationV>(page, std::vector{Page(page, size)})->View(scroll->VisibleBand())->CurrentPage(currentPage)
            ->PageCount(pageCount)->Cursor(cursor)->ItemHeight(100)
            ->CreateItemWidget([this](const PaginationV::Item& item) { return cards[item->Name().ToStd()] = New<Box>(); })
            ->OnLoad([this](int page, bool isPrevious) {
                asked += Format(isPrevious ? "<{0} " : "{0}> ", page).ToStd();
                return loads.emplace_back().GetTask();
            })
            ->OnShift([this](float height) { scroll->Shift(height); })
            ->OnFocus([this](const PaginationV::Item& item) { focused += item->Name().ToStd() + " "; });
        scroll->UpdateChildren({New<Rows>()->PreferredHeight()->Children({list})});
        ScrollTo(80);
    }
    void Close() {
        scroll->Destroy();
        for (auto& load : loads) load.TryCancel();
        scroll = nullptr, list = nullptr;
        cards.clear();
    }
    void ScrollTo(float offset) {
        scroll->SetOffset(offset);
        Wait(1.0 / 64);
    }
    // The distance from the list's top. PixelOf is the place on the screen, from the bottom.
    float TopOf(const std::string& card) {
        return list->GetObject().Place().Bounds().Max().y - cards.at(card)->Bounds().Max().y;
    }
    float PixelOf(const std::string& card) { return cards.at(card)->Bounds().y; }
    std::string Shown() const {
        std::string shown;
        for (auto& [name, card] : cards) {
            if (card->IsMounted()) shown += name + " ";
        }
        return shown;
    }
};

}  // namespace

TEST_F(PaginationTest, SlotsFollowEachOtherBelowAPadding) {
    Show(0, 3, 1);
    EXPECT_EQ(TopOf("0.0"), 380);
    EXPECT_EQ(TopOf("0.1"), 500);
    EXPECT_EQ(TopOf("0.2"), 620);
    EXPECT_EQ(list->GetPreferredHeight(0), 960 + 60 + 80);
    EXPECT_EQ(list->GetPageOffset(0), 80);
    EXPECT_EQ(list->GetPageOffset(-5), 0);
    EXPECT_EQ(list->GetPageOffset(7), 1100 - 700);
    EXPECT_EQ(PixelOf("0.0"), 300) << "the first item can be scrolled to the middle";
}

TEST_F(PaginationTest, PagesAreNumberedAndBothEndsTellWhetherThereIsMore) {
    Show(0, 3, 2);
    Wait(0.25);
    auto opacity = [this](const char* card) { return cards.at(card)->GetObject().Parent()->GetGroup()->alpha; };
    EXPECT_EQ(std::pair(opacity("0.0"), opacity("0.1")), std::pair(1.0f, 0.5f)) << "the item in the middle stands out";
    auto seenAt = [&](float offset) {
        ScrollTo(offset);
        Wait(0.25);
        std::string seen;
        for (auto& text : device.Texts()) seen += text.ToStd() + ", ";
        return seen;
    };
    EXPECT_EQ(seenAt(0), "Nothing more to load, 1, ");
    EXPECT_EQ(seenAt(list->GetPageOffset(1)), "1, Loading..., ");
    list->AddNextPage(Page(1, 3));
    loads[0].TryComplete();
    EXPECT_EQ(seenAt(list->GetPageOffset(1) - 500), "1, ") << "above the second page the arrow points to the first";
    EXPECT_EQ(seenAt(list->GetPageOffset(1) - 200), "2, ") << "and then to the second";
    EXPECT_EQ(seenAt(list->GetPageOffset(2)), "2, Nothing more to load, ");
}

TEST_F(PaginationTest, TheFirstItemReachesTheMiddleAlsoWhenTheWindowHasTurned) {
    Show(0, 3, 1);
    focused.clear();
    Display::SetSize(800, 1422);
    Wait(0.1);
    EXPECT_EQ(focused, "") << "it is still there";
    EXPECT_EQ(PixelOf("0.0"), (1422 - 100 - 100) / 2);
}

TEST_F(PaginationTest, AnEarlierPageComesInAboveWithoutAJump) {
    Show(2, 3, 9);
    device.Press({100, 300}), device.Move({100, 290}), device.Move({100, 250});  // scrolls by 40, to 40
    EXPECT_EQ(asked, "");
    device.Move({100, 230}), device.Move({100, 230});
    Wait(0.1);
    EXPECT_EQ(asked, "<1 ");
    float pixel = PixelOf("2.1");
    auto card = cards["2.1"];
    focused.clear();
    list->AddPreviousPage(Page(1, 3));
    EXPECT_EQ(scroll->View().Value().offset, 20 + 420);
    for (int frame = 0; frame < 5; ++frame) {
        EXPECT_EQ(PixelOf("2.1"), pixel);
        Wait(1.0 / 64);
    }
    EXPECT_EQ(cards["2.1"], card) << "cards in view are kept";
    EXPECT_EQ(focused, "");
    device.Move({100, 200});
    EXPECT_EQ(PixelOf("2.1"), pixel - 30) << "the finger still holds it";
    EXPECT_EQ(TopOf("2.0") - TopOf("1.2"), 180) << "a separator lies between them";
    device.Release();
}

TEST_F(PaginationTest, ALaterPageComesInWithoutAJumpWhileTheEndIsPulled) {
    Show(0, 3, 9);
    ScrollTo(list->GetPageOffset(1));
    EXPECT_EQ(asked, "1> ");
    device.Press({100, 100}), device.Move({100, 120}), device.Move({100, 720});
    float pixel = PixelOf("0.2");
    list->AddNextPage(Page(1, 20));
    loads[0].TryComplete();
    Wait(1.0 / 64);
    EXPECT_EQ(PixelOf("0.2"), pixel);
    device.Move({100, 730});
    EXPECT_NEAR(PixelOf("0.2"), pixel + 10, 0.01);
    device.Release();
    EXPECT_EQ(asked, "1> ") << "and no more than that";
}

TEST_F(PaginationTest, ACardThatCannotBeMadeLeavesItsPlaceEmpty) {
    struct Broken : CompositeWidget {
        Handle<Widget> Setup() override { throw Error("card"); }
    };
    Show(0, 3, 1);
    auto make = list->createItemWidget;
    list->CreateItemWidget([=](const PaginationV::Item& item) -> Handle<Widget> {
        if (item->Name() == "1.0") throw Error("item");
        return item->Name() == "1.1" ? Handle<Widget>(New<Broken>()) : make(item);
    });
    list->UpdatePages(1, {Page(1, 4)});
    ScrollTo(81);
    EXPECT_EQ(Shown(), "1.2 1.3 ");
    EXPECT_EQ(TopOf("1.2"), 620);
}

TEST_F(PaginationTest, CardsStayApartWhenAShortPageComesInAbove) {
    Show(2, 3, 9);
    ScrollTo(0);
    list->AddPreviousPage(Page(1, 1));
    Wait(1.0 / 64);
    EXPECT_EQ(Shown(), "1.0 2.0 2.1 2.2 ");
    EXPECT_EQ(TopOf("1.0"), 380);
    EXPECT_EQ(TopOf("2.0"), 560);
}

TEST_F(PaginationTest, EachEndAsksForOnePageAtATimeAndNeverForOneBeforeTheFirst) {
    Show(1, 3, 3);
    ScrollTo(20.5f);
    EXPECT_EQ(asked, "");
    ScrollTo(20);
    ScrollTo(0);
    EXPECT_EQ(asked, "<0 ");
    loads[0].TryFail(std::make_exception_ptr(Error("No answer")));
    ScrollTo(10);
    EXPECT_EQ(asked, "<0 <0 ") << "the next move tries again";
    list->AddPreviousPage(Page(0, 3));
    loads[1].TryComplete();
    EXPECT_EQ(currentPage.Value(), 1) << "what is seen stays";
    EXPECT_EQ(list->PageRange(), (std::pair{0, 1}));
    ScrollTo(0);
    EXPECT_EQ(asked, "<0 <0 ") << "a jump to the top, while the first page is loaded";
    ScrollTo(list->GetPageOffset(2));
    EXPECT_EQ(asked, "<0 <0 2> ");
    loads[2].TryCancel();
    ScrollTo(0);
    ScrollTo(list->GetPageOffset(2));
    EXPECT_EQ(asked, "<0 <0 2> ") << "who cancels wants no more";
}

TEST_F(PaginationTest, PagesMayComeInTheMiddleOfAnUpdate) {
    Show(0, 3, 5);
    list->OnLoad([this](int page, bool) {
        list->AddNextPage(Page(page, 3));
        return Frame::Next();
    });
    list->OnFocus([this](const PaginationV::Item& item) {
        if (item->Name() == "1.0") list->UpdatePages(4, {Page(4, 1)});
    });
    ScrollTo(list->GetPageOffset(1));
    EXPECT_EQ(list->PageRange(), (std::pair{0, 1})) << "one page for each move";
    ScrollTo(TopOf("0.0") + 420 - 300);
    EXPECT_EQ(currentPage.Value(), 4);
    Wait(0.5);  // springs back to what is there
    EXPECT_EQ(Shown(), "4.0 ");
}

TEST_F(PaginationTest, AListWithoutAnEndGoesOnWhileThereIsACursor) {
    Show(0, 3, -1);
    EXPECT_FALSE(list->HasMoreNext());
    ScrollTo(list->GetPageOffset(1));
    EXPECT_EQ(asked, "");
    cursor.Set("next");
    ScrollTo(80);
    ScrollTo(list->GetPageOffset(1));
    EXPECT_EQ(asked, "1> ");
    pageCount.Set(-2);
    EXPECT_FALSE(list->HasMoreNext());
    pageCount.Set(-1);
    cursor.Set(String());
    list->AddNextPage(Page(1, 2));
    EXPECT_FALSE(list->HasMoreNext());
    EXPECT_EQ(list->PageRange(), (std::pair{0, 1}));
}

TEST_F(PaginationTest, OnlyWhatIsInViewHasWidgets) {
    int widgets[2], cells[2];
    for (int time : {0, 1}) {
        focused.clear();
        Show(0, 10000, 1);
        ScrollTo(600000);
        EXPECT_EQ(Shown(), "0.4996 0.4997 0.4998 0.4999 0.5000 0.5001 0.5002 ");
        EXPECT_EQ(focused, "0.0 0.4999 ");
        list->UpdatePages(0, {});
        EXPECT_EQ(Shown(), "");
        Close();
        Counted::EmptyBin();
        widgets[time] = Widget::Live();
        cells[time] = Reactivity::CellBase::Live();
    }
    EXPECT_EQ(widgets[1], widgets[0]);
    EXPECT_EQ(cells[1], cells[0]);
}
