#include "UI/MeasuringWidget.h"

#include "UI/LayoutPause.h"

namespace Vantrel::UI {

void MeasuringWidget::Layout() {
    layout_.Run([this] {
        if (IsMounted()) Arrange();
    });
}

void MeasuringWidget::OnChildrenPreferredSizeChanged() {
    if (IsMountingChildren()) return;
    bool isLayingOut = layout_.IsRunning();  // then the caller of the running layout also culls
    if (!isLayingOut && LayoutPause::Delays(*this)) return;
    Layout();
    if (!isLayingOut) Cull();
}

}  // namespace Vantrel::UI
