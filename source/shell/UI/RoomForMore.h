// A server may send a page of a million sections, which would fill the memory. So whoever makes a part of a page for each
// entry of a list asks first.
#pragma once

namespace Vantrel::UI {

// Fails when too many widgets have been made in this frame.
void CheckRoomForMore();

}  // namespace Vantrel::UI
