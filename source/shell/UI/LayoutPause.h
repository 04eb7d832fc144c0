// Keeps widgets from being laid out anew for each of many changes, such as those of a new language. When it ends, each of them
// is laid out once, from the inside out.
#pragma once
#include <unordered_set>
#include <vector>

#include "UI/MeasuringWidget.h"

namespace Vantrel::UI {

class LayoutPause {
public:
    LayoutPause() : outer_(std::exchange(current_, this)) {}
    LayoutPause(const LayoutPause&) = delete;
    ~LayoutPause();

    // Whether the widget is laid out later.
    static bool Delays(MeasuringWidget& widget);

private:
    static inline LayoutPause* current_ = nullptr;
    LayoutPause* outer_;
    std::vector<Handle<MeasuringWidget>> waiting_;
    std::unordered_set<MeasuringWidget*> known_;
    MeasuringWidget* due_ = nullptr;
};

}  // namespace Vantrel::UI
