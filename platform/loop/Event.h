// What the window reports: pointers, keys, texts, focus. Each event keeps the time at which it arrived, since a tap is
// judged by when it happened and not by the frame that handles it. Positions are pixels from the lower left corner.
#pragma once
#include <cstdint>
#include <string>
#include <variant>

#include "base/Geometry.h"

namespace Vantrel::Loop {

// A finger, a pen, or the mouse with its main button. Each press has its own number, which is never used again. While
// its button is up, the mouse has number 0: it only moves, or is cancelled when it leaves the window.
struct PointerEvent {
    enum class Phase { Down, Move, Up, Cancel } phase;
    int32_t pointer;
    Vector2 position;
};
struct WheelEvent {
    Vector2 position;
    Vector2 steps;  // upwards and to the right; with fractions on a touchpad
};

enum class Key { Other, Escape, Return, Tab, Backspace, Delete, Left, Right, Up, Down, Home, End, A, C, V, X, Y, Z };
struct KeyEvent {
    Key key;
    bool hasShift, hasControl, hasAlt;
};
// Typed or composed text that is final.
struct TextEvent {
    std::string text;
};
// Text that an input method is still composing, with its cursor and selection in characters; empty when that is over.
struct CompositionEvent {
    std::string text;
    int cursor, length;
};

struct FocusEvent {
    bool hasFocus;
};
struct CloseEvent {};  // the user wants the window closed

struct Event {
    double time;  // on the clock of Frame::RealTime
    std::variant<PointerEvent, WheelEvent, KeyEvent, TextEvent, CompositionEvent, FocusEvent, CloseEvent> what;
};

}  // namespace Vantrel::Loop
