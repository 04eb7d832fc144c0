// Keeps widgets from being laid out anew for each of many changes, such as those of a new language, or what many sections get
// in one frame. When it ends, each of them is laid out once, from the inside out.
#pragma once
#include <unordered_set>
#include <vector>

#include "UI/Widget.h"

namespace Vantrel::UI {

class LayoutPause {
public:
    LayoutPause() : outer_(std::exchange(current_, this)) {}
    LayoutPause(const LayoutPause&) = delete;
    ~LayoutPause();

    // Whether the widget is laid out later.
    static bool Delays(Widget& widget);

private:
    static inline LayoutPause* current_ = nullptr;
    LayoutPause* outer_;
    std::vector<Handle<Widget>> waiting_;
    std::unordered_set<Widget*> known_;
};

}  // namespace Vantrel::UI
