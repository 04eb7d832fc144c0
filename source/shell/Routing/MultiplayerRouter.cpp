#include "Routing/MultiplayerRouter.h"

#include "Assets/Assets.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Texts.h"

namespace Vantrel::Routing {

using namespace UI;
using namespace UI::Common;

namespace {

constexpr float SidebarWidth = 80, NewsHeight = 60;

// The progress, from 0 to 1, of a short animation that begins at the start time.
float GetProgress(double now, double start) {
    constexpr double Duration = 0.2;
    return Animation::Easing::OutCubic(static_cast<float>(std::clamp((now - start) / Duration, 0.0, 1.0)));
}

// Switches to another tab, or, if that tab is already shown, back to its first screen.
Task<> SwitchTab(Handle<Router> from, Handle<Router> to) {
    if (from->IsInTransition()) co_return;
    if (from == to) {
        from->BackToHome();
        co_return;
    }
    from->Deactivate();
    co_await from->CurrentTransition();
    to->Activate();
}

class MultiplayerLayout : public Layout {
public:
    MultiplayerLayout(LayoutEntry entry, Handle<MultiplayerTabs> tabs)
        : Layout(entry), router_(entry.router.Get()), tabs_(std::move(tabs)) {}
    float CenterOffset() const override { return SidebarWidth / 2; }

protected:
    Widgets Arrange(Handle<Widget> content, Handle<Widget> menu) override {
        return {
            New<Div>()->Transform({0, 0}, {1, 1}, {SidebarWidth, 0}, {0, 0})->Children({content, MakeNews()}),
            MakeSidebar(),
            menu,
        };
    }

    void AnimateOutLeft(float t) override { Layout::AnimateOutLeft(t), Show(1 - t, -t); }
    void AnimateOutRight(float t) override { Layout::AnimateOutRight(t), Show(1 - t, -t); }
    void AnimateOutCenter(float t) override { Layout::AnimateOutCenter(t), Show(1 - t, -t); }
    void AnimateInLeft(float t) override { Layout::AnimateInLeft(t), Show(t, t - 1); }
    void AnimateInRight(float t) override { Layout::AnimateInRight(t), Show(t, t - 1); }
    void AnimateInCenter(float t) override { Layout::AnimateInCenter(t), Show(t, t - 1); }

private:
    void Show(float alpha, float sidebarX) {
        newsAlpha_.Set(alpha);
        float x = std::clamp(sidebarX, -1.0f, 0.0f);
        sidebarTransform_.Set({{x, 0}, {x + 1, 1}});
    }

    Handle<Widget> MakeNews();
    Handle<Widget> MakeSidebar();
    Handle<Widget> MakeButton(RoomTab tab, const Handle<Draw::Texture>& icon);

    Router* router_;
    Handle<MultiplayerTabs> tabs_;
    Ref<float> newsAlpha_{0.0f};
    Ref<WidgetTransform> sidebarTransform_{WidgetTransform{{-1, 0}, {0, 1}}};  // left of the screen
};

// The line is bright for a second, then dim, and fades out after three.
Handle<Widget> MultiplayerLayout::MakeNews() {
    const auto& time = Lifecycle::LifecycleSystem::Time();
    auto news = tabs_->news;
    auto dimmed = Computed({time, news}, [=] { return GetProgress(time.Get(), news.Get().time + 1); });
    auto opacity = Computed({time, news}, [=] { return GetProgress(news.Get().time + 3.2, time.Get()); });  // slow at first
    auto mix = [=](const Dep<Color>& strong, const Dep<Color>& dim) {
        return Computed({dimmed, strong, dim}, [=] { return Lerp(strong.Get(), dim.Get(), dimmed.Get()); });
    };
    auto group = Computed({opacity, newsAlpha_}, [=, shown = newsAlpha_] {
        return WidgetGroup{opacity.Get() * shown.Get(), false, false};
    });
    return New<Div>()->Transform({0, 1}, {1, 1}, {0, -NewsHeight}, {0, 0})->Group(group)->Children({
        New<Bg>()->Color(mix(Theme::Main::OverlaySurface, Theme::Main::TransparentSurface))->Transform({-0.25f, 0}, {1.25f, 3}),
        New<Mask>()->Margin({15, 0, 25, 0})->Children({
            New<OverflowH>()->Text(Computed(news, [](const News& latest) { return latest.text; }))
                ->Color(mix(Theme::Text::Normal, Theme::Text::Soften)),
        }),
    });
}

Handle<Widget> MultiplayerLayout::MakeSidebar() {
    return New<Div>()->Transform({0, 0}, {0, 1}, {0, 0}, {SidebarWidth, 0})->Children({
        New<Div>()->Transform(sidebarTransform_)->Children({
            New<Bg>()->Color(Theme::Main::Surface)->Transform({-3, -0.25f}, {1, 1.25f}),
            New<Rows>()->Children({
                MakeButton(RoomTab::Play, Assets::Play),
                MakeButton(RoomTab::Chat, Assets::Chat),
                MakeButton(RoomTab::Suggestions, Assets::Suggestions),
                MakeButton(RoomTab::Scoreboard, Assets::Scoreboard),
                MakeButton(RoomTab::Room, Assets::Room),
            }),
        }),
    });
}

Handle<Widget> MultiplayerLayout::MakeButton(RoomTab tab, const Handle<Draw::Texture>& icon) {
    bool isShown = (*tabs_)[tab] == router_;
    Dep<Color> plain = isShown ? Theme::Button::Normal : Theme::Button::Transparent;
    Dep<Color> bright = Theme::Button::Highlighted;
    auto highlight = tabs_->highlights[static_cast<size_t>(tab)];
    auto color = Computed({plain, bright, highlight}, [=] {
        return Lerp(plain.Get(), bright.Get(), std::clamp(highlight.Get(), 0.0f, 1.0f));
    });
    return New<Div>()->Height(SidebarWidth)->Children({
        New<Bg>()->Color(color),
        New<ImgBtn>()->Icon(icon)->Padding(20)->Type(BtnType::Transparent)->Width(SidebarWidth)->Height(SidebarWidth)
            ->OnClick([this, tab] { return SwitchTab(router_, (*tabs_)[tab]); }),
    });
}

}  // namespace

Handle<Layout> MultiplayerRouter::CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) {
    auto layout = New<MultiplayerLayout>(LayoutEntry{this, id, route, get, true}, tabs_);
    layout->Render();
    return layout;
}

}  // namespace Vantrel::Routing
