#include "UI/Common/PaginationV.h"

#include "Canvas/CanvasSystem.h"
#include "UI/Common/PaginationParts.h"
#include "base/Try.h"

namespace Vantrel::UI::Common {

constexpr float PullToLoadHeight = 80, SeparatorHeight = 40, Gap = 20;
constexpr float LoadDistance = 20;  // more is loaded this close to an end

bool PaginationV::HasMoreNext() const {
    return pageCount.Value() == -1 ? !cursor.Value().IsNull() : EndPage() < pageCount.Value();
}

float PaginationV::GetPageOffset(int page) const {
    if (page < startingPage_) return 0;
    if (page >= EndPage()) return preferredHeight_ - (view.Value().y - view.Value().x);
    return separatorTops_[page - startingPage_] - Gap;
}

// Room above the first and below the last item, so that these can be scrolled to the middle of a screen's body, which is as
// high as the canvas without the header.
float PaginationV::GetPadding() const {
    if (std::ranges::all_of(pages_, &Items::IsEmpty)) return 0;
    constexpr float HeaderHeight = 100;
    return (Canvas::CanvasSystem::Size().Get().y - HeaderHeight - itemHeight) / 2 - 2 * SeparatorHeight;
}

void PaginationV::PlaceSlots() {
    slots_.clear();
    separatorTops_.clear();
    float padding = GetPadding(), top = 0;
    auto add = [&](SlotKind kind, int page, int index, float slotHeight) {
        if (kind == SlotKind::Separator) separatorTops_.push_back(top);
        slots_.push_back({kind, page, index, top, slotHeight});
        top += slotHeight + Gap;
    };
    add(SlotKind::TopMarker, 0, 0, PullToLoadHeight);
    add(SlotKind::Separator, startingPage_, 0, SeparatorHeight);
    top += padding;
    for (int page = startingPage_; page < EndPage(); ++page) {
        for (int i = 0; i < pages_[page - startingPage_].Size(); ++i) add(SlotKind::Card, page, i, itemHeight);
        if (page == EndPage() - 1) top += padding;
        add(SlotKind::Separator, page + 1, 0, SeparatorHeight);
    }
    // Even a short list is long enough to scroll both markers out of sight at once.
    top = std::max(top, view.Value().y - view.Value().x + PullToLoadHeight);
    add(SlotKind::BottomMarker, 0, 0, PullToLoadHeight);
    preferredHeight_ = top - Gap;
}

void PaginationV::AddPreviousPage(Items items) {
    --startingPage_;
    pages_.insert(pages_.begin(), std::move(items));
    OnPagesChanged(true, true);
}

void PaginationV::AddNextPage(Items items) {
    pages_.push_back(std::move(items));
    OnPagesChanged(true, false);
}

void PaginationV::UpdatePages(int startingPage, std::vector<Items> pages) {
    startingPage_ = startingPage;
    pages_ = std::move(pages);
    OnPagesChanged(false, false);
}

void PaginationV::OnPagesChanged(bool keepsCards, bool isAddedAtTop) {
    if (!IsMounted()) return;
    for (Child& child : shownChildren_) child.isOutdated |= !keepsCards || child.slot.kind != SlotKind::Card;
    float oldHeight = preferredHeight_;
    PlaceSlots();
    // The scroll view is shifted before its layout, so that it reports both changes at once and no card appears to jump.
    if (isAddedAtTop) onShift(preferredHeight_ - oldHeight);
    ReportPreferredSize();
    Update();
}

void PaginationV::Bind() {
    isLoadingPrevious_ = Ref(false);
    isLoadingNext_ = Ref(false);
    Watch(view, [this] { Update(); });
    Watch(Canvas::CanvasSystem::Size(), [this] { OnPagesChanged(true, false); });  // the middle item stays in the middle
    PlaceSlots();
    Refresh();
}

void PaginationV::Unbind() {
    for (Child& child : std::exchange(shownChildren_, {})) child.widget->Unmount();
}

void PaginationV::Update() {
    if (!IsMounted()) return;
    if (HasMorePrevious() && !isLoadingPrevious_.Value() && view.Value().x <= LoadDistance) {
        Spawn(Load(startingPage_ - 1, true, isLoadingPrevious_));
    }
    if (HasMoreNext() && !isLoadingNext_.Value() && view.Value().y >= preferredHeight_ - LoadDistance) {
        Spawn(Load(EndPage(), false, isLoadingNext_));
    }
    Refresh();
}

Task<> PaginationV::Load(int page, bool isPrevious, Ref<bool> isLoading) {
    isLoading.Set(true);
    try {
        co_await onLoad(page, isPrevious);
    } catch (const Cancelled&) {
        co_return;  // the flag stays set, so that nothing more is loaded at this end
    } catch (...) {
        // The next change of the view tries again.
    }
    isLoading.Set(false);
}

// Cards and handlers may change the pages or the view during the update, which then runs once more.
void PaginationV::Refresh() {
    refresh_.Run([this] {
        if (!IsMounted()) return;
        UpdateCurrentPage();
        UpdateSlots();
    });
}

void PaginationV::UpdateCurrentPage() {
    float center = (view.Value().x + view.Value().y) / 2;
    // A page reaches from the middle of one separator to the middle of the next.
    auto end = std::partition_point(separatorTops_.begin() + 1, separatorTops_.end(),
        [&](float top) { return top + SeparatorHeight / 2 < center; });
    int page = startingPage_ + static_cast<int>(end - separatorTops_.begin()) - 1;
    currentPage.Set(std::max(std::min(page, EndPage() - 1), startingPage_));
}

void PaginationV::UpdateSlots() {
    Vector2 seen = view.Value();
    auto from = std::ranges::partition_point(slots_, [&](const Slot& slot) { return slot.top + slot.height < seen.x; });
    auto to = std::partition_point(from, slots_.end(), [&](const Slot& slot) { return slot.top <= seen.y; });
    slotsInView_.assign(from, to);

    for (size_t i = 0; i < shownChildren_.size();) {
        Child& child = shownChildren_[i];
        auto slot = std::ranges::find_if(slotsInView_, [&](const Slot& other) { return other.IsSameAs(child.slot); });
        if (slot != slotsInView_.end() && !child.isOutdated) {
            MoveTo(slot->top, child);
            ++i;
        } else {
            Handle<Widget> widget = child.widget;
            shownChildren_.erase(shownChildren_.begin() + static_cast<ptrdiff_t>(i));
            widget->Unmount();
        }
    }
    for (const Slot& slot : slotsInView_) {
        if (refresh_.IsOutdated() || !IsMounted()) return;
        if (std::ranges::none_of(shownChildren_, [&](const Child& child) { return child.slot.IsSameAs(slot); })) Show(slot);
    }
}

static WidgetTransform PlaceAt(float top, float height) { return {{0, 1}, {1, 1}, {0, -top - height}, {0, -top}}; }
// The ranges of two neighbours meet in the middle of the gap between them.
static Vector2 FocusRange(float top, float height) { return {top - Gap / 2, top + height + Gap / 2}; }

// Only cards are moved; all other widgets are made anew when the pages change.
void PaginationV::MoveTo(float top, Child& child) {
    if (std::exchange(child.slot.top, top) == top) return;
    child.widget.As<PaginationContainerV>()->Range(FocusRange(top, itemHeight));
    child.place.Set(PlaceAt(top, itemHeight));
}

void PaginationV::Show(const Slot& slot) {
    Ref place(PlaceAt(slot.top, slot.height));
    Handle<Widget> widget = Make(slot)->Transform(place);
    shownChildren_.push_back({slot, widget, place});
    MountLate(*widget);
}

Handle<Widget> PaginationV::Make(const Slot& slot) {
    switch (slot.kind) {
        case SlotKind::TopMarker:
            return New<PullToLoadV>()->IsLoading(isLoadingPrevious_)
                ->Type(HasMorePrevious() ? PullToLoadType::Down : PullToLoadType::None);
        case SlotKind::BottomMarker:
            return New<PullToLoadV>()->IsLoading(isLoadingNext_)
                ->Type(HasMoreNext() ? PullToLoadType::Up : PullToLoadType::None);
        case SlotKind::Separator: {
            auto type = slot.page == startingPage_ ? SeparatorType::Next
                      : slot.page == EndPage()     ? SeparatorType::Previous
                                                   : SeparatorType::Both;
            return New<SeparatorV>()->Page(slot.page)->Type(type)->Position(slot.top)->View(view);
        }
        case SlotKind::Card: break;
    }
    Item item = pages_[slot.page - startingPage_][slot.index];
    auto frame = New<PaginationContainerV>()->View(view)->Range(FocusRange(slot.top, itemHeight));
    frame->OnFocus([this, item] { onFocus(item); });
    // The card's watches must end with the card.
    frame->BuildWithin([&] { Try([&] { frame->Children({createItemWidget(item)}); }); });
    return frame;
}

void PaginationV::Layout() {
    for (size_t i = 0; i < shownChildren_.size(); ++i) Handle(shownChildren_[i].widget)->Layout();
}

// Culls only the widgets in the list. The list itself stays active: it is longer than any screen.
void PaginationV::Cull() {
    for (size_t i = 0; i < shownChildren_.size(); ++i) Handle(shownChildren_[i].widget)->Cull();
}

}  // namespace Vantrel::UI::Common
