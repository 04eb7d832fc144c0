#include "input/Pointer.h"

#include "base/Frame.h"
#include "base/Try.h"
#include "scene/Graphics.h"

namespace Vantrel::Input {

constexpr float DragThreshold = 10;  // in canvas units, but at least as many pixels
// The distance for one step of the wheel and the lowest speed (per second), in canvas units.
constexpr float WheelStep = 48, WheelSpeed = 800;

static std::vector<Receiver*> ReceiversOf(const Scene::Object& object, unsigned kind) {
    std::vector<Receiver*> receivers = object.GetAll<Receiver>();
    std::erase_if(receivers, [&](Receiver* receiver) { return !(receiver->Handles() & kind); });
    return receivers;
}

// A handler may do anything, even destroy the object. If one fails, the others are still called.
template <class... Arguments>
static void Tell(Handle<Scene::Object> object, unsigned kind, void (Receiver::*event)(Arguments...), Arguments... arguments) {
    if (!object || !object->Exists()) return;
    for (Receiver* receiver : ReceiversOf(*object, kind)) Try([&] { (receiver->*event)(arguments...); });
}

static float PixelsPerUnit() {
    Handle<Scene::Object> canvas = Scene::Object::Find("Canvas");
    return canvas ? canvas->Place().toScreen.yy : 1;
}

static Scene::Object* FindTarget(Vector2 position) {
    Handle<Scene::Object> canvas = Scene::Object::Find("Canvas");
    return canvas ? Scene::FindTarget(*canvas, position) : nullptr;
}

static Handle<Scene::Object> FindReceiver(Scene::Object* target, unsigned kind) {
    while (target && ReceiversOf(*target, kind).empty()) target = target->Parent();
    return target;
}

static bool IsHidden(const Handle<Scene::Object>& object) { return object && !object->IsActiveInScene(); }

// ---- Fingers and the mouse ----

void Pointer::Take(const Loop::PointerEvent& event) {
    using Phase = Loop::PointerEvent::Phase;
    if (event.phase == Phase::Down && pressId_ == 0) {
        pressId_ = event.pointer;
        Press(event.position);
    } else if (event.pointer == pressId_) {
        if (event.phase == Phase::Move) return Move(event.position);
        if (pressId_ != 0) Release(event.position, event.phase == Phase::Up);
        pressId_ = 0;
        isThere_ = false;
    }
}

void Pointer::Press(Vector2 position) {
    wheelRest_ = {};
    isThere_ = true;
    start_ = position_ = position;
    UpdateHovered();
    Scene::Object* target = FindTarget(position);
    pressed_ = FindReceiver(target, Receiver::Pressing);
    draggable_ = FindReceiver(target, Receiver::Dragging);
    if (pressed_.Get() != FocusedObject()) DropFocus();
    // The lists hear of it first: one that slides takes the press, or a slider in it would move.
    for (Handle<Scene::Object> list = draggable_; list; list = FindReceiver(list->Parent(), Receiver::Dragging)) {
        Tell(list, Receiver::Dragging, &Receiver::DragExpected);
    }
    Tell(pressed_, Receiver::Pressing, &Receiver::PointerDown, position);
}

void Pointer::Move(Vector2 position) {
    isThere_ = true;
    position_ = position;
    if (pressId_ == 0 || !draggable_) return;
    if (!isDragging_) {
        Vector2 way = position - start_;
        if (std::hypot(way.x, way.y) < DragThreshold * std::max(PixelsPerUnit(), 1.0f)) return;
        isDragging_ = true;
        if (pressed_ != draggable_) EndPress();
        Tell(draggable_, Receiver::Dragging, &Receiver::DragBegan, position);
    }
    Tell(draggable_, Receiver::Dragging, &Receiver::Dragged, position);
}

void Pointer::Release(Vector2 position, bool mayClick) {
    position_ = position;
    Handle<Scene::Object> pressed = pressed_;
    EndPress();
    if (mayClick && pressed && pressed == FindReceiver(FindTarget(position), Receiver::Pressing)) {
        Tell(pressed, Receiver::Pressing, &Receiver::Clicked);
    }
    EndDrag();
}

void Pointer::EndPress() { Tell(std::exchange(pressed_, nullptr), Receiver::Pressing, &Receiver::PointerUp, position_); }

void Pointer::EndDrag() {
    Handle<Scene::Object> dragged = std::exchange(draggable_, nullptr);
    if (std::exchange(isDragging_, false)) Tell(dragged, Receiver::Dragging, &Receiver::DragEnded);
}

void Pointer::Update() {
    if (IsHidden(pressed_)) EndPress();
    if (IsHidden(draggable_)) EndDrag();
    UpdateHovered();
    Scroll();
}

void Pointer::UpdateHovered() {
    underPointer_.clear();
    for (Scene::Object* object = isThere_ ? FindTarget(position_) : nullptr; object; object = object->Parent()) {
        underPointer_.push_back(object);
    }
    if (underPointer_ == entered_) return;
    entered_.swap(underPointer_);
    std::vector<Handle<Scene::Object>> before = std::exchange(underPointer_, {}), now = entered_;
    auto isIn = [](const auto& objects, const auto& object) { return std::ranges::find(objects, object) != objects.end(); };
    for (const auto& object : before) {
        if (!isIn(now, object)) Tell(object, Receiver::Hovering, &Receiver::PointerLeft);
    }
    for (const auto& object : now) {
        if (!isIn(before, object)) Tell(object, Receiver::Hovering, &Receiver::PointerEntered);
    }
}

// ---- The wheel ----

void Pointer::Take(const Loop::WheelEvent& event) {
    if (pressId_ != 0) return;
    wheelPosition_ = event.position;
    wheelRest_ = wheelRest_ - event.steps * (WheelStep * PixelsPerUnit());
}

void Pointer::Scroll() {
    float length = std::hypot(wheelRest_.x, wheelRest_.y);
    if (length == 0) return;
    float share = std::max(WheelSpeed * PixelsPerUnit() / length, 1 / 0.06f) * static_cast<float>(Frame::Delta());
    Vector2 way = wheelRest_ * std::min(share, 1.0f);
    wheelRest_ = share < 1 ? wheelRest_ - way : Vector2{};
    std::vector<Handle<Scene::Object>> under;
    for (Scene::Object* object = FindTarget(wheelPosition_); object; object = object->Parent()) under.push_back(object);
    auto scrollsUpright = [](const auto& object) { return !ReceiversOf(*object, Receiver::Scrolling).empty(); };
    // Most wheels turn only up and down.
    if (std::ranges::none_of(under, scrollsUpright)) way = {way.x - way.y, 0};
    for (auto& object : under) Tell(object, Receiver::Scrolling | Receiver::ScrollingSideways, &Receiver::Scrolled, way);
}

}  // namespace Vantrel::Input
