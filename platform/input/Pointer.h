// Turns the window's pointer events into calls to the receivers on the canvas.
#pragma once
#include <vector>

#include "input/Receiver.h"

namespace Vantrel::Input {

class Pointer {
public:
    void Take(const Loop::PointerEvent& event);
    void Take(const Loop::WheelEvent& event);
    // Call once per frame, after its events. Notices objects that have moved, gone or been hidden under a resting pointer.
    void Update();
    // See Receiver::TakePress.
    void TakePress(Scene::Object& object) { pressed_ = nullptr, draggable_ = &object; }

private:
    void Press(Vector2 position);
    void Move(Vector2 position);
    void Release(Vector2 position, bool mayClick);
    void UpdateHovered();
    void EndPress();
    void EndDrag();
    void Scroll();

    bool isThere_ = false;  // a finger is down, or the mouse is over the window
    int32_t pressId_ = 0;   // 0 while nothing is pressed
    Vector2 position_, start_;
    std::vector<Handle<Scene::Object>> entered_, underPointer_;  // the innermost first
    Handle<Scene::Object> pressed_, draggable_;
    bool isDragging_ = false;
    Vector2 wheelPosition_, wheelRest_;  // where the wheel was turned, and how far it has yet to move what lies there
};

}  // namespace Vantrel::Input
