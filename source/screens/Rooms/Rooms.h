// Playing together: the way into a room, and the screens of its tabs.
#pragma once

namespace Vantrel::Routes {

// Registers how items lead into rooms, and the tabs that a room has.
void ConnectRooms();

}  // namespace Vantrel::Routes
