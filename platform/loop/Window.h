// The program's one window with its graphics context, and what else the desktop gives through it: events, clipboard, text
// input. Without a display it draws where nobody sees it, which is enough to take pictures. Only this file and those for
// sound devices and picture files know the library behind it.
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
    // Where there is no display it is Offscreen, and where this size does not fit it is smaller. A display that cannot be
    // opened is an error.
    Window(Kind kind, int width, int height);
    ~Window();
    Window(const Window&) = delete;

    bool IsOnDisplay() const { return kind_ == Kind::OnDisplay; }
    void SetIcon(const Draw::Texture& picture);
    void Show();   // after the first picture is drawn
    void Hide();
    void Raise();  // in front of other programs, when the desktop allows it
    void Present();
    // Whether the last picture is still there when the next one is drawn. Mostly several take turns.
    bool KeepsPicture() const;
    bool IsHidden() const;  // minimized, wholly covered by others, or taken off the display in another way
    // Waits at most this long for something to happen and hands all that has happened to the loop.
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
    std::optional<XTimes> times_;
    std::shared_ptr<void> waylandPointers_;
    std::optional<WaylandPictures> waylandPictures_;
    int32_t lastPress_ = 0;
    std::vector<Press> presses_;  // what is down
    bool isKeptAwake_ = false, isShown_ = false;
    bool isShortcut_ = false;  // what was pressed last, and types its letter all the same
};

// The window that is open, or null.
Window* OpenWindow();

// Tells in a plain box why there is no window, and waits until it is closed. Does nothing where there is no display.
void ShowFailure(const std::string& reason);

// Work without a window too, within the program.
std::string GetClipboard();
void SetClipboard(const std::string& text);

// Shows an address in the user's browser or mail program. Only http, https and mailto are taken: for anything else the
// desktop might start a program. Where nothing opens it, the program hears of that by a message (FrameLoop.h). Without a
// window on a display nothing is shown; the latest address can be read here.
void OpenOutside(const std::string& address);
const std::string& OpenedOutside();

// Shakes the device, or what the player holds in hand, if it has a motor. The latest one can be read here.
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
