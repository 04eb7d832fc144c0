// When input happened. Window systems date their events, and taps are judged by that; but the window library tells only when
// it fetched them, which may be a frame later. So the dates are read from the systems themselves.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "loop/Event.h"

struct SDL_Window;
union SDL_Event;

namespace Vantrel::Loop {

// Both common window systems count milliseconds of the machine's steady clock. A time of any other clock, as a display of
// another machine has, says nothing: then it is now.
double FromSystemTime(uint32_t milliseconds);

// X tells all that it sends, in messages beside the library's events. What the library makes of most messages comes after
// them, what it makes of moves and touches before.
class XTimes {
public:
    explicit XTimes(SDL_Window* window);
    ~XTimes();
    XTimes(const XTimes&) = delete;

    // Of an event that has just been taken; the present where X has told nothing.
    double Of(const SDL_Event& event) const;
    // When no event is left.
    void Clear();
    // Whether other windows cover this one wholly, as X tells where no compositor keeps the pictures of all windows.
    bool IsCovered() const { return state_.isCovered; }
    // Whether the window has this size in X, whose message about another one may still be on its way. False on any other
    // window system.
    bool HasSize(Vector2 size) const;
    // Lets go of the mouse's main button, which X does not tell of a window that is away. The library would keep the next press
    // to itself.
    void ReleaseMouse() const;

private:
    static int Hear(void* self, SDL_Event* event);

    struct State {
        struct Entry {
            uint32_t type;
            double time;
        };
        std::vector<Entry> entries;  // for the events that wait; each holds its place here as its timestamp
        size_t told = 0;             // how many came before the latest message
        double latest = NAN;         // the message's time
        bool isCovered = false;
    } state_;
    void* display_ = nullptr;
    unsigned long window_ = 0;
};

// Wayland tells nothing beside the library's events, but whoever asks gets the pointer and all touches once more. Keys have
// the time at which they were fetched, as nothing is judged by them.
//
// The mouse, with its main button, has number -1. Places count in the window's units from its upper left corner.
using PointerHandler = std::function<void(PointerEvent::Phase phase, int64_t device, Vector2 place, double time)>;
// Lasts as long as what it gives; null on any other window system.
std::shared_ptr<void> HearWaylandPointers(SDL_Window* window, PointerHandler handler);

}  // namespace Vantrel::Loop
