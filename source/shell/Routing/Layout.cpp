#include "Routing/Layout.h"

#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "Extensions/ArrayExtensions.h"
#include "I18n/Common.h"
#include "I18n/Layout.h"
#include "I18n/Routes.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/Screens.h"
#include "Settings/SettingsSystem.h"
#include "Theme/ThemeSystem.h"
#include "UI/Common/Block.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Loading.h"
#include "UI/Common/Texts.h"
#include "base/Frame.h"
#include "input/Input.h"

namespace Vantrel::Routing {

using namespace UI;
using namespace UI::Common;
namespace SettingsSystem = Settings::SettingsSystem;

constexpr float HeaderHeight = 100, SectionGap = 60, SideColumnMargin = 60, IconHeight = 60, MenuWidth = 480, MenuEntryHeight = 80;
constexpr float PullToRefreshOffset = -80, PullTipOffset = 80;

static Widgets OrEmpty(const Widgets& widgets) { return widgets.IsNull() ? Widgets(std::vector<Handle<Widget>>()) : widgets; }

// ---- The tree ----

Handle<Widget> Layout::Setup() {
    OnMounted([this] {
        for (auto& cover : {headerCover_, sideColumn_, overlays_}) scroll_->FollowDragsOn(*cover);
        return LoadRoute();
    });
    scroll_ = New<UI::Common::ScrollV>();
    return New<Div>()->Children({
        New<Div>()->Transform({0, 0}, {1, 1}, {0, 0}, {0, -HeaderHeight})->Children(Arrange(MakeContent(), MakeMenu())),
        New<Div>()->Transform({0, 1}, {1, 1}, {0, -HeaderHeight}, {0, 0})->Children({MakeHeader()}),
    });
}

Handle<Widget> Layout::MakeHeader() {
    auto logoColor = Computed({headerTitle_, Theme::Text::Normal}, [this] {
        return headerTitle_.Get().IsNull() ? Theme::Text::Normal.Value() : Color{0, 0, 0, 0};
    });
    return New<Div>()->Transform(headerTransform_)->Children({
        New<Bg>()->Color(Theme::Main::Surface)->Transform({-0.25f, 0}, {1.25f, 2}),
        New<Cols>()->Children({
            New<ImgBtn>()->Icon(Assets::VantrelLeft.Get())->Type(BtnType::Transparent)->Padding(20)->Width(HeaderHeight)
                ->Height(HeaderHeight)->OnClick([this] { isMenuOpen.Set(!isMenuOpen.Value()); }),
            New<Div>()->Children({
                New<Lbl>()->Text(headerTitle_)->Margin(10)->FontSize(64)->FontStyle(Text::FontStyle::Bold),
                New<Img>()->Texture(Assets::Vantrel.Get())->Color(logoColor)
                    ->Transform({0.5f, 0.5f}, {0.5f, 0.5f}, {-133.125f, -27}, {133.125f, 27}),
            }),
            New<ImgBtn>()->Icon(Assets::AngleLeft.Get())->Type(BtnType::Transparent)->Padding(20)->Width(HeaderHeight)
                ->Height(HeaderHeight)->OnClick([this] { return GoBack(); }),
        }),
    });
}

Handle<Widget> Layout::MakeContent() {
    scroll_->OnScrollEnd([this](float offset) {
        if (showPullToRefresh_.Value() && offset <= PullToRefreshOffset) Refresh();
    });
    scroll_->Children({
        MakePullRow(),
        New<Rows>()->Gap(SectionGap)->Margin(80, 60)->PreferredHeight()->Self(widgets_),
    });
    return New<Div>()->Group(contentGroup_)->Transform(contentTransform_)->Children({
        New<Div>()->Self(backgrounds_),
        scroll_,
        // A click on the header would otherwise press what has been scrolled under it.
        New<Div>()->Self(headerCover_)->Transform({0, 1}, {1, 1}, {0, 0}, {0, HeaderHeight})->Children({
            New<Block>()->Transparent(true),
        }),
        MakeSideColumn(),
        New<Div>()->Self(overlays_),
        MakePullTip(),
        MakeLoadingOverlay(),
    });
}

Handle<Widget> Layout::MakePullRow() {
    auto color = Tween(Computed({showPullToRefresh_, scroll_->View(), Theme::Text::Normal, Theme::Text::Disabled}, [this] {
        float offset = scroll_->View().Get().offset;
        if (!showPullToRefresh_.Value() || offset >= 0) return Color{0, 0, 0, 0};
        return offset <= PullToRefreshOffset ? Theme::Text::Normal.Value() : Theme::Text::Disabled.Value();
    }));
    auto arrow = [&] { return New<Img>()->Texture(Assets::ArrowDown.Get())->Color(color)->Width(40); };
    return New<Cols>()->Gap(20)->Transform({0, 1}, {1, 1}, {80, 20}, {-80, 60})->Children({
        arrow(),
        New<Lbl>()->Text(I18n::Common.PullToRefresh)->Color(color),
        arrow(),
    });
}

Handle<Widget> Layout::MakeSideColumn() {
    Deps view{anchorWidgets_, scroll_->View()};
    auto iconScale = Computed({anchorWidgets_, Canvas::CanvasSystem::Size()}, [this] { return GetIconScale(); });
    auto highlighted = Tween(Computed(view, [this] { return GetHighlightedIcon(); }));
    auto highlightColor = Computed({anchorWidgets_, Theme::Button::Normal}, [this] {
        return anchorWidgets_.Get().IsNull() ? Color{0, 0, 0, 0} : Theme::Button::Normal.Value();
    });
    auto canScroll = Computed({showQuickScroll_, scroll_->View()}, [this] {
        const auto& state = scroll_->View().Get();
        return showQuickScroll_.Value() && state.contentLength > state.viewLength + IconHeight;
    });
    auto quickScrollIcon = Computed(view, [this] {
        return GetQuickScrollTargetOffset() != 0 ? Assets::AngleDown.Get() : Assets::AngleUp.Get();
    });
    WidgetTransform place{{1, 0}, {1, 1}, {-70, SideColumnMargin}, {-10, -SideColumnMargin}};
    return New<Div>()->Self(sideColumn_)->Transform(place)->Children({
        New<Bg>()->Color(highlightColor)->Transform(Computed({highlighted, iconScale}, [=] {
            float height = IconHeight * iconScale.Value(), top = -height * highlighted.Value();
            return WidgetTransform{{0, 1}, {1, 1}, {0, top - height}, {0, top}};
        })),
        New<Rows>()->Main(Alignment::Start)->Self(icons_)->Transform(Computed(iconScale, [](float scale) {
            float half = 0.5f / scale;  // in fractions of the column's height; scaled, the icons fill the column
            return WidgetTransform{{0, 0.5f - half}, {1, 0.5f + half}, {}, {}, scale};
        })),
        New<Div>()->Transform({0, 0}, {1, 0}, {0, 0}, {0, IconHeight})->ShownWhile(canScroll)->Children({
            New<ImgBtn>()->Icon(quickScrollIcon)->Type(BtnType::Transparent)->OnClick([this] {
                scroll_->ScrollTo(GetQuickScrollTargetOffset());
            }),
        }),
    });
}

Handle<Widget> Layout::MakePullTip() {
    auto isShown = Computed(pullTipKey_, [](const String& key) { return !key.IsNull(); });
    auto group = FadeWith(isShown);
    Watch({pullTipKey_, scroll_->View()}, [this] {
        String key = pullTipKey_.Value();
        if (key.IsNull()) return;
        ScrollState now = scroll_->View().Get();
        if (now.offset < PullTipOffset && now.offset <= now.maxOffset) return;  // a short screen can only be overscrolled
        SettingsSystem::RemoveTip(key);
        pullTipKey_.Set(nullptr);
    });
    // The tip's widgets exist only while they are visible, since the arrow moves in every frame.
    auto isSeen = Computed(group, [](const WidgetGroup& now) { return now.alpha > 0; });
    auto makeTip = []() -> Widgets {
        const auto& time = Lifecycle::LifecycleSystem::Time();
        auto progress = Computed(time, [](double now) {
            return Animation::Easing::OutCubic(static_cast<float>(2 * std::fmod(now, 0.5)));
        });
        return {
            New<Bg>()->Color(Theme::Main::BlockBackground)->Transform({-0.5f, -0.5f}, {1.5f, 1.5f}),
            New<Lbl>()->Text(I18n::Common.PullTip)->Transform({0, 0.5f}, {1, 0.5f}, {0, -40}, {0, 0}),
            New<Img>()->Texture(Assets::ArrowUp.Get())->Group(Computed(progress, [](float p) {
                return WidgetGroup{1 - p, false, false};
            }))->Transform(Computed(progress, [](float p) {
                return WidgetTransform{{0.5f, 0.5f}, {0.5f, 0.5f}, {-20, 40 * p}, {20, 40 * p + 40}};
            })),
        };
    };
    return New<Div>()->Group(group)->ChildrenReactive(Computed(isSeen, [makeTip](bool seen) {
        return seen ? makeTip() : OrEmpty(nullptr);
    }));
}

Handle<Widget> Layout::MakeLoadingOverlay() {
    auto isShown = Computed({isSetup_, isLoading}, [this] { return isSetup_.Value() || isLoading.Value(); });
    Watch(isShown, [this](bool now) {
        if (now) Input::DropFocusWithin(GetObject());  // the covered body must not receive keys either
    });
    return New<Block>()->Transform({-0.5f, -0.5f}, {1.5f, 1.5f})->ShownWhile(isShown)->Children({
        New<Rows>()->Gap(20)->Children({
            New<Loading>()->Width(100)->Height(100),
            New<Lbl>()->Text(loading_)->Height(40),
        }),
    });
}

Handle<Widget> Layout::MakeMenu() {
    auto x = Tween(Computed(isMenuOpen, [](bool isOpen) { return isOpen ? 0 : -MenuWidth; }));
    Deps watched{isMenuOpen, entry_.router->Routes(), Canvas::CanvasSystem::Size()};
    return New<Div>()->ShownWhile(isMenuOpen)->Children({
        New<Click>()->Transform({-0.25f, -0.25f}, {1.25f, 1})->OnClick([this] { isMenuOpen.Set(false); })->Children({
            New<Bg>()->Color(Theme::Main::BlockBackground),
        }),
        New<Div>()->Transform(Computed(x, [](float left) {
            return WidgetTransform{{0, 0}, {0, 1}, {left, 0}, {left + MenuWidth, 0}};
        }))->Children({
            New<Bg>()->Color(Theme::Main::Surface)->Transform({-0.5f, -0.25f}, {1, 1})->Children({
                New<Block>()->Transparent(true),
            }),
            New<UI::Common::ScrollV>()->Children({
                New<Rows>()->Main(Alignment::Start)->PreferredHeight()->ChildrenReactive(
                    Computed(watched, [this] { return MakeMenuEntries(); })),
            }),
        }),
    });
}

Widgets Layout::MakeMenuEntries() {
    if (!isMenuOpen.Value()) return OrEmpty(nullptr);
    auto makeEntry = [this](const Handle<Draw::Texture>& icon, const Dep<String>& title, auto click) {
        return New<MenuBtn>()->Icon(icon)->Title(title)->OnClick([this, click] {
            isMenuOpen.Set(false);
            click();
        });
    };
    auto makeSeparator = [] { return New<Bg>()->Color(Theme::Button::Disabled)->Height(10)->Margin(0, 10); };
    std::vector<Handle<Widget>> entries{
        CanRefresh() ? makeEntry(Assets::Refresh, I18n::Layout.Refresh, [this] { Refresh(); }) : nullptr,
        makeEntry(Assets::AngleLeft, I18n::Layout.Back, [this] { Spawn(GoBack()); }),
        makeSeparator(),
    };
    auto routes = entry_.router->Routes().Value();
    for (const auto& [id, shown] : routes.Items() | std::views::reverse) {
        Handle<Route> route = shown.Value();
        entries.push_back(makeEntry(route->MenuIcon(), route->MenuTitle(), [this, id] { entry_.router->BackTo(id); }));
    }
    if (entry_.showSettings) {
        float others = CanRefresh() ? 400 : 400 - MenuEntryHeight;  // the entries above, and the settings with two separators
        float space = Canvas::CanvasSystem::Size().Value().y - others - MenuEntryHeight * static_cast<float>(routes.Size());
        entries.push_back(New<Div>()->Height(std::max(space, 0.0f)));
        entries.push_back(makeSeparator());
        entries.push_back(makeEntry(Assets::Settings, I18n::Routes.Settings.Title,
            [this] { entry_.router->Push(GetScreens().settings); }));
    }
    return entries;
}

// ---- Scrolling ----

float Layout::GetSectionOffset(const Widget& widget) const {
    auto container = widgets_->GetObject().Place(), section = widget.GetObject().Place();
    Rect rect = section.LocalRect();
    Vector2 corner = container.toScreen.Inverse().Map(section.toScreen.Map({rect.x, rect.Max().y}));
    return container.LocalRect().Max().y - corner.y;
}

void Layout::ScrollTo(const Widget& widget) { scroll_->ScrollTo(GetSectionOffset(widget)); }

// Icons shrink if there are too many to fit above the arrow.
float Layout::GetIconScale() const {
    const Widgets& anchors = anchorWidgets_.Get();
    if (anchors.IsNull() || anchors.IsEmpty()) return 1;
    float room = Canvas::CanvasSystem::Size().Value().y - HeaderHeight - 2 * SideColumnMargin - IconHeight;
    return std::clamp(room / (IconHeight * static_cast<float>(anchors.Size())), 0.1f, 1.0f);
}

// The first section whose top has not reached the top of the view yet.
int Layout::FindNextSection() const {
    const Widgets& anchors = anchorWidgets_.Get();
    if (anchors.IsNull()) return 0;
    float reached = scroll_->View().Get().offset + 1;  // a section's offset comes from its place on the screen, and so is rounded
    auto hasPassed = [=, this](auto& anchor) { return GetSectionOffset(*anchor) <= reached; };
    return static_cast<int>(std::ranges::partition_point(anchors, hasPassed) - anchors.begin());
}
float Layout::GetHighlightedIcon() const { return static_cast<float>(std::max(FindNextSection() - 1, 0)); }

float Layout::GetQuickScrollTargetOffset() const {
    const auto& state = scroll_->View().Get();
    float end = state.contentLength - state.viewLength;
    if (state.offset > end - 60) return 0;
    const Widgets& anchors = anchorWidgets_.Get();
    int next = FindNextSection();
    return anchors.IsNull() || next == anchors.Size() ? end : GetSectionOffset(*anchors[next]);
}

void Layout::ShowPullTip(const String& key) {
    if (SettingsSystem::NeedTip(key)) pullTipKey_.Set(key);
}

// ---- The route ----

void Layout::SetHeaderTitle(const Dep<String>& title) {
    if (title.IsAbsent()) headerTitle_.Set(nullptr);
    else WatchAndTrigger(title, [cell = headerTitle_](String now) { cell.Set(std::move(now)); });
}

Task<> Layout::GoBack() {
    auto canLeave = [this] { return entry_.router->IsActive() && !entry_.router->IsInTransition(); };
    if (canLeave() && co_await entry_.route.Value()->OnBack() && canLeave()) entry_.router->Remove(entry_.id);
}

void Layout::Refresh() {
    if (!CanRefresh()) return;
    UnloadRoute();
    Spawn(LoadRoute());
}

Task<> Layout::LoadRoute() {
    CancellationSource source;
    load_ = source;
    isSetup_.Set(true);
    isLoading.Set(false);  // work that was cancelled may have left it on
    std::exception_ptr failure;
    try {
        auto route = entry_.makeRoute();
        if (!replacedRoute_) replacedRoute_ = entry_.route.Value();
        entry_.route.Set(route);
        co_await Load(route, source.Token());
    } catch (...) {
        failure = std::current_exception();
    }
    if (!failure || source.IsCancelled()) co_return;
    LogException(failure);
    entry_.router->Remove(entry_.id);
}

// Watches that are made here and in the route's Setup belong to the route's lifetime, and end when it is unloaded.
Task<> Layout::Load(Handle<Route> route, CancellationToken token) {
    route->router = entry_.router;
    route->id = entry_.id;
    route->layout = this;
    route->loading = Ref(I18n::Common.Loading.Value());
    route->token = token;
    route->BuildWithin([&] {
        WatchAndTrigger(route->loading, [cell = loading_](String now) { cell.Set(std::move(now)); });
    });
    auto setup = route->Setup();
    route->BuildWithin([&] { SetHeaderTitle(route->HeaderTitle()); });
    co_await Frame::Next(token);
    auto content = co_await setup;
    co_await Frame::Next(token);
    SetContent(content);
    isSetup_.Set(false);
    replacedRoute_ = nullptr;
    route->BuildWithin([&] {
        for (auto& change : std::exchange(pendingChanges_, {})) change();
    });
    route->DoOnMounted();
}

void Layout::UnloadRoute() {
    if (!load_) return;
    auto source = *std::exchange(load_, std::nullopt);
    pendingChanges_.clear();
    if (auto route = entry_.route.Value()) {
        route->DoOnUnmount();
        route->OwnLifetime()->End();
    }
    source.Cancel();
}

Handle<Widget> Layout::MakeAnchorButton(const RouteAnchor& anchor) {
    return New<ImgBtn>()->Icon(anchor.icon)->Type(BtnType::Transparent)->OnClick([this, widget = anchor.widget] {
        ScrollTo(*widget);
    });
}

// Restores the scroll offset after a refresh once the content is long enough, unless the user touches or scrolls first.
static Task<> RestoreOffset(float offset, Handle<UI::Common::ScrollV> scroll, CancellationToken token) {
    for (float reached = -1; reached < offset;) {
        float target = std::clamp(scroll->View().Value().maxOffset, 0.0f, offset);
        if (target != reached) scroll->SetOffset(reached = target);  // setting it in every frame would block the mouse wheel
        co_await Frame::Next(token);
        if (scroll->View().Value().offset != reached || !Input::Touches().empty()) co_return;
    }
}

void Layout::SetContent(const RouteContent& content) {
    showQuickScroll_.Set(content.showQuickScroll);
    showPullToRefresh_.Set(content.showPullToRefresh && CanRefresh());
    backgrounds_->UpdateChildren(OrEmpty(content.backgrounds));
    float oldOffset = scroll_->View().Value().offset;  // not 0 if a scrolled screen is refreshed
    scroll_->SetOffset(content.initialOffset);
    widgets_->UpdateChildren(OrEmpty(content.widgets));
    if (oldOffset > 0 && content.initialOffset == 0) Spawn(RestoreOffset(oldOffset, scroll_, load_->Token()));
    SetAnchors(content.anchors);
    overlays_->UpdateChildren(OrEmpty(content.overlays));
}

Widgets Layout::MakeAnchorButtons(const Array<RouteAnchor>& anchors) {
    return Extensions::Map(anchors, [this](const RouteAnchor& anchor) { return MakeAnchorButton(anchor); });
}

void Layout::SetAnchors(const Array<RouteAnchor>& anchors) {
    if (anchors.IsNull()) {
        icons_->UpdateChildren(OrEmpty(nullptr));
        anchorWidgets_.Set(nullptr);
        return;
    }
    icons_->UpdateChildren(MakeAnchorButtons(anchors));
    anchorWidgets_.Set(Extensions::Map(anchors, [](const RouteAnchor& anchor) { return anchor.widget; }));
}

// The new sections share a column of their own, so that they cause one layout, however many there are.
void Layout::AddSections(const std::vector<RouteSection>& sections, const CancellationToken& token) {
    if (isSetup_.Value()) return pendingChanges_.push_back([=, this] { AddSections(sections, token); });
    RouteContent content = MakeSections(sections, token);
    if (content.widgets.IsEmpty()) return;
    widgets_->AppendChild(New<Rows>()->Gap(SectionGap)->PreferredHeight()->Children(content.widgets));
    icons_->AppendChild(New<Rows>()->PreferredHeight()->Children(MakeAnchorButtons(content.anchors)));
    anchorWidgets_.Set(Extensions::Concat(OrEmpty(anchorWidgets_.Value()), content.widgets));
}

void Layout::UpdateSections(const std::vector<RouteSection>& sections, const CancellationToken& token) {
    if (isSetup_.Value()) return pendingChanges_.push_back([=, this] { UpdateSections(sections, token); });
    RouteContent content = MakeSections(sections, token);
    widgets_->UpdateChildren(content.widgets);
    SetAnchors(content.anchors);
}

// ---- Moving and ending ----

void Layout::Destroy() {
    UnloadRoute();
    if (auto route = entry_.route.Value()) route->OnClosed();
    CompositeWidget::Destroy();
    entry_.makeRoute = nullptr;  // it holds the screen that opened this one
    entry_.route.Set(nullptr);   // breaks the cycle: routes hold their layout
    replacedRoute_ = nullptr;
    kept_.clear();
}

void Layout::Deactivate() {
    isInFront.Set(false);
    if (auto route = entry_.route.Value()) route->DoOnDeactivate();
    CompositeWidget::Deactivate();
}

void Layout::Reactivate() {
    CompositeWidget::Reactivate();
    isInFront.Set(true);
    if (auto route = entry_.route.Value()) route->DoOnReactivated();
}

void Layout::Move(float headerRaised, float alpha, float x, float scale) {
    float raised = Clamp01(headerRaised);
    headerTransform_.Set({{0, raised}, {1, 1 + raised}});
    contentTransform_.Set({{x, 0}, {1 + x, 1}, {}, {}, scale});
    contentGroup_.Set({alpha, true, true});
}

Task<> Layout::AnimateOut(AnimationPosition to) {
    isMenuOpen.Set(false);
    return Tween([this, to](float t) {
        switch (to) {
            case AnimationPosition::Left: return AnimateOutLeft(t);
            case AnimationPosition::Right: return AnimateOutRight(t);
            case AnimationPosition::Center: return AnimateOutCenter(t);
        }
        throw Error("Invalid animation position: to=" + std::to_string(static_cast<int>(to)));
    }, {.ease = Animation::Easing::InCubic});
}

Task<> Layout::AnimateIn(AnimationPosition from) {
    return Tween([this, from](float t) {
        switch (from) {
            case AnimationPosition::Left: return AnimateInLeft(t);
            case AnimationPosition::Right: return AnimateInRight(t);
            case AnimationPosition::Center: return AnimateInCenter(t);
        }
        throw Error("Invalid animation position: from=" + std::to_string(static_cast<int>(from)));
    });
}

}  // namespace Vantrel::Routing
