#include "Routing/Route.h"

#include "Canvas/CanvasSystem.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/Layout.h"
#include "Timing/Easing.h"
#include "UI/Common/Banners.h"
#include "UI/WidgetCount.h"
#include "base/Try.h"
#include "loop/Display.h"

namespace Vantrel::Routing {

using UI::Common::Sections::CustomSection;
using UI::Common::Sections::Section;

static Handle<Section> MakeSection() {
    UI::CheckWidgetCount();
    return New<Section>();
}

RouteSection::RouteSection(Dep<Handle<Draw::Texture>> icon, Dep<String> title, UI::Widgets children)
    : icon(std::move(icon)), section(MakeSection()->Title(std::move(title))->Children(std::move(children))) {}
RouteSection::RouteSection(Dep<Handle<Draw::Texture>> icon, Dep<String> title, MakeWidgets buttons, UI::Widgets children)
    : icon(std::move(icon)),
      section(MakeSection()->Title(std::move(title), std::move(buttons))->Children(std::move(children))) {}
RouteSection::RouteSection(Dep<Handle<Draw::Texture>> icon, Handle<UI::Widget> content)
    : icon(std::move(icon)), section(content ? New<CustomSection>()->Content(std::move(content)) : nullptr) {}

RouteContent RouteContent::WithOverlays(UI::Widgets value) const {
    RouteContent content = *this;
    content.overlays = std::move(value);
    return content;
}

RouteContent RouteContent::WithBackgrounds(UI::Widgets value) const {
    RouteContent content = *this;
    content.backgrounds = std::move(value);
    return content;
}

RouteContent MakeSections(const std::vector<RouteSection>& sections, const CancellationToken& token) {
    std::vector<RouteAnchor> anchors;
    std::vector<Handle<UI::Widget>> widgets;
    for (auto& [icon, section] : sections) {
        if (!section) continue;
        anchors.push_back({icon, section->Token(token)});
        widgets.push_back(section);
    }
    return {.anchors = std::move(anchors), .widgets = std::move(widgets)};
}

Route::Route() = default;
Route::~Route() = default;

Web::RequestConfig Route::MakeConfig() const {
    return {.loading = loading, .token = CancellationSource::Linked(token, sending_.Token()).Token(), .router = router};
}

Task<bool> Route::OnBack() {
    bool isForm = !CanRefresh();
    if (!isForm || !layout->isLoading.Value()) co_return true;
    std::exchange(sending_, {}).Cancel();
    SetLoading(false);
    co_return false;
}

// If the user has scrolled and now refreshes the screen, its sections are complete at once, to keep the scroll position.
RouteContent Route::Sections(const std::vector<RouteSection>& sections) const {
    return MakeSections(sections, layout->ScrollV()->View().Value().offset > 0 ? CancellationToken() : token);
}

void Route::Run(const std::vector<Action>& effects) {
    for (auto& effect : std::vector(effects)) Try(effect);
}

// Work may outlast its route. The layout then belongs to a newer load, whose overlay must not change.
void Route::SetLoading(bool isLoading) {
    if (!token.IsCancelled()) layout->isLoading.Set(isLoading);
}

const Ref<String>& Route::MenuTitleRef() {
    if (menuTitle_.IsAbsent()) menuTitle_ = Ref(DefaultMenuTitle());
    return menuTitle_;
}

void Route::SetMenuTitle(const Dep<String>& title) {
    WatchAndTrigger(title, [cell = MenuTitleRef()](String now) { cell.Set(std::move(now)); });
}

// ---- The banner ----

// The distance from the content's centre to the farther edge of the whole screen, not of its safe area, in canvas units.
static Dep<float> FollowScreenHalfWidth(const Handle<Layout>& layout) {
    using Canvas::CanvasSystem::Size;
    using Lifecycle::LifecycleSystem::ScreenSafeArea;
    return Computed({Size(), ScreenSafeArea()}, [layout] {
        float width = Size().Get().x;
        Rect safe = ScreenSafeArea().Get();
        float center = safe.x + safe.width * std::clamp(layout->CenterOffset() / width + 0.5f, 0.0f, 1.0f);
        return std::max(center, Display::Width() - center) * width / safe.width;
    });
}

// How far the content has been scrolled, from 0 to 1, growing fast at first.
static Dep<float> FollowScroll(const Handle<Layout>& layout) {
    return Computed(layout->ScrollV()->View(), [](const UI::Common::ScrollState& view) {
        float part = view.offset / view.contentLength;
        return part > 0 ? Animation::Easing::OutCubic(part) : 0;
    });
}

UI::Widgets Route::CreateBanner(const Banner& banner) {
    constexpr float HalfHeight = 150;
    auto loader = New<UI::Common::PictureLoader>(banner.getTexture, token);
    auto load = [loader] { loader->Load(); };
    Watch(banner.deps, load);
    OnMounted(load);
    OnUnmount([loader] { loader->Drop(); });
    auto picture = loader->Picture();

    Dep<float> screenHalfWidth = FollowScreenHalfWidth(layout), halfWidth = screenHalfWidth;
    Dep<Rect> uv = Rect{0, 0, 1, 1};
    if (banner.fullWidth) {
        uv = Computed(halfWidth, [](float half) { return Rect{0, (1 - HalfHeight / half) / 2, 1, HalfHeight / half}; });
    } else {
        halfWidth = Computed(picture, [](const Handle<Draw::Texture>& now) {
            return now ? static_cast<float>(now->Width()) * HalfHeight / static_cast<float>(now->Height()) : 0;
        });
    }
    Dep<float> scrolled = banner.scrollable ? FollowScroll(layout) : 0.0f;
    auto place = [&](const Dep<float>& half) {
        return Computed({half, scrolled}, [=] {
            float top = HalfHeight * scrolled.Value();
            return UI::WidgetTransform{{0.5f, 1}, {0.5f, 1}, {-half.Value(), top - 2 * HalfHeight}, {half.Value(), top}};
        });
    };

    Ref<float> alpha{0.0f};
    auto backgroundGroup = Computed(alpha, [](float now) { return UI::WidgetGroup{now, false, false}; });
    auto imageGroup = Computed({alpha, scrolled}, [=] {
        return UI::WidgetGroup{(0.4f - 0.2f * scrolled.Value()) * alpha.Value(), false, false};
    });
    auto image = New<UI::Common::BannerImg>()->Texture(picture)->UV(uv)->Transform(place(halfWidth))->Group(imageGroup);
    Watch(picture, [image, alpha](const Handle<Draw::Texture>& now) {
        image->CancelTween();
        alpha.Set(0);
        if (now) Spawn(image->Tween([alpha](float t) { alpha.Set(t); }));
    });
    return {New<UI::Common::BannerBg>()->Transform(place(screenHalfWidth))->Group(backgroundGroup), image};
}

}  // namespace Vantrel::Routing
