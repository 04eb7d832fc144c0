// The program's only window with its graphics context, and the desktop's services that come with it: events, clipboard,
// text input. Without a display it draws offscreen, which is enough to take pictures. Only loop/ and the code for sound
// devices and picture files use SDL, the library behind it.
#pragma once
#include <string>
#include <vector>

#include "base/Geometry.h"
#include "draw/Texture.h"
#include "loop/InputTimes.h"
#include "loop/WaylandPictures.h"

namespace Vantrel::Loop {

class Window {
public:
    enum class Kind { OnDisplay, Offscreen };
    // Without a display, the window is always Offscreen. It is smaller than asked for if it would not fit on the
    // display. Fails if there is a display that cannot be opened.
    Window(Kind kind, int width, int height);
    ~Window();
    Window(const Window&) = delete;

    bool IsOnDisplay() const { return kind_ == Kind::OnDisplay; }
    void SetIcon(const Draw::Texture& picture);
    void Show();   // after the first picture is drawn
    void Hide();
    void Raise();  // in front of other programs, if the desktop allows it
    void Present();
    // Whether the last picture is still in the buffer when the next one is drawn. Usually several buffers take turns.
    bool KeepsPicture() const;
    bool IsHidden() const;  // minimized, wholly covered by others, or taken off the display in another way
    // Waits at most this long for an event, then passes all that have arrived to the loop.
    void TakeEvents(double seconds);

private:
    void Take(const SDL_Event& event, double time);
    void TakePointer(PointerEvent::Phase phase, int64_t device, Vector2 place, double time);
    void CancelPresses(double time);

    struct Press {
        int64_t device;
        int32_t number;
        Vector2 pixel;
    };

    Kind kind_;
    SDL_Window* window_ = nullptr;
    void* context_ = nullptr;
    std::optional<XWindow> xWindow_;
    std::shared_ptr<void> waylandPointers_;
    std::optional<WaylandPictures> waylandPictures_;
    int32_t lastPress_ = 0;
    std::vector<Press> presses_;  // fingers and the mouse's main button that are down
    bool isKeptAwake_ = false, isShown_ = false;
    bool isShortcut_ = false;  // the last key was a shortcut that would also type its letter
};

// The window that is open, or null.
Window* OpenWindow();

// Shows in a plain message box why the program cannot start, and waits until it is closed. Does nothing without a display.
void ShowFailure(const std::string& reason);

// Without a window, these work within the program only.
std::string GetClipboard();
void SetClipboard(const std::string& text);

// Opens an address in the user's browser or mail program. Fails for anything but http, https and mailto, for which the
// desktop might start a program. If nothing opens the address, the program gets a message (FrameLoop.h). Without a
// window on a display, nothing is opened. Tests ask for the latest address.
void OpenOutside(const std::string& address);
const std::string& OpenedOutside();

// Vibrates the device, or the controller in the player's hands, if it has a motor. Tests ask for the latest vibration.
struct Vibration {
    float strength = 0;  // up to 1
    int milliseconds = 0;
    bool operator==(const Vibration&) const = default;
};
void Vibrate(Vibration vibration);
Vibration LatestVibration();

// Text events come only while text input is on. The rectangle, in pixels, is where the input method shows its own window.
void StartTextInput(Rect rect);
void StopTextInput();

}  // namespace Vantrel::Loop
