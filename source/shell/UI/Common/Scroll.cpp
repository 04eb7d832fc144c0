#include "UI/Common/Scroll.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Hooks.h"
#include "base/Frame.h"
#include "input/Input.h"

namespace Vantrel::UI::Common {

// In units per second, and per second squared.
constexpr float SlideInertia = 1000, BounceInertia = 50000, MaxBounceVelocity = 2000;
constexpr float VelocitySmoothing = 10;
constexpr float ScrollbarThickness = 10, LongestWheelPull = 50;

static float Compress(float beyond) { return std::pow(beyond, 0.8f); }
static float Expand(float beyond) { return std::pow(beyond, 1.25f); }

float ScrollView::ScaleOffset(float pulled) const {
    if (pulled < 0) return -Compress(-pulled);
    return pulled > maxOffset_ ? maxOffset_ + Compress(pulled - maxOffset_) : pulled;
}

float ScrollView::UnscaleOffset(float shown) const {
    if (shown < 0) return -Expand(-shown);
    return shown > maxOffset_ ? maxOffset_ + Expand(shown - maxOffset_) : shown;
}

Handle<Scene::Object> ScrollView::Build() {
    auto view = Scene::Object::Create<Scene::RawImage, Hooks::DraggableHook>(isVertical_ ? "ScrollV" : "ScrollH");
    auto& area = *view->Get<Scene::RawImage>();  // invisible, but every touch on the view reaches the hook
    area.color = {0, 0, 0, 0};
    area.isMaskable = false;
    Scene::Object::Create("Content")->SetParent(view.Get());
    auto scrollbar = Scene::Object::Create<Scene::RawImage>("Scrollbar");
    auto& bar = *scrollbar->Get<Scene::RawImage>();
    bar.isPointerTarget = bar.isMaskable = false;
    scrollbar->SetParent(view.Get());
    return view;
}

void ScrollView::Connect(Hooks::DraggableHook& hook) {
    bool isCover = &hook.GetObject() != &GetObject();
    hook.onInitialize = [this, &hook, isCover] {
        // On what slides, a press only stops it.
        if (!isCover && slideDirection_ != 0 && std::abs(velocity_) > 400) hook.TakePress();
        velocity_ = 0;
        CancelTween();
    };
    hook.onBegin = [this](Vector2 position) { OnDragBegin(position); };
    hook.onMove = [this](Vector2 position) { OnDragMove(position); };
    hook.onEnd = [this] { OnDragEnd(); };
    hook.onScroll = [this](Vector2 way) { OnWheel(way); };
    if (isVertical_) hook.onCaretMoved = [this](Rect caret) { ShowCaret(caret); };
    hook.isSideways = !isVertical_;
}

void ScrollView::FollowDragsOn(Widget& cover) { Connect(cover.GetObject().Add<Hooks::DraggableHook>()); }

void ScrollView::Bind() {
    Connect(*GetObject().Get<Hooks::DraggableHook>());
    auto& bar = *GetObject().Children()[1]->Get<Scene::RawImage>();
    WatchAndTrigger(Theme::Button::Normal, [&bar](Color now) { bar.color = now; });
    Watch(Lifecycle::LifecycleSystem::Time(), [this] {
        Step(static_cast<float>(Frame::Delta()));
        Report();
    });
    PlaceContent();
}

void ScrollView::SetOffset(float offset) {
    velocity_ = slideDirection_ = 0;
    tweener_ = Animation::Tweener(offset);
    MoveTo(offset);
}

float ScrollView::PixelsPerUnit() const {
    auto toScreen = GetObject().Place().toScreen;
    return isVertical_ ? toScreen.yy : toScreen.xx;
}

void ScrollView::MoveTo(float offset) {
    offset_ = offset;
    if (!IsMounted()) return;
    PlaceContent();
    UpdateScrollbar();
    Cull();
}

void ScrollView::PlaceContent() {
    auto& content = GetChildrenContainer().rect;
    if (isVertical_) content.SetOffsets({0, offset_}, {-ScrollbarThickness, offset_});
    else content.SetOffsets({-offset_, ScrollbarThickness}, {-offset_, 0});
}

void ScrollView::UpdateScrollbar() {
    if (contentLength_ <= 0) return;
    auto& bar = GetObject().Children()[1]->rect;
    float from = std::max(0.0f, offset_ / contentLength_), to = std::min(1.0f, (viewLength_ + offset_) / contentLength_);
    if (stretches && maxOffset_ <= 0) to = from;
    if (isVertical_) {
        bar.anchorMin = {1, 1 - to};
        bar.anchorMax = {1, 1 - from};
        bar.SetOffsets({-ScrollbarThickness, 0}, {0, 0});
    } else {
        bar.anchorMin = {from, 0};
        bar.anchorMax = {to, 0};
        bar.SetOffsets({0, 0}, {0, ScrollbarThickness});
    }
}

void ScrollView::Arrange() {
    Vector2 ownSize = GetObject().Size();
    viewLength_ = contentLength_ = isVertical_ ? ownSize.y : ownSize.x;
    if (children.IsNull()) return;
    Widgets laidOut = children;
    for (auto& child : laidOut) {
        const Vector4& space = child->margin;  // left, top, right, bottom
        float length = isVertical_ ? child->height : child->width;
        if (length == Size::Preferred) {
            length = isVertical_ ? child->GetPreferredHeight(Size::Full) : child->GetPreferredWidth(Size::Full);
            float room = viewLength_ - (isVertical_ ? space.y + space.w : space.x + space.z);
            if (stretches && length < room) length = room;
        }
        if (length == Size::Full) {
            child->SetTransform({0, 0}, {1, 1}, {space.x, space.w}, {-space.z, -space.y});
        } else if (isVertical_) {
            child->SetTransform({0, 1}, {1, 1}, {space.x, -space.y - length}, {-space.z, -space.y});
            contentLength_ = std::max(contentLength_, length + space.y + space.w);
        } else {
            child->SetTransform({0, 0}, {0, 1}, {space.x, space.w}, {space.x + length, -space.y});
            contentLength_ = std::max(contentLength_, length + space.x + space.z);
        }
    }
    maxOffset_ = contentLength_ - viewLength_;
    RestartDrag();
    Report();
    UpdateScrollbar();
    for (auto& child : laidOut) child->Layout();
}

void ScrollView::OnDragBegin(Vector2 position) {
    isDragging_ = true;
    wheelEnd_ = 0;
    lastPosition_ = Along(position);
    RestartDrag();
}

// Begins a drag, or begins it anew after the ends of the content have moved, so that the same spot stays under the finger.
void ScrollView::RestartDrag() {
    startOffset_ = UnscaleOffset(offset_);
    startPosition_ = lastPosition_;
}

void ScrollView::OnDragMove(Vector2 position) {
    lastPosition_ = Along(position);
    MoveTo(ScaleOffset(startOffset_ + (lastPosition_ - startPosition_) / PixelsPerUnit()));
}

void ScrollView::OnDragEnd() {
    isDragging_ = false;
    slideDirection_ = velocity_ < 0 ? -1 : 1;
    onScrollEnd(offset_);
}

// Moves the content as far as the wheel is turned. It pulls only a little beyond an end, which is no wish to reload.
void ScrollView::OnWheel(Vector2 way) {
    float pulled = UnscaleOffset(offset_) + Along(way) / PixelsPerUnit();
    SetOffset(ScaleOffset(std::clamp(pulled, -LongestWheelPull, maxOffset_ + LongestWheelPull)));
    wheelEnd_ = Frame::Time() + 0.3;  // it would otherwise spring back after every step
}

void ScrollView::Step(float seconds) {
    float last = std::exchange(lastFrameOffset_, offset_);
    if (isDragging_) {
        tweener_.Value();  // its time passes, or the content would leap to the old target after the drag
        float speed = (offset_ - last) / seconds;
        velocity_ += (speed - velocity_) * std::clamp(VelocitySmoothing * seconds, 0.0f, 1.0f);
    } else if (tweener_.IsActive()) {
        MoveTo(tweener_.Value());
    } else if (Frame::Time() < wheelEnd_) {
        return;
    } else if (offset_ < 0) {
        MoveTo(std::min(ScaleOffset(SpringBack(-1, seconds)), 0.0f));
    } else if (offset_ > maxOffset_) {
        MoveTo(std::max(ScaleOffset(SpringBack(1, seconds)), maxOffset_));
    } else if (slideDirection_ != 0) {
        velocity_ -= slideDirection_ * SlideInertia * seconds;
        if (velocity_ * slideDirection_ <= 0) slideDirection_ = 0;
        else MoveTo(offset_ + velocity_ * seconds);  // may run past an end, from where it springs back
    }
}

// Beyond an end, the speed is capped at once, and a pull that is stronger than any throw brings the content back.
float ScrollView::SpringBack(float outwards, float seconds) {
    slideDirection_ = 0;
    velocity_ = outwards * std::min(outwards * velocity_, MaxBounceVelocity) - outwards * BounceInertia * seconds;
    return UnscaleOffset(offset_) + velocity_ * seconds;
}

// A line that the user points at has to stay under the pointer: a drag along it would otherwise select the next ones. Of
// these, only enough is shown for a drag to reach them at the screen's edge, beyond which no mouse can go.
void ScrollView::ShowCaret(Rect caret) {
    float edge = Input::Touches().empty() ? 20 : 2;
    Rect seen = GetObject().Place().Bounds();
    float below = (seen.y - caret.y) / PixelsPerUnit() + edge, above = (caret.Max().y - seen.Max().y) / PixelsPerUnit() + edge;
    if (below <= 0 && above <= 0) return;
    velocity_ = 0;
    // Even beyond the present end: a form takes a moment to grow with its text.
    tweener_.Tween(offset_, offset_ + (below > 0 ? below : -above));
}

void ScrollView::ScrollTo(float offset) {
    velocity_ = 0;
    float target = offset < maxOffset_ ? offset : maxOffset_;  // also for NaN
    tweener_.Tween(tweener_.IsActive() ? tweener_.Value() : offset_, target < 0 ? 0 : target);
}

void ScrollView::Shift(float by) {
    MoveTo(offset_ + by);
    RestartDrag();
    lastFrameOffset_ += by;
    tweener_.Shift(by);
}

}  // namespace Vantrel::UI::Common
