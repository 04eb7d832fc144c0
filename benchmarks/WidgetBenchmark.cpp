// Whether the interface stays light in the hand: layout, lists, and opening a screen.
#include "Benchmark.h"
#include "Core/PostItem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/PaginationV.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"
#include "loop/FrameLoop.h"
#include "support/Shell.h"

namespace Vantrel::Benchmarks {

using namespace UI;
using namespace UI::Common;

// A screen of rows with a label, a text and a button each.
static Handle<Widget> MakeRows(int count) {
    std::vector<Handle<Widget>> rows;
    for (int i = 0; i < count; ++i) {
        rows.push_back(New<Cols>()->Gap(20)->Height(60)->Children({
            New<Lbl>()->Text(Format("Row {0}", i)),
            New<TxtH>()->Text(Format("Its text, number {0}", i)),
            New<Btn>(),
        }));
    }
    return New<ScrollV>()->Children({New<Rows>()->Gap(20)->PreferredHeight()->Children(std::move(rows))});
}

static const Benchmark layout("widgets/layout-of-1000", [](Race& race) {
    Shell shell(1422, 800);
    auto screen = MakeRows(250);
    screen->Render();
    race.Run([&] { screen->Layout(); }, {{"limit", 2e-3}});
});

static const Benchmark opening("widgets/open-and-close-200-rows", [](Race& race) {
    Shell shell(1422, 800);
    auto openAndClose = [] {
        auto screen = MakeRows(200);
        screen->Render();
        screen->Destroy();
        screen = nullptr;
        Counted::EmptyBin();
    };
    race.Run(openAndClose, {{"limit", 30e-3}});
});

namespace {

// A list that is scrolled to and fro by its own length in a few thousand frames.
class ScrolledList {
public:
    explicit ScrolledList(int cards) {
        std::vector<PaginationV::Item> items;
        for (int i = 0; i < cards; ++i) items.push_back(Core::PostItem());
        scroll_->Children({
            New<PaginationV>(0, std::vector<PaginationV::Items>{items})->View(scroll_->VisibleBand())->CurrentPage(Ref(0))
                ->PageCount(1)->ItemHeight(240)->CreateItemWidget([](auto&) { return New<Lbl>()->Text("A card"); }),
        });
    }
    void RunFrame(float step) {
        offset_ += step;
        if (offset_ > 20000) offset_ = 1000;
        scroll_->SetOffset(offset_);
        Loop::RunFrame(Frame::Time() + 1 / 60.0);
    }
    Handle<ScrollV> scroll_ = New<ScrollV>();

private:
    float offset_ = 1000;
};

}  // namespace

static const Benchmark scrolling("widgets/scroll-10000-cards", [](Race& race) {
    Shell shell(1422, 800);
    ScrolledList many(10000), few(100);
    // One at a time is on the screen.
    auto scroll = [](ScrolledList& list) {
        list.scroll_->Render();
        for (int frame = 0; frame < 1000; ++frame) list.RunFrame(15);
        list.scroll_->Destroy();
    };
    race.Run([&] { scroll(many); }, {{"100-cards", [&] { scroll(few); }}});

    many.scroll_->Render();
    for (int frame = 0; frame < 10; ++frame) many.RunFrame(1);
    long before = Allocations();
    for (int frame = 0; frame < 10; ++frame) many.RunFrame(1);
    if (Allocations() != before) throw Error("Scrolling allocates memory though no card comes into view");
    many.scroll_->Destroy();
});

}  // namespace Vantrel::Benchmarks
