// What the paged list (PaginationV.h) shows in its slots: a frame around each item, a line between pages, and a marker at
// either end. A view is the top and the bottom of what is seen of the list, counted downwards from the list's top.
#pragma once
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

// Dims an item unless the middle of the view lies on it.
class PaginationContainerV : public CompositeWidget {
public:
    // Where the middle of the view must lie. When the item moves, this holds from the next change of the view on.
    PROPERTY(Vector2, range, Range)
    PROPERTY(Dep<Vector2>, view, View)
    PROPERTY(Action, onFocus, OnFocus)  // each time the item comes under the middle

protected:
    Handle<Widget> Setup() override;
};

// The number of a page between two bars, with arrows that point to it. A line between two pages names the one that the
// middle of the view lies on.
enum class SeparatorType { Next, Both, Previous };
class SeparatorV : public CompositeWidget {
public:
    SeparatorV() { height = 40; }
    PROPERTY(int, page, Page)  // the one that begins here; the first is 0
    PROPERTY(SeparatorType, type, Type)
    PROPERTY(float, position, Position)
    PROPERTY(Dep<Vector2>, view, View)

protected:
    Handle<Widget> Setup() override;
};

// Says that more can be loaded, or nothing more, or that it is being loaded.
enum class PullToLoadType { None, Down, Up };
class PullToLoadV : public CompositeWidget {
public:
    PullToLoadV() { height = 80; }
    PROPERTY(Dep<bool>, isLoading, IsLoading)
    PROPERTY(PullToLoadType, type, Type)

protected:
    Handle<Widget> Setup() override;

private:
    Handle<Widget> MakeHint() const;
};

}  // namespace Vantrel::UI::Common
