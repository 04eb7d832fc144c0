// Playing together: the way into a room, and the screens of its tabs.
#pragma once

namespace Vantrel::Routes {

// From then on items lead into rooms, and rooms have their tabs.
void ConnectRooms();

}  // namespace Vantrel::Routes
