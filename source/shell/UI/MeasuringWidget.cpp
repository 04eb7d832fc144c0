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
    bool isWithin = layout_.IsRunning();  // then the caller of the running layout also culls
    if (!isWithin && LayoutPause::Delays(*this)) return;
    Layout();
    if (!isWithin) Cull();
}

}  // namespace Vantrel::UI
