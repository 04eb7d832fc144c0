#include "loop/WaylandPictures.h"

#include <SDL2/SDL.h>
#include <SDL2/SDL_syswm.h>
#include <wayland-client.h>

#include "base/Frame.h"

namespace Vantrel::Loop {

WaylandPictures::WaylandPictures(SDL_Window* window) {
    SDL_SysWMinfo info;
    SDL_VERSION(&info.version);
    if (SDL_GetWindowWMInfo(window, &info) && info.subsystem == SDL_SYSWM_WAYLAND) window_ = info.info.wl.surface;
}

WaylandPictures::~WaylandPictures() { Forget(); }

void WaylandPictures::Forget() {
    if (answer_) wl_callback_destroy(std::exchange(answer_, nullptr));
}

void WaylandPictures::AskForNext() {
    static constexpr wl_callback_listener OnAnswer{
        .done = [](void* self, wl_callback*, uint32_t) { static_cast<WaylandPictures*>(self)->Forget(); },
    };
    if (!window_ || answer_) return;
    answer_ = wl_surface_frame(window_);
    wl_callback_add_listener(answer_, &OnAnswer, this);
    askTime_ = Frame::RealTime();
}

bool WaylandPictures::AreUnseen() const {
    constexpr double Patience = 0.5;
    return answer_ && Frame::RealTime() > askTime_ + Patience;
}

}  // namespace Vantrel::Loop
