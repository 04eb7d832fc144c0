// Whether the interface stays responsive: layout, lists, and opening a screen.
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

class ScrolledList {
public:
    explicit ScrolledList(int cards) {
        std::vector<PaginationV::Item> items;
        for (int i = 0; i < cards; ++i) items.push_back(Core::PostItem());
        scroll_->Children({
            New<PaginationV>(0, std::vector<PaginationV::Items>{items})->View(scroll_->VisibleBand())->CurrentPage(Ref(0))
                ->PageCount(1)->ItemHeight(240)->CreateItemWidget([](auto&) { return New<Lbl>()->Text("A card"); }),
        });
        scroll_->Render();
    }
    ~ScrolledList() { scroll_->Destroy(); }

    void RunFrames(int count, float step) {
        while (--count >= 0) {
            offset_ = offset_ < 20000 ? offset_ + step : 1000;
            scroll_->SetOffset(offset_);
            Loop::RunFrame(Frame::Time() + 1 / 60.0);
        }
    }

private:
    Handle<ScrollV> scroll_ = New<ScrollV>();
    float offset_ = 1000;
};

}  // namespace

static const Benchmark scrolling("widgets/scroll-10000-cards", [](Race& race) {
    Shell shell(1422, 800);
    ScrolledList many(10000), few(100);
    race.Run([&] { many.RunFrames(100, 15); }, {{"100-cards", [&] { few.RunFrames(100, 15); }}});

    ScrolledList list(10000);  // begins where no card is near an edge
    list.RunFrames(10, 1);
    long before = Allocations();
    list.RunFrames(10, 1);
    if (Allocations() != before) throw Error("Scrolling allocates memory though no card comes into view");
});

}  // namespace Vantrel::Benchmarks
