// Postpones layouts while many things change at once, such as all texts with a new language, or many sections that get their
// content in one frame. When the pause ends, each affected widget is laid out once, from the inside out.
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

    // Returns true during a pause; the widget is then laid out at its end.
    static bool Delays(Widget& widget);

private:
    static inline LayoutPause* current_ = nullptr;
    LayoutPause* outer_;
    std::vector<Handle<Widget>> waiting_;
    std::unordered_set<Widget*> known_;
};

}  // namespace Vantrel::UI
