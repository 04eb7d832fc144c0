#include "Canvas/CanvasSystem.h"

#include "Clients/ContentClient.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/Loader.h"
#include "base/Frame.h"
#include "base/Try.h"
#include "draw/Stage.h"
#include "loop/Display.h"

namespace Vantrel::Canvas {

namespace {

namespace LifecycleSystem = Lifecycle::LifecycleSystem;
constexpr Vector2 ReferenceSize{1422, 800};

struct State {
    Handle<Scene::Object> canvas, deactivated;
    std::array<Handle<Scene::Object>, 6> layers;  // by UI::Layer
    std::vector<Handle<UI::Widget>> tracked;      // laid out anew when the usable area changes
    Dep<Vector2> size;

    Handle<Scene::Object> background;
    Handle<Draw::Texture> titleImage, themeImage;
    std::optional<Loader> themeLoader;
};
[[clang::no_destroy]] State state;

Scene::Object& GetLayer(const UI::Widget& widget) { return *state.layers[static_cast<int>(widget.GetLayer())]; }

// The glow system lays its cells out itself.
bool IsTracked(const UI::Widget& widget) { return widget.GetLayer() != UI::Layer::Glow; }

void LayOut(UI::Widget& widget) {
    widget.Layout();
    widget.Cull();
}
void Track(UI::Widget& widget) {
    LayOut(widget);
    state.tracked.push_back(&widget);
}
void Untrack(UI::Widget& widget) { std::erase(state.tracked, Handle(&widget)); }

void UpdateWidgets() {
    for (auto& widget : std::vector(state.tracked)) {
        if (std::ranges::find(state.tracked, widget) != state.tracked.end()) Try([&] { LayOut(*widget); });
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

// Twice as wide as high, and large enough to cover all of the screen.
void FitBackground() {
    float aspect = Display::Width() / Display::Height();
    Vector2 size{std::max(2 / aspect, 1.0f), std::max(aspect / 2, 1.0f)}, whole{1, 1};
    state.background->rect.anchorMin = (whole - size) / 2;
    state.background->rect.anchorMax = (whole + size) / 2;
}

void UpdateBackground() {
    auto& image = static_cast<Scene::RawImage&>(*state.background->GetGraphic());
    image.texture = state.titleImage ? state.titleImage : state.themeImage;
    if (image.texture) Draw::SkipUnseenSmoothing(Display::Width(), *image.texture);
    state.background->SetActive(image.texture && state.background->GetGroup()->alpha > 0);
}

Task<> LoadThemeImage(Theme::ThemePointer theme, CancellationToken token) {
    using namespace Clients::ContentClient;
    auto image = co_await GetThemeImage(ThemeImage::Background, theme->title.Value(), theme->background, {.token = token});
    if (token.IsCancelled()) co_return;
    state.themeImage = image;
    UpdateBackground();
}

void CreateBackground(const Dep<Theme::ThemePointer>& theme) {
    state.background = Scene::Object::Create<Scene::Group, Scene::RawImage>("Background");
    state.background->SetParent(state.canvas.Get());
    UI::WidgetGroup{0, false, false}.Apply(*state.background->GetGroup());
    state.background->GetGraphic()->isPointerTarget = false;
    UpdateBackground();
    if (theme.IsAbsent()) return;
    state.themeLoader.emplace([theme](CancellationToken token) { return LoadThemeImage(theme.Get(), token); }, Ref<bool>(),
        CancellationToken());
    WatchAndTrigger(theme, [](const Theme::ThemePointer& now) {
        state.themeLoader->Cancel();
        state.themeImage = nullptr;
        UpdateBackground();
        if (!Core::Vrl::IsNullOrEmpty(now->background)) state.themeLoader->Load();
    });
}

}  // namespace

void CanvasSystem::Initialize(const Dep<float>& scale, const Dep<Theme::ThemePointer>& theme) {
    state = {};
    state.canvas = Scene::Object::Create<Scene::Canvas>("Canvas");

    auto canvasSize = Computed(scale, [](float s) { return ReferenceSize / s; });
    WatchAndTriggerWithFlag(canvasSize, [](Vector2 from, Vector2 to, bool first) {
        if (first) state.canvas->Get<Scene::Canvas>()->referenceSize = to;
        else Spawn(Scale(from, to));
    });
    const auto& safeArea = LifecycleSystem::ScreenSafeArea();
    state.size = Computed({canvasSize, safeArea}, [canvasSize, safeArea] {
        return safeArea.Get().Size() / Scene::Canvas::PixelsPerUnit(canvasSize.Get());
    });

    CreateBackground(theme);
    static constexpr const char* Names[] = {"Runtime", "Glow", "UI", "Popup", "Block", "Developer"};
    for (size_t i = 0; i < state.layers.size(); ++i) {
        state.layers[i] = Scene::Object::Create(Names[i]);
        state.layers[i]->SetParent(state.canvas.Get());
    }
    // Keeps the size of a layer, so that a widget that lays itself out while it is parked measures as it would on screen.
    state.deactivated = Scene::Object::Create<Scene::Group>("Deactivated");
    state.deactivated->SetParent(state.canvas.Get());
    state.deactivated->SetActive(false);
    state.deactivated->GetGroup()->isInteractable = false;  // or its text fields would keep the keys
    WatchAndTrigger(safeArea, FitBackground);
    WatchAndTrigger(safeArea, FitLayers);
}

const Dep<Vector2>& CanvasSystem::Size() { return state.size; }

void CanvasSystem::Render(UI::Widget& widget) {
    Handle<UI::Widget> held(&widget);
    widget.Mount(GetLayer(widget));
    if (!IsTracked(widget)) return;
    try {
        Track(widget);
    } catch (...) {
        widget.Unmount();
        throw;
    }
}

void CanvasSystem::Destroy(UI::Widget& widget) {
    Handle<UI::Widget> held(&widget);
    Untrack(widget);
    widget.Unmount();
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

void CanvasSystem::SetBackgroundImage(Handle<Draw::Texture> image) {
    state.titleImage = std::move(image);
    UpdateBackground();
}

void CanvasSystem::SetBackgroundAlpha(float alpha) {
    state.background->GetGroup()->alpha = alpha;
    UpdateBackground();
}

}  // namespace Vantrel::Canvas
