#include "UI/MeasuringWidget.h"

namespace Vantrel::UI {

void MeasuringWidget::Layout() {
    layout_.Run([this] {
        if (IsMounted()) Arrange();
    });
}

void MeasuringWidget::OnChildrenPreferredSizeChanged() {
    if (IsMountingChildren()) return;
    bool isWithin = layout_.IsRunning();  // then whoever lays this widget out also culls it
    Layout();
    if (!isWithin) Cull();
}

}  // namespace Vantrel::UI
