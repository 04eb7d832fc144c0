// Turns the events of the window into what the receivers of the canvas hear.
#pragma once
#include <vector>

#include "input/Receiver.h"

namespace Vantrel::Input {

class Pointer {
public:
    void Take(const Loop::PointerEvent& event);
    // The wheel is a short drag of what lies under it, so that lists move as they do under a finger.
    void Take(const Loop::WheelEvent& event);
    // Once for each frame, after its events: what has moved, gone or been hidden under a resting pointer.
    void Update();

private:
    struct Wheel {
        std::vector<Handle<Scene::Object>> dragged;  // also tells whether a drag is under way
        Vector2 position, rest;                      // the rest is still to come
        float travelled = 0;
        bool isSideways = false;  // all that is dragged
        double lastStep = 0, pauseEnd = 0;
    };

    void Press(Vector2 position);
    void Move(Vector2 position);
    void Release(Vector2 position, bool mayClick);
    void Hover();
    void EndPress();
    void EndDrag();
    void TurnWheel();
    template <class... Arguments> void TellWheel(void (Receiver::*event)(Arguments...), Arguments... arguments);
    void EndWheel();

    bool isThere_ = false;  // a finger that is down, or the mouse
    int32_t press_ = 0;     // 0 while nothing is pressed
    Vector2 position_, start_;
    std::vector<Handle<Scene::Object>> entered_, over_;  // the innermost first
    Handle<Scene::Object> pressed_, draggable_;
    bool isDragging_ = false;
    Wheel wheel_;
};

}  // namespace Vantrel::Input
