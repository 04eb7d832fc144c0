// ScrollV scrolls its content up and down, ScrollH sideways. The content follows the finger and slides on when it is
// released. It can be pulled past its ends, with growing resistance, and then springs back. ScrollV keeps the caret of a text
// field in sight while the user types.
//
// Offsets count from the beginning of the content. Children are not stacked, so a view holds one long child, normally a
// stack, and maybe others that fill it.
#pragma once
#include "UI/MeasuringWidget.h"

namespace Vantrel::Hooks {
class DraggableHook;
}

namespace Vantrel::UI::Common {

struct ScrollState {
    float offset = 0, maxOffset = 0;
    float viewLength = 0, contentLength = 0;  // the content is never shorter than the view
    bool operator==(const ScrollState&) const = default;
};

class ScrollView : public MeasuringWidget {
public:
    // Called with the shown offset when a drag ends.
    PROPERTY(Handler<float>, onScrollEnd, OnScrollEnd)
    // If set, a child that needs less than the view's length gets all of it, and there is no scrollbar then.
    PROPERTY(bool, stretches, Stretches)

    // The state as of the latest frame or layout.
    Dep<ScrollState> View() const { return view_; }
    // The offsets at which the visible part of the content begins and ends, for lists that follow it.
    Dep<Vector2> VisibleBand() const {
        return Computed(View(), [](const ScrollState& now) { return Vector2{now.offset, now.offset + now.viewLength}; });
    }

    void SetOffset(float offset);  // at once, also beyond the ends; stops any slide or animation
    void ScrollTo(float offset);   // animated
    // For content that is inserted above the visible part: shifts the offset, and any drag or animation that is under way.
    void Shift(float by);
    // For a widget that lies over the view, such as a column of buttons: drags and the wheel on it scroll the content, too.
    void FollowDragsOn(Widget& cover);

protected:
    explicit ScrollView(bool isVertical) : isVertical_(isVertical) {}
    Handle<Scene::Object> Build() override;
    void Bind() override;
    void Arrange() override;
    Scene::Object& GetChildrenContainer() const override { return *GetObject().Children()[0]; }

private:
    // The pointer's position along the scroll axis. It grows in the direction that increases the offset.
    float Along(Vector2 position) const { return isVertical_ ? position.y : -position.x; }
    // Beyond an end, the shown offset lags behind the one to which the finger has pulled.
    float ScaleOffset(float pulled) const;
    float UnscaleOffset(float shown) const;
    float PixelsPerUnit() const;
    void MoveTo(float offset);
    void PlaceContent();
    void UpdateScrollbar();
    void Report() { view_.Set({offset_, maxOffset_, viewLength_, contentLength_}); }

    void Connect(Hooks::DraggableHook& hook);
    void OnDragBegin(Vector2 position);
    void RestartDrag();
    void OnDragMove(Vector2 position);
    void OnDragEnd();
    void OnWheel(Vector2 way);
    void Step(float seconds);
    float SpringBack(float outwards, float seconds);
    void ShowCaret(Rect caret);

    const bool isVertical_;
    const Ref<ScrollState> view_{ScrollState()};
    float viewLength_ = 0, contentLength_ = 0, offset_ = 0, maxOffset_ = 0;
    Animation::Tweener tweener_{0};
    bool isDragging_ = false;
    float startOffset_ = 0, startPosition_ = 0, lastPosition_ = 0;
    float velocity_ = 0, lastFrameOffset_ = 0;
    float slideDirection_ = 0;  // 0 when nothing slides
    double wheelEnd_ = 0;  // until then, the content stays where the wheel has moved it
};

class ScrollV : public ScrollView {
public:
    ScrollV() : ScrollView(true) {}
};
class ScrollH : public ScrollView {
public:
    ScrollH() : ScrollView(false) {}
};

}  // namespace Vantrel::UI::Common
