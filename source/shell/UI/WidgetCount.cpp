#include "UI/WidgetCount.h"

#include "UI/Widget.h"
#include "base/Frame.h"
#include "base/Limits.h"

namespace Vantrel::UI {

void CheckWidgetCount() {
    static int frame = -1, countBefore = 0;
    if (std::exchange(frame, Frame::Number()) != Frame::Number()) countBefore = Widget::Live();
    Limits::Widgets.Check(Widget::Live() - countBefore);
}

}  // namespace Vantrel::UI
