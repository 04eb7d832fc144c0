// The base of everything on the screen. A widget is a plain object that is first configured, as one fluent expression, and
// then mounted, which makes its scene objects:
//
//     New<Rows>()->Gap(20)->Children({
//         New<Lbl>()->Text(I18n::Routes.Link.Title)->Height(60),
//         New<LblBtn>()->Type(BtnType::Success)->Title(I18n::Common.Ok)->OnClick([this] { Confirm(); }),
//     });
//
// A widget that is made of others derives from CompositeWidget, one with scene objects of its own from NativeWidget.
//
// Layout goes down the tree: a parent places its children, then lays each out. Measures come up: a parent asks its
// children for their sizes, and a widget whose measure has changed tells its parent, which then lays itself out again.
#pragma once
#include <limits>

#include "Animation/AnimationSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "UI/WidgetTransform.h"
#include "base/Task.h"
#include "base/Values.h"

// Declares a widget's setting with its setter and its default. The setter returns a handle of the class that it was called
// on, so that setters of the base and of the derived class chain in any order.
#define PROPERTY(Type, member, Setter, ...)    \
    Type member{__VA_ARGS__};                  \
    auto Setter(this auto& self, Type value) { \
        self.member = std::move(value);        \
        return ::Vantrel::Handle(&self);       \
    }

namespace Vantrel::UI {

class Widget;
using Widgets = Array<Handle<Widget>>;

// Special values for a widget's width and height, which are otherwise in canvas units.
namespace Size {
constexpr float Full = std::numeric_limits<float>::infinity();  // an equal share of a stack's free space, or all across
constexpr float Preferred = -Full;                              // the size that the widget measures
}  // namespace Size

// The canvas's layers, back to front.
enum class Layer { Runtime, Glow, UI, Popup, Block, Developer };

struct TweenOptions {
    Animation::Curve ease = Animation::Easing::OutCubic;
    float from = 0, to = 1;
    float duration = Animation::Duration::Short;
    Handle<Counted> owner;  // by default the widget; a new tween of the same owner replaces the old one
};

class Widget : public Owner {
public:
    Widget() { ++live_; }
    ~Widget() override { --live_; }
    static int Live() { return live_; }

    PROPERTY(float, width, Width, Size::Full)
    PROPERTY(float, height, Height, Size::Full)
    Vector4 margin;                  // left, top, right, bottom: kept free inside the area that the parent gives
    Dep<WidgetTransform> transform;  // if set, places the widget instead of its parent's layout
    Dep<WidgetGroup> group;
    Dep<bool> shownWhile;
    Widgets children;  // null is not the same as empty: most containers skip the layout for null, but measure an empty list
    Dep<Widgets> changingChildren;  // if set, replaces `children` at every change
    Widget* parent = nullptr;

    auto FullWidth(this auto& self) { return self.Width(Size::Full); }
    auto PreferredWidth(this auto& self) { return self.Width(Size::Preferred); }
    auto FullHeight(this auto& self) { return self.Height(Size::Full); }
    auto PreferredHeight(this auto& self) { return self.Height(Size::Preferred); }
    auto Margin(this auto& self, Vector4 leftTopRightBottom) {
        self.margin = leftTopRightBottom;
        return Handle(&self);
    }
    auto Margin(this auto& self, float left, float top, float right, float bottom) {
        return self.Margin(Vector4{left, top, right, bottom});
    }
    auto Margin(this auto& self, float x, float y) { return self.Margin(x, y, x, y); }
    auto Margin(this auto& self, float all) { return self.Margin(all, all); }
    auto Transform(this auto& self, Dep<WidgetTransform> value) {
        self.transform = std::move(value);
        return Handle(&self);
    }
    auto Transform(this auto& self, Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin = {}, Vector2 offsetMax = {},
        float scale = 1, float rotation = 0) {
        return self.Transform(WidgetTransform{anchorMin, anchorMax, offsetMin, offsetMax, scale, rotation});
    }
    auto Group(this auto& self, Dep<WidgetGroup> value) {
        self.group = std::move(value);
        return Handle(&self);
    }
    auto Group(this auto& self, float alpha, bool interactable, bool blocksRaycasts) {
        return self.Group(WidgetGroup{alpha, interactable, blocksRaycasts});
    }
    // Fades in and out with the flag, on top of its group's opacity, and accepts the pointer only while the flag is set.
    auto ShownWhile(this auto& self, Dep<bool> flag) {
        self.shownWhile = std::move(flag);
        return Handle(&self);
    }
    // Null children are skipped, here and wherever children are given.
    auto Children(this auto& self, const Widgets& value) {
        self.children = WithoutNulls(value);
        return Handle(&self);
    }
    // Follows the value while the widget is shown: each new array replaces the children.
    auto ChildrenReactive(this auto& self, Dep<Widgets> value) {
        self.changingChildren = std::move(value);
        return Handle(&self);
    }
    // Stores a handle on this widget in a variable, for widgets that are built inside an expression.
    auto Self(this auto& self, auto& place) {
        place = Handle(&self);
        return Handle(&self);
    }

    // Shows the widget without a parent, on its layer of the canvas, until Destroy. Deactivate hides it but keeps its state.
    void Render();
    virtual void Destroy();
    virtual void Deactivate();
    virtual void Reactivate();
    virtual Layer GetLayer() const { return Layer::UI; }

    // The widget's scene object, while it is mounted.
    virtual Scene::Object& GetObject() const = 0;
    virtual bool IsMounted() const = 0;
    // If anything below it fails, the widget is unmounted again and the error is rethrown.
    virtual void Mount(Scene::Object& parent) = 0;
    virtual void Unmount() = 0;
    virtual void Layout() = 0;
    // Hides what lies off the screen, so that it costs nothing.
    virtual void Cull() = 0;
    virtual void SetTransform(Vector2 anchorMin, Vector2 anchorMax, Vector2 offsetMin, Vector2 offsetMax) = 0;
    // The width that the widget needs at the given height. A widget that does not measure itself returns Size::Full.
    virtual float GetPreferredWidth(float height) = 0;
    virtual float GetPreferredHeight(float width) = 0;
    virtual void OnChildrenPreferredSizeChanged() = 0;
    virtual void UpdateChildren(const Widgets& children) = 0;
    virtual void AppendChild(Handle<Widget> child) = 0;

    // Calls the effect in each frame, starting with the next one; see AnimationSystem.
    Task<> Tween(Handler<float> effect, TweenOptions options = {});
    void CancelTween() { CancelTween(Handle<Counted>(this)); }
    void CancelTween(const Handle<Counted>& owner) { Animation::AnimationSystem::CancelTween(owner); }

protected:
    static Widgets WithoutNulls(const Widgets& widgets);
    void ReportPreferredSize() {
        if (parent) parent->OnChildrenPreferredSizeChanged();
    }

    // Returns a value that follows the source with an animation, which always starts from the value shown at that moment.
    // Call it in Setup or Bind, so that its watch ends with the widget.
    template <class T> Dep<T> Tween(const Dep<T>& source) {
        return Tween(source, [](const T& from, const T& to, float t) { return Lerp(from, to, t); });
    }
    template <class T, class Mix> Dep<T> Tween(const Dep<T>& source, Mix mix) {
        Ref<T> current{source.Value()};
        Watch(source, [this, current, mix](T to) {
            auto step = [current, mix, from = current.Value(), to](float t) { current.Set(t < 1 ? mix(from, to, t) : to); };
            Spawn(Tween(step, {.owner = current.GetCell()}));
        });
        return current;
    }
    // Call it at the beginning of each mount.
    void FollowChildren() {
        BuildWithin([this] {
            if (changingChildren.IsAbsent()) return;
            WatchAndTrigger(changingChildren, [this](const Widgets& now) { UpdateChildren(now); });
        });
    }
    // An opacity that follows the flag with an animation. The group accepts the pointer only while the flag is set.
    Dep<WidgetGroup> FadeWith(const Dep<bool>& isShown);
    // Combines the given group, which may be absent, with the fade that ShownWhile asks for.
    Dep<WidgetGroup> FadeGroup(const Dep<WidgetGroup>& given);

private:
    static inline int live_ = 0;
};

}  // namespace Vantrel::UI
