// When input happened. Window systems date their events, and taps are judged by that. But SDL only tells when it
// fetched them, which may be a frame later. So the times are read from the window systems themselves.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "loop/Event.h"

struct SDL_Window;
union SDL_Event;

namespace Vantrel::Loop {

// Converts an event's time, which X and Wayland take from the machine's steady clock, to that of Frame::RealTime. A
// time from any other clock, such as that of a remote display, says nothing: this then returns the present.
double FromSystemTime(uint32_t milliseconds);

// SDL passes on each message from X as an extra event, from which the times are taken. For most messages, SDL's own
// event follows that one; for moves and touches it comes before.
class XWindow {
public:
    explicit XWindow(SDL_Window* window);
    ~XWindow();
    XWindow(const XWindow&) = delete;

    // By how much the desktop wants windows to enlarge what they show; X leaves that to them.
    static float Scale();

    // When an event happened that has just been taken from SDL; the present if X gave no time for it.
    double TimeOf(const SDL_Event& event) const;
    // Call this when no event is left.
    void Clear();
    // Whether other windows cover this one completely. X reports that only if no compositor is running.
    bool IsCovered() const { return state_.isCovered; }
    // Whether the window has this size in X now: the message about a new size may still be on its way. False on any
    // other window system.
    bool HasSize(Vector2 size) const;
    // Tells SDL that the mouse's main button was released. X does not report that for a hidden window, and SDL would
    // then swallow the next press.
    void ReleaseMouse() const;

private:
    static int OnEvent(void* self, SDL_Event* event);

    struct State {
        struct Entry {
            uint32_t type;
            double time;
        };
        std::vector<Entry> entries;   // of the queued events; an event's timestamp is its index here
        size_t entriesAtMessage = 0;  // how many there were at the latest message from X
        double messageTime = NAN;     // the time of that message
        bool isCovered = false;
    } state_;
    void* display_ = nullptr;
    unsigned long window_ = 0;
};

// SDL passes on no messages from Wayland, but a program can ask Wayland for the pointer and the touches a second time.
// Keys keep the time at which they were fetched, since nothing is judged by them.
//
// Device -1 is the mouse with its main button. Places are in the window's units, from its upper left corner.
using PointerHandler = std::function<void(PointerEvent::Phase phase, int64_t device, Vector2 place, double time)>;
// Calls the handler as long as the returned object lives; null on any other window system.
std::shared_ptr<void> HearWaylandPointers(SDL_Window* window, PointerHandler handler);

}  // namespace Vantrel::Loop
