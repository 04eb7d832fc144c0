// What surrounds a screen: the header with its title, the scrolling body that is pulled to refresh, the column of icons
// that leads to its sections, the loading overlay and the side menu. A layout loads its route when it is mounted and again
// at each refresh, and plays the router's transitions.
#pragma once
#include <any>
#include <map>

#include "Routing/Router.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Scroll.h"
#include "UI/Common/Stacks.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Routing {

// What a router passes to the layout of one entry of its stack.
struct LayoutEntry {
    Handle<Routing::Router> router;
    RouteId id;
    Ref<Handle<Route>> route;  // the layout stores the route that it shows here
    MakeRoute makeRoute;
    bool showSettings = false;  // whether the side menu leads to the settings
};

class Layout : public UI::CompositeWidget {
public:
    explicit Layout(LayoutEntry entry) : entry_(std::move(entry)) {}

    Ref<bool> isLoading{false};  // shows the overlay, which blocks the body
    Ref<bool> isMenuOpen{false};
    Ref<bool> isInFront{true};  // false while another screen or a run covers this one; screens with sound follow it

    // Keeps what the user has chosen on a screen, such as the page of a list, when the screen is refreshed: the first load
    // stores its value (normally a Ref) under the name, and later loads get that one. Call it at the beginning of Setup.
    template <class T> void Keep(const char* name, T& value) {
        auto [entry, isFirst] = kept_.try_emplace(name, value);
        if (!isFirst) value = std::any_cast<const T&>(entry->second);
    }

    const Handle<UI::Common::ScrollV>& ScrollV() const { return scroll_; }
    void Refresh();  // does nothing if the route cannot be refreshed
    // Closes the screen, unless its OnBack refuses.
    Task<> GoBack();
    // Cancels the route's token: an answer that comes while the screen slides out is no longer wanted.
    void StopWaiting() const {
        if (load_) load_->Cancel();
    }
    void ScrollTo(const UI::Widget& widget);
    // The distance from the top of the body's content to the top of a widget in it.
    float GetSectionOffset(const UI::Widget& widget) const;
    // Dims the screen and asks the user to scroll, until they do. Nothing is shown for a key after that.
    void ShowPullTip(const String& key);
    void SetHeaderTitle(const Dep<String>& title);
    void SetContent(const RouteContent& content);
    // For screens that get their sections, or more of them, while they are open. Calls that come before the screen's own
    // content is shown take effect right after it. The token is the route's.
    void AddSections(const std::vector<RouteSection>& sections, const CancellationToken& token);
    void UpdateSections(const std::vector<RouteSection>& sections, const CancellationToken& token);

    Task<> AnimateOut(AnimationPosition to);
    Task<> AnimateIn(AnimationPosition from);

    void Destroy() override;
    void Deactivate() override;
    void Reactivate() override;

    // How far the content's centre lies to the right of the canvas's centre.
    virtual float CenterOffset() const = 0;

protected:
    Handle<UI::Widget> Setup() override;
    // The body's children, in the order of drawing.
    virtual UI::Widgets Arrange(Handle<UI::Widget> content, Handle<UI::Widget> menu) = 0;

    // Each shows the layout at one moment of a transition, whose progress goes from 0 to 1.
    virtual void AnimateOutLeft(float t) { Move(t, 1 - t, -0.2f * Clamp01(t), 1); }
    virtual void AnimateOutRight(float t) { Move(t, 1 - t, 0.2f * Clamp01(t), 1); }
    virtual void AnimateOutCenter(float t) { Move(t, 1 - t, 0, 1 - 0.2f * Clamp01(t)); }
    virtual void AnimateInLeft(float t) { Move(1 - t, t, 0.2f * Clamp01(t) - 0.2f, 1); }
    virtual void AnimateInRight(float t) { Move(1 - t, t, 0.2f - 0.2f * Clamp01(t), 1); }
    virtual void AnimateInCenter(float t) { Move(1 - t, t, 0, 0.8f + 0.2f * Clamp01(t)); }

private:
    static float Clamp01(float t) { return std::clamp(t, 0.0f, 1.0f); }
    void Move(float headerRaised, float alpha, float x, float scale);

    Handle<UI::Widget> MakeHeader();
    Handle<UI::Widget> MakeContent();
    Handle<UI::Widget> MakePullRow();
    Handle<UI::Widget> MakeSideColumn();
    Handle<UI::Widget> MakePullTip();
    Handle<UI::Widget> MakeLoadingOverlay();
    Handle<UI::Widget> MakeMenu();
    UI::Widgets MakeMenuEntries();
    Handle<UI::Widget> MakeAnchorButton(const RouteAnchor& anchor);
    UI::Widgets MakeAnchorButtons(const Array<RouteAnchor>& anchors);
    void SetAnchors(const Array<RouteAnchor>& anchors);

    float GetQuickScrollTargetOffset() const;
    float GetIconScale() const;
    int FindNextSection() const;
    float GetHighlightedIcon() const;
    Task<> LoadRoute();
    Task<> Load(Handle<Route> route, CancellationToken token);
    void UnloadRoute();
    bool CanRefresh() const { return load_ && entry_.route.Value()->CanRefresh(); }

    LayoutEntry entry_;
    std::optional<CancellationSource> load_;  // cancelled when the route is unloaded
    Handle<Route> replacedRoute_;             // the route before a refresh: its widgets are shown until the new ones exist
    std::vector<Action> pendingChanges_;      // changes of sections that wait for the content
    std::map<std::string, std::any> kept_;    // see Keep

    Ref<String> headerTitle_{String()};
    Ref<bool> isSetup_{true};
    Ref<String> loading_{String("")};
    Ref<String> pullTipKey_{String()};
    Ref<bool> showQuickScroll_{true}, showPullToRefresh_{true};
    Ref<UI::Widgets> anchorWidgets_{UI::Widgets()};  // in the order of the icons
    Ref<UI::WidgetTransform> headerTransform_{UI::WidgetTransform{{0, 1}, {1, 2}}};  // above its place, out of sight
    Ref<UI::WidgetGroup> contentGroup_{UI::WidgetGroup{0, false, false}};
    Ref<UI::WidgetTransform> contentTransform_{UI::WidgetTransform()};

    Handle<UI::Common::Div> backgrounds_, headerCover_, sideColumn_, overlays_;
    Handle<UI::Common::ScrollV> scroll_;
    Handle<UI::Common::Rows> widgets_, icons_;
};

// The plain layout: the menu lies over the content.
class MainLayout : public Layout {
public:
    using Layout::Layout;
    float CenterOffset() const override { return 0; }

protected:
    UI::Widgets Arrange(Handle<UI::Widget> content, Handle<UI::Widget> menu) override { return {content, menu}; }
};

}  // namespace Vantrel::Routing
