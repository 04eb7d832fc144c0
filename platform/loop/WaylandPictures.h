// Whether anybody sees what the window shows. Wayland does not tell that a window is minimized, covered or on another
// workspace; but after each picture it tells when the next one makes sense, which is never while nothing is seen.
#pragma once

struct SDL_Window;
struct wl_surface;
struct wl_callback;

namespace Vantrel::Loop {

class WaylandPictures {
public:
    // On any other window system it does nothing.
    explicit WaylandPictures(SDL_Window* window);
    ~WaylandPictures();
    WaylandPictures(const WaylandPictures&) = delete;

    void BeforeNext();  // right before a picture is handed over
    bool AreUnseen() const;

private:
    void Forget();

    wl_surface* window_ = nullptr;
    wl_callback* answer_ = nullptr;  // null when none is awaited
    double asked_ = 0;
};

}  // namespace Vantrel::Loop
