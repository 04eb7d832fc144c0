// A list of items that a server delivers page by page. It holds the pages loaded so far, requests another when the user
// scrolls to either end, and has widgets only for what is in view. The page and the item in the middle of the view are the
// current page and the focused item.
//
// It does not scroll by itself: its owner puts it into a scroll view, tells it which part is visible, and passes each
// requested page to AddPreviousPage or AddNextPage. Positions count downwards from the list's top.
#pragma once
#include "Core/Item.h"
#include "UI/NativeWidget.h"
#include "UI/Repeated.h"

namespace Vantrel::UI::Common {

class PaginationV : public NativeWidget {
public:
    using Item = Shared<Core::IItem>;
    using Items = Array<Item>;
    using MakeCard = std::function<Handle<Widget>(const Item&)>;
    using LoadPage = std::function<Task<>(int page, bool isPrevious)>;

    PaginationV(int startingPage, std::vector<Items> pages) : startingPage_(startingPage), pages_(std::move(pages)) {
        height = Size::Preferred;
    }
    PROPERTY(Dep<Vector2>, view, View)            // the top and the bottom of the visible part
    PROPERTY(Ref<int>, currentPage, CurrentPage)  // kept up to date by the list
    PROPERTY(Dep<int>, pageCount, PageCount)      // -1 if unknown: the cursor then tells whether more follows
    PROPERTY(Dep<String>, cursor, Cursor)         // null if nothing follows
    PROPERTY(MakeCard, createItemWidget, CreateItemWidget)
    PROPERTY(float, itemHeight, ItemHeight)
    PROPERTY(LoadPage, onLoad, OnLoad)       // its task ends once the page is added; it reports errors itself
    PROPERTY(Handler<float>, onShift, OnShift)  // the height that a page inserted at the top has added
    PROPERTY(Handler<Item>, onFocus, OnFocus)

    bool HasMorePrevious() const { return startingPage_ > 0 && currentPage.Value() > 0; }
    bool HasMoreNext() const;
    std::pair<int, int> PageRange() const { return {startingPage_, EndPage() - 1}; }
    bool HasPage(int page) const { return page >= startingPage_ && page < EndPage(); }
    // The scroll offset of a page. A page before the loaded ones gives the list's top, a page after them its bottom.
    float GetPageOffset(int page) const;

    void AddPreviousPage(Items items);
    void AddNextPage(Items items);
    void UpdatePages(int startingPage, std::vector<Items> pages);
    // Requests another page if an end of the list is in view. Every change of the view does the same.
    void Update();

    void Layout() override;
    void Cull() override;
    float GetPreferredHeight(float) override { return preferredHeight_; }

protected:
    Handle<Scene::Object> Build() override { return Scene::Object::Create("PaginationV"); }
    void Bind() override;
    void Unbind() override;

private:
    enum class SlotKind { TopMarker, Separator, Card, BottomMarker };
    struct Slot {
        SlotKind kind;
        int page, index;  // the index is that of a card within its page
        float top, height;
        bool IsSameAs(const Slot& other) const {
            return kind == other.kind && page == other.page && index == other.index;
        }
    };
    struct Child {
        Slot slot;
        Handle<Widget> widget;
        Ref<WidgetTransform> place;
        bool isOutdated = false;
    };

    int EndPage() const { return startingPage_ + static_cast<int>(pages_.size()); }
    float GetPadding() const;
    void PlaceSlots();
    void OnPagesChanged(bool keepsCards, bool isAddedAtTop);
    Task<> Load(int page, bool isPrevious, Ref<bool> isLoading);

    void Refresh();
    void UpdateCurrentPage();
    void UpdateSlots();
    void MoveTo(float top, Child& child);
    void Show(const Slot& slot);
    Handle<Widget> Make(const Slot& slot);

    int startingPage_;
    std::vector<Items> pages_;
    Ref<bool> isLoadingPrevious_, isLoadingNext_;

    std::vector<Slot> slots_;           // from the top
    std::vector<float> separatorTops_;  // the tops of the lines before each page and after the last
    float preferredHeight_ = 0;
    std::vector<Slot> slotsInView_;     // the slots that need a widget; shownChildren_ has the widgets
    std::vector<Child> shownChildren_;
    Repeated refresh_;
};

}  // namespace Vantrel::UI::Common
