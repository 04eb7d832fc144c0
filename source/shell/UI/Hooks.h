// Components that pass pointer events to widgets as plain callbacks. They keep no state: the widget that sets the callbacks
// tracks what is pressed, dragged or sliding. Positions are pixels from the screen's lower left corner.
#pragma once
#include "base/Lifetime.h"
#include "input/Receiver.h"

namespace Vantrel::Hooks {

// For buttons. Ignores drags: a drag that begins on a button scrolls the view around it and does not count as a click.
class ClickableHook : public Input::Receiver {
public:
    Action onEnter, onExit, onDown, onUp, onClick;

    unsigned Handles() const override { return Hovering | Pressing; }
    void PointerEntered() override { onEnter(); }
    void PointerLeft() override { onExit(); }
    void PointerDown(Vector2) override { onDown(); }
    void PointerUp(Vector2) override { onUp(); }
    void Clicked() override { onClick(); }
};

// For scroll views.
class DraggableHook : public Input::Receiver {
public:
    Action onInitialize;  // a press that may become a drag
    Handler<Vector2> onBegin, onMove;
    Action onEnd;
    Handler<Vector2> onScroll;  // by the wheel
    Handler<Rect> onCaretMoved;
    bool isSideways = false;

    unsigned Handles() const override { return Dragging | (isSideways ? ScrollingSideways : Scrolling); }
    void DragExpected() override { onInitialize(); }
    void DragBegan(Vector2 position) override { onBegin(position); }
    void Dragged(Vector2 position) override { onMove(position); }
    void DragEnded() override { onEnd(); }
    void Scrolled(Vector2 way) override { onScroll(way); }
    void CaretMoved(Rect place) override { onCaretMoved(place); }
};

// For sliders, which follow the pointer from the press on.
class SlidableHook : public Input::Receiver {
public:
    Handler<Vector2> onDown, onUp, onSlide;

    unsigned Handles() const override { return Pressing | Dragging; }
    void PointerDown(Vector2 position) override { onDown(position); }
    void PointerUp(Vector2 position) override { onUp(position); }
    void Dragged(Vector2 position) override { onSlide(position); }
};

}  // namespace Vantrel::Hooks
