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
    bool isWithin = layout_.IsRunning();  // then whoever lays this widget out also culls it
    if (!isWithin && LayoutPause::Delays(*this)) return;
    Layout();
    if (!isWithin) Cull();
}

}  // namespace Vantrel::UI
