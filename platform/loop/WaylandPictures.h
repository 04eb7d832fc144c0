// Whether anybody can see the window. Wayland does not report that a window is minimized, covered or on another workspace.
// But after each picture it tells when to draw the next one, and never does so while the window cannot be seen.
#pragma once

struct SDL_Window;
struct wl_surface;
struct wl_callback;

namespace Vantrel::Loop {

class WaylandPictures {
public:
    // Does nothing on any other window system.
    explicit WaylandPictures(SDL_Window* window);
    ~WaylandPictures();
    WaylandPictures(const WaylandPictures&) = delete;

    void AskForNext();  // call this right before a picture is shown
    bool AreUnseen() const;

private:
    void Forget();

    wl_surface* window_ = nullptr;
    wl_callback* answer_ = nullptr;  // null when none is awaited
    double askTime_ = 0;
};

}  // namespace Vantrel::Loop
