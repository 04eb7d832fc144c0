// Components that handle what the pointer and the keyboard do. All fingers and the mouse are one pointer here: a second
// finger starts nothing while the first is down.
//
// An event goes to the front-most pointer target, or to the nearest object above it that handles this kind; all receivers
// on one object hear of it. Positions are pixels from the screen's lower left corner.
#pragma once
#include "base/Geometry.h"
#include "loop/Event.h"
#include "scene/Object.h"

namespace Vantrel::Input {

class Receiver : public Scene::Component {
public:
    enum Kinds : unsigned { Hovering = 1, Pressing = 2, Dragging = 4, Sideways = 8 };
    virtual unsigned Handles() const = 0;

    // Hovering. The pointer is over the object or something that lies in it; a lifted finger leaves.
    virtual void PointerEntered() {}
    virtual void PointerLeft() {}

    // Pressing. Up follows every down, wherever the pointer is by then; early, when the press turns into a drag of another
    // object or this one is hidden. A click is a press that ends where it began.
    virtual void PointerDown(Vector2) {}
    virtual void PointerUp(Vector2) {}
    virtual void Clicked() {}

    // Dragging. A press may become a drag, which then begins after a few pixels. What moves only sideways says so, since a wheel
    // that finds nothing else moves that.
    virtual void DragExpected() {}
    virtual void DragBegan(Vector2) {}
    virtual void Dragged(Vector2) {}
    virtual void DragEnded() {}
};

// One that takes keys and texts while it has the focus. It loses the focus when something else is pressed, and when its
// object is hidden.
class KeyReceiver : public Receiver {
public:
    virtual void KeyPressed(const Loop::KeyEvent&) {}
    virtual void TextEntered(const Loop::TextEvent&) {}
    virtual void TextComposed(const Loop::CompositionEvent&) {}
    virtual void FocusLost() {}
    // Once for each frame, before it is drawn. Gives the pixels at which an input method should show its own window.
    virtual Rect UpdateFocused() { return {}; }

    void TakeFocus();
    bool HasFocus() const;
};
void DropFocus();
void DropFocusWithin(const Scene::Object& object);
// Null when nothing has the focus.
Scene::Object* FocusedObject();

}  // namespace Vantrel::Input
