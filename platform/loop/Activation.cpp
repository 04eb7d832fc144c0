#include "loop/Activation.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>

namespace Vantrel::Loop {

// Asks the window manager directly. SDL raises only a window that is shown, and showing one through SDL blocks until it
// appears, which may never happen on another workspace.
static void ActivateInX(::Display* display, ::Window window) {
    constexpr long ForTheUser = 2;
    XEvent wish{.xclient{.type = ClientMessage, .window = window, .format = 32}};
    wish.xclient.message_type = XInternAtom(display, "_NET_ACTIVE_WINDOW", False);
    wish.xclient.data.l[0] = ForTheUser;
    XMapWindow(display, window);
    XSendEvent(display, DefaultRootWindow(display), False, SubstructureNotifyMask | SubstructureRedirectMask, &wish);
    XFlush(display);
}

void Activate(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    bool isInX = SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_X11;
    if (isInX) ActivateInX(info.info.x11.display, info.info.x11.window);
    SDL_RaiseWindow(window);
}

}  // namespace Vantrel::Loop
