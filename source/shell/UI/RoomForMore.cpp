#include "UI/RoomForMore.h"

#include "UI/Widget.h"
#include "base/Frame.h"
#include "base/Limits.h"

namespace Vantrel::UI {

void CheckRoomForMore() {
    static int frame = -1, before = 0;
    if (std::exchange(frame, Frame::Number()) != Frame::Number()) before = Widget::Live();
    Limits::Widgets.Check(Widget::Live() - before);
}

}  // namespace Vantrel::UI
