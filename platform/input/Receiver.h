// Components that handle what the pointer and the keyboard do. All fingers and the mouse are one pointer here: a second
// finger starts nothing while the first is down.
//
// An event goes to the front-most pointer target, or to its nearest ancestor that handles this kind of event; all
// receivers on that object get it. Positions are pixels from the screen's lower left corner.
#pragma once
#include "base/Geometry.h"
#include "loop/Event.h"
#include "scene/Object.h"

namespace Vantrel::Input {

class Receiver : public Scene::Component {
public:
    enum Kinds : unsigned { Hovering = 1, Pressing = 2, Dragging = 4, Scrolling = 8, ScrollingSideways = 16 };
    virtual unsigned Handles() const = 0;

    // Hovering. The pointer is over the object or one of its descendants; a lifted finger leaves.
    virtual void PointerEntered() {}
    virtual void PointerLeft() {}

    // Pressing. A PointerUp follows every PointerDown, wherever the pointer is by then; early if the press becomes a
    // drag of another object or this one is hidden. A press that ends on the object where it began is a click.
    virtual void PointerDown(Vector2) {}
    virtual void PointerUp(Vector2) {}
    virtual void Clicked() {}

    // Dragging. Every press first calls DragExpected, on all nested lists, since any of them may be sliding. A drag begins only
    // after a few pixels.
    virtual void DragExpected() {}
    virtual void DragBegan(Vector2) {}
    virtual void Dragged(Vector2) {}
    virtual void DragEnded() {}
    // Call this in DragExpected to be the only one that hears of the press and its drag.
    void TakePress();

    // Scrolling, or ScrollingSideways for what moves only that way. The wheel or a touchpad moves what lies under the mouse by
    // this way, in a few steps. All nested lists are told, since they may scroll in different directions.
    virtual void Scrolled(Vector2) {}
    // The user has moved the caret of a text field in this list to this place, which has to be in sight.
    virtual void CaretMoved(Rect) {}
};

// Receives keys and text while it has the focus, also while its object is not shown: a field may be scrolled out of sight. It
// loses the focus when something else is pressed, and when its object is destroyed.
class KeyReceiver : public Receiver {
public:
    virtual void KeyPressed(const Loop::KeyEvent&) {}
    virtual void TextEntered(const Loop::TextEvent&) {}
    virtual void TextComposed(const Loop::CompositionEvent&) {}
    virtual void FocusLost() {}
    // Called once per frame, before it is drawn. Returns where an input method should show its own window, in pixels.
    virtual Rect UpdateFocused() { return {}; }

    void TakeFocus();
    bool HasFocus() const;

protected:
    void TellCaretMoved(Rect place) const;  // to the lists around it
};
void DropFocus();
void DropFocusWithin(const Scene::Object& object);
// Null when nothing has the focus.
Scene::Object* FocusedObject();

}  // namespace Vantrel::Input
