// Brings a window to the front for the player, even a minimized one. If it is on another workspace, the desktop decides.
#pragma once

struct SDL_Window;

namespace Vantrel::Loop {

void Activate(SDL_Window* window);

}  // namespace Vantrel::Loop
