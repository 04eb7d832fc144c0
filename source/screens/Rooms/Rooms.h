// Playing together: the way into a room, and the screens of its tabs.
#pragma once

namespace Vantrel::Routes {

// To be called before the first screen.
void TakeRooms();

}  // namespace Vantrel::Routes
