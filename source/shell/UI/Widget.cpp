#include "UI/Widget.h"

#include "Canvas/CanvasSystem.h"

namespace Vantrel::UI {

void Widget::Render() { Canvas::CanvasSystem::Render(*this); }
void Widget::Destroy() { Canvas::CanvasSystem::Destroy(*this); }
void Widget::Deactivate() { Canvas::CanvasSystem::Deactivate(*this); }
void Widget::Reactivate() { Canvas::CanvasSystem::Reactivate(*this); }

Task<> Widget::Tween(Handler<float> effect, TweenOptions options) {
    Within within(OwnLifetime());
    Handle<Counted> owner = options.owner ? options.owner : Handle<Counted>(this);
    return Animation::AnimationSystem::Tween(std::move(owner), IsMounted() ? &GetObject() : nullptr, std::move(effect),
        options.ease, options.from, options.to, options.duration);
}

Dep<WidgetGroup> Widget::FadeWith(const Dep<bool>& isShown) {
    auto alpha = Tween(Computed(isShown, [](bool shown) { return shown ? 1.0f : 0.0f; }));
    return Computed({alpha, isShown}, [=] { return WidgetGroup{alpha.Get(), isShown.Get(), isShown.Get()}; });
}

Dep<WidgetGroup> Widget::FadeGroup(const Dep<WidgetGroup>& given) {
    if (shownWhile.IsAbsent()) return given;
    auto fade = FadeWith(shownWhile);
    if (given.IsAbsent()) return fade;
    return Computed({given, fade}, [given, fade] { return given.Get() * fade.Get(); });
}

Widgets Widget::WithoutNulls(const Widgets& widgets) {
    if (widgets.IsNull() || std::ranges::find(widgets, nullptr) == widgets.end()) return widgets;
    std::vector<Handle<Widget>> present;
    std::ranges::copy_if(widgets, std::back_inserter(present), [](const Handle<Widget>& widget) { return bool(widget); });
    return present;
}

}  // namespace Vantrel::UI
