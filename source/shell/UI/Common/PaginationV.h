// The list of items that a server delivers page by page. It holds the pages loaded so far, asks for another when one scrolls
// to either end, and has widgets only for what is in view. The page and the item in the middle of the view are the current
// page and the focused item.
//
// It does not scroll by itself: its owner puts it into a scroll view and tells it which part is seen, and hands each page
// that it is asked for to AddPreviousPage or AddNextPage. Positions count downwards from the list's top.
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
    PROPERTY(Dep<Vector2>, view, View)            // the top and the bottom of what is seen
    PROPERTY(Ref<int>, currentPage, CurrentPage)  // kept up to date by the list
    PROPERTY(Dep<int>, pageCount, PageCount)      // -1 for a list without an end, which goes on at a cursor
    PROPERTY(Dep<String>, cursor, Cursor)         // null where nothing follows
    PROPERTY(MakeCard, createItemWidget, CreateItemWidget)
    PROPERTY(float, itemHeight, ItemHeight)
    PROPERTY(LoadPage, onLoad, OnLoad)       // ends when the page has been added; shows by itself what goes wrong
    PROPERTY(Handler<float>, onShift, OnShift)  // the height that a page put in front has added above what is seen
    PROPERTY(Handler<Item>, onFocus, OnFocus)

    bool HasMorePrevious() const { return startingPage_ > 0 && currentPage.Value() > 0; }
    bool HasMoreNext() const;
    std::pair<int, int> PageRange() const { return {startingPage_, EndPage() - 1}; }
    bool HasPage(int page) const { return page >= startingPage_ && page < EndPage(); }
    // Where to scroll to see the page: the top for one before those that are loaded, the bottom for one after them.
    float GetPageOffset(int page) const;

    void AddPreviousPage(Items items);
    void AddNextPage(Items items);
    void UpdatePages(int startingPage, std::vector<Items> pages);
    // Loads more where an end is seen, as each change of the view does.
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
        int page, index;  // of a card: within its page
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
    void OnPagesChanged(bool keepsCards, bool isInFront);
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

    std::vector<Slot> slots_;        // from the top
    std::vector<float> separators_;  // their tops: in front of each page, and after the last
    float preferredHeight_ = 0;
    std::vector<Slot> inView_;       // those that must have a widget, and those that have one
    std::vector<Child> shown_;
    Repeated refresh_;
};

}  // namespace Vantrel::UI::Common
