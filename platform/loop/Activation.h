// Brings a window to the player who has asked for it, also a minimized one. Of one on another workspace the desktop decides.
#pragma once

struct SDL_Window;

namespace Vantrel::Loop {

void Activate(SDL_Window* window);

}  // namespace Vantrel::Loop
