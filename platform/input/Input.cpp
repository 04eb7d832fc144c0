#include "input/Input.h"

#include "base/Try.h"
#include "input/Pointer.h"
#include "loop/FrameLoop.h"
#include "loop/Window.h"

namespace Vantrel::Input {

namespace {

// Lives as long as the frame loop holds the steps that Start gives it.
struct Session {
    std::vector<Touch> touches;
    std::span<const Loop::Event> events;
    Pointer pointer;
    Handle<Scene::Object> focusedObject;
    KeyReceiver* focused = nullptr;
    std::optional<Rect> inputRect;  // last told to the input method
    std::string composedText;  // the focused field's text that an input method is still composing
    std::string keptText;  // such text that the previous field kept when it lost the focus

    Session() { current = this; }
    ~Session() {
        if (current == this) current = nullptr;
    }
    static inline Session* current = nullptr;

    void TakeTouches(std::span<const Loop::Event> frameEvents);
    void RunEvents();
    void Dispatch(const Loop::Event& event);
    bool TryTakeKept(std::string_view entered);
    void UpdateFocus();
};

void Session::TakeTouches(std::span<const Loop::Event> frameEvents) {
    using Phase = Loop::PointerEvent::Phase;
    events = frameEvents;
    std::erase_if(touches, [](const Touch& touch) { return touch.phase != Touch::Phase::Down; });
    for (const Loop::Event& event : events) {
        auto* what = std::get_if<Loop::PointerEvent>(&event.what);
        if (!what || what->pointer == 0) continue;
        auto touch = std::ranges::find(touches, what->pointer, &Touch::id);
        if (touch == touches.end()) {
            if (what->phase != Phase::Down) continue;
            touch = touches.insert(touch, {what->pointer, Touch::Phase::Down, 0, event.time, {}, what->position});
        }
        touch->time = event.time;
        touch->position = what->position;
        if (what->phase == Phase::Up) touch->phase = Touch::Phase::Ended;
        if (what->phase == Phase::Cancel) touch->phase = Touch::Phase::Cancelled;
    }
}

void Session::RunEvents() {
    auto asMove = [](const Loop::Event& event) {
        auto* what = std::get_if<Loop::PointerEvent>(&event.what);
        return what && what->phase == Loop::PointerEvent::Phase::Move ? what : nullptr;
    };
    for (size_t i = 0; i < events.size(); ++i) {
        // A fast mouse moves many times in a frame; only the last move counts.
        const Loop::PointerEvent *move = asMove(events[i]), *next = i + 1 < events.size() ? asMove(events[i + 1]) : nullptr;
        if (move && next && move->pointer == next->pointer) continue;
        Try([&] { Dispatch(events[i]); });
    }
    pointer.Update();
}

void Session::Dispatch(const Loop::Event& event) {
    if (auto* what = std::get_if<Loop::PointerEvent>(&event.what)) return pointer.Take(*what);
    if (auto* what = std::get_if<Loop::WheelEvent>(&event.what)) return pointer.Take(*what);
    if (!focused || !focusedObject->Exists()) return;
    if (auto* what = std::get_if<Loop::KeyEvent>(&event.what)) {
        keptText.clear();
        focused->KeyPressed(*what);
    }
    if (auto* what = std::get_if<Loop::TextEvent>(&event.what)) {
        composedText.clear();
        if (!TryTakeKept(what->text)) focused->TextEntered(*what);
    }
    if (auto* what = std::get_if<Loop::CompositionEvent>(&event.what)) {
        composedText = what->text;
        if (!composedText.empty()) keptText.clear();
        focused->TextComposed(*what);
    }
}

// Whether the previous field has already kept this text. Some input methods also enter it when that field loses the
// focus: it then arrives in the next field, and long text in parts.
bool Session::TryTakeKept(std::string_view entered) {
    bool isKept = !entered.empty() && keptText.starts_with(entered);
    keptText.erase(0, isKept ? entered.size() : keptText.size());
    return isKept;
}

void Session::UpdateFocus() {
    if (!focused) return;
    if (!focusedObject->Exists()) return DropFocus();
    Rect rect = focused->UpdateFocused();
    if (!focused || rect == inputRect) return;
    Loop::StartTextInput(rect);
    inputRect = rect;
}

}  // namespace

void Start() {
    auto session = std::make_shared<Session>();
    Loop::SetInput({
        .touches = [session](std::span<const Loop::Event> events) { session->TakeTouches(events); },
        .pointer = [session] { session->RunEvents(); },
        .fields = [session] { session->UpdateFocus(); },
        .isEditing = [session] { return session->focused != nullptr; },
    });
}

const std::vector<Touch>& Touches() {
    static const std::vector<Touch> none;
    return Session::current ? Session::current->touches : none;
}

void Receiver::TakePress() {
    if (Session::current) Session::current->pointer.TakePress(GetObject());
}

void KeyReceiver::TakeFocus() {
    Session* session = Session::current;
    if (!session || HasFocus()) return;
    DropFocus();
    session->focused = this;
    session->focusedObject = &GetObject();
}

bool KeyReceiver::HasFocus() const { return Session::current && Session::current->focused == this; }

void KeyReceiver::TellCaretMoved(Rect place) const {
    for (Scene::Object* list = GetObject().Parent(); list; list = list->Parent()) {
        for (Receiver* receiver : list->GetAll<Receiver>()) receiver->CaretMoved(place);
    }
}

void DropFocus() {
    Session* session = Session::current;
    if (!session || !session->focused) return;
    KeyReceiver* former = std::exchange(session->focused, nullptr);
    Handle<Scene::Object> object = std::exchange(session->focusedObject, nullptr);
    session->inputRect.reset();
    session->keptText = std::exchange(session->composedText, {});
    Loop::StopTextInput();
    if (object->Exists()) former->FocusLost();
}

void DropFocusWithin(const Scene::Object& object) {
    for (Scene::Object* above = FocusedObject(); above; above = above->Parent()) {
        if (above == &object) return DropFocus();
    }
}

Scene::Object* FocusedObject() { return Session::current ? Session::current->focusedObject.Get() : nullptr; }

}  // namespace Vantrel::Input
