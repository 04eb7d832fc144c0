#include "Canvas/CanvasSystem.h"

#include "Lifecycle/LifecycleSystem.h"
#include "base/Frame.h"
#include "loop/Display.h"

namespace Vantrel::Canvas {

namespace {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;
constexpr Vector2 Reference{1422, 800};

struct State {
    Handle<Scene::Object> canvas, deactivated;
    std::array<Handle<Scene::Object>, 6> layers;  // by UI::Layer
    std::vector<Handle<UI::Widget>> tracked;      // laid out anew when the usable area changes
    Dep<Vector2> size;
};
[[clang::no_destroy]] State state;

Scene::Object& GetLayer(const UI::Widget& widget) { return *state.layers[static_cast<int>(widget.GetLayer())]; }

// The glow system lays its cells out itself.
bool IsTracked(const UI::Widget& widget) { return widget.GetLayer() != UI::Layer::Glow; }

void Show(UI::Widget& widget) {
    widget.Layout();
    widget.Cull();
}
void Track(UI::Widget& widget) {
    Show(widget);
    state.tracked.push_back(&widget);
}
void Untrack(UI::Widget& widget) { std::erase(state.tracked, Handle(&widget)); }

void UpdateWidgets() {
    for (auto& widget : std::vector(state.tracked)) {
        if (std::ranges::find(state.tracked, widget) != state.tracked.end()) Show(*widget);
    }
}

Task<> Scale(Vector2 from, Vector2 to) {
    auto& canvas = *state.canvas->Get<Scene::Canvas>();
    co_await Animation::AnimationSystem::Tween(state.canvas, state.canvas,
        [&canvas, from, to](float t) {
            canvas.referenceSize = Lerp(from, to, t);
            UpdateWidgets();
        },
        Animation::Easing::OutCubic, 0, 1, Animation::Duration::Short);
    co_await Frame::Next();
    UpdateWidgets();
}

void FitLayers(Rect area) {
    Vector2 screen{Display::Width(), Display::Height()};
    auto fit = [&](const Handle<Scene::Object>& layer) {
        layer->rect.anchorMin = {area.x / screen.x, area.y / screen.y};
        layer->rect.anchorMax = {area.Max().x / screen.x, area.Max().y / screen.y};
        layer->rect.SetOffsets({}, {});
    };
    std::ranges::for_each(state.layers, fit);
    fit(state.deactivated);
    UpdateWidgets();
}

}  // namespace

void CanvasSystem::Initialize(const Dep<float>& scale) {
    state = {};
    state.canvas = Scene::Object::Create<Scene::Canvas>("Canvas");

    auto canvasSize = Computed(scale, [](float s) { return Reference / s; });
    WatchAndTriggerWithFlag(canvasSize, [](Vector2 from, Vector2 to, bool first) {
        if (first) state.canvas->Get<Scene::Canvas>()->referenceSize = to;
        else Spawn(Scale(from, to));
    });
    const auto& safeArea = LifecycleSystem::ScreenSafeArea();
    state.size = Computed({canvasSize, safeArea}, [canvasSize, safeArea] {
        return safeArea.Get().Size() * (canvasSize.Get().y / Display::Height());
    });

    static constexpr const char* Names[] = {"Runtime", "Glow", "UI", "Popup", "Block", "Developer"};
    for (size_t i = 0; i < state.layers.size(); ++i) {
        state.layers[i] = Scene::Object::Create(Names[i]);
        state.layers[i]->SetParent(state.canvas.Get());
    }
    // Keeps the size of a layer, so that a widget that lays itself out while it is parked measures as it would on screen.
    state.deactivated = Scene::Object::Create("Deactivated");
    state.deactivated->SetParent(state.canvas.Get());
    state.deactivated->SetActive(false);
    WatchAndTrigger(safeArea, FitLayers);
}

const Dep<Vector2>& CanvasSystem::Size() { return state.size; }

void CanvasSystem::Render(UI::Widget& widget) {
    Handle<UI::Widget> held(&widget);
    widget.Mount(GetLayer(widget));
    if (IsTracked(widget)) Track(widget);
}

void CanvasSystem::Destroy(UI::Widget& widget) {
    Handle<UI::Widget> held(&widget);
    widget.Unmount();
    Untrack(widget);
}

void CanvasSystem::Deactivate(UI::Widget& widget) {
    widget.GetObject().SetParent(state.deactivated.Get());
    Untrack(widget);
}

void CanvasSystem::Reactivate(UI::Widget& widget) {
    auto& object = widget.GetObject();
    object.SetParent(&GetLayer(widget));
    if (!IsTracked(widget)) return;
    object.rect = {};
    Track(widget);
}

}  // namespace Vantrel::Canvas
