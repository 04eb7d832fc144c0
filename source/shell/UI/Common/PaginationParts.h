// What the paged list (PaginationV.h) shows in its slots: a frame around each item, a line between pages, and a marker at
// either end. `view` is the visible part of the list: its top and its bottom, counted downwards from the list's top.
#pragma once
#include "UI/CompositeWidget.h"

namespace Vantrel::UI::Common {

// Dims an item unless the middle of the view lies on it.
class PaginationContainerV : public CompositeWidget {
public:
    // The range in which the middle of the view must lie. A new range takes effect at the next change of the view.
    PROPERTY(Vector2, range, Range)
    PROPERTY(Dep<Vector2>, view, View)
    PROPERTY(Action, onFocus, OnFocus)  // each time the item moves into the middle of the view

protected:
    Handle<Widget> Setup() override;
};

// A line with the number of a page, and arrows that point to that page. Between two pages, it names the one that the middle
// of the view is on.
enum class SeparatorType { Next, Both, Previous };
class SeparatorV : public CompositeWidget {
public:
    SeparatorV() { height = 40; }
    PROPERTY(int, page, Page)  // the page that begins below the line; the first is 0
    PROPERTY(SeparatorType, type, Type)
    PROPERTY(float, position, Position)
    PROPERTY(Dep<Vector2>, view, View)

protected:
    Handle<Widget> Setup() override;
};

// The marker at an end of the list: more can be loaded, there is nothing more, or a page is being loaded.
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
