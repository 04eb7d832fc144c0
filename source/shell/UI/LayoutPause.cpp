#include "UI/LayoutPause.h"

#include "base/Try.h"

namespace Vantrel::UI {

bool LayoutPause::Delays(Widget& widget) {
    if (!current_) return false;
    if (current_->known_.insert(&widget).second) current_->waiting_.emplace_back(&widget);
    return true;
}

// A widget whose measure changes in its layout reports that to its parent, which then joins the end of this queue.
LayoutPause::~LayoutPause() {
    for (size_t i = 0; i < waiting_.size(); ++i) {
        Handle<Widget> widget = waiting_[i];
        known_.erase(widget.Get());
        if (!widget->IsMounted()) continue;
        Try([&] {
            widget->Layout();
            widget->Cull();
        });
    }
    current_ = outer_;
}

}  // namespace Vantrel::UI
