// A screen. It says what it is called, builds its content in Setup, and is told when it is covered, shown again and closed.
//
// A route lives for one load: refreshing a screen makes a new route. Router, id, layout, loading text and token are there
// from Setup on.
#pragma once
#include "Reactivity/ReactivityUtils.h"
#include "UI/Common/PictureLoader.h"
#include "UI/Common/Sections/Section.h"
#include "Web/PopupHost.h"
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Routing {

class Layout;
class Router;

// Identifies one screen on a router's stack. Ids are never reused.
class RouteId {
public:
    static RouteId Create() {
        static int counter = 0;
        RouteId id;
        id.id_ = ++counter;
        return id;
    }
    bool operator==(const RouteId&) const = default;

private:
    int id_ = 0;
};

// An icon in the side column, and the widget that it scrolls to.
struct RouteAnchor {
    Dep<Handle<Draw::Texture>> icon;
    Handle<UI::Widget> widget;
};

// A part of a screen with its icon in the side column. If the section is null, the part is left out.
struct RouteSection {
    using MakeWidgets = UI::Common::Sections::Section::MakeWidgets;

    Dep<Handle<Draw::Texture>> icon;
    Handle<UI::Common::Sections::SectionBase> section;

    RouteSection() = default;
    RouteSection(Dep<Handle<Draw::Texture>> icon, Dep<String> title, UI::Widgets children);
    // The buttons are in the same row as the title.
    RouteSection(Dep<Handle<Draw::Texture>> icon, Dep<String> title, MakeWidgets buttons, UI::Widgets children);
    RouteSection(Dep<Handle<Draw::Texture>> icon, Handle<UI::Widget> content);

};

struct RouteContent {
    Array<RouteAnchor> anchors;
    UI::Widgets widgets;      // the scrolling body
    UI::Widgets overlays;     // over the body, not scrolled
    UI::Widgets backgrounds;  // behind it, not scrolled
    float initialOffset = 0;
    bool showQuickScroll = true, showPullToRefresh = true;

    RouteContent WithOverlays(UI::Widgets value) const;
    RouteContent WithBackgrounds(UI::Widgets value) const;
};

// The sections are filled step by step, until the token is cancelled (normally the route's). With an empty token, they are
// complete at once.
RouteContent MakeSections(const std::vector<RouteSection>& sections, const CancellationToken& token);

// A wide picture behind the top of a screen.
struct Banner {
    UI::Common::GetPicture getTexture;  // called when the screen is mounted
    bool fullWidth = false;             // as wide as the screen, cropped above and below; otherwise the whole picture
    bool scrollable = false;            // moves up and fades a little while the content scrolls
    Deps deps;                          // the picture is fetched again whenever one of them changes
};

class Route : public Owner {
public:
    Route();
    ~Route() override;

    Handle<Router> router;
    RouteId id;
    Handle<Layout> layout;
    Ref<String> loading;       // shown while the screen loads or works
    CancellationToken token;   // cancelled when the screen is unloaded

    // What this screen passes to the calls of a client.
    virtual Web::RequestConfig MakeConfig() const;

    virtual Handle<Draw::Texture> MenuIcon() = 0;
    virtual Dep<String> MenuTitle() { return MenuTitleRef(); }
    // An absent title shows the product's logo.
    virtual Dep<String> HeaderTitle() { return MenuTitle(); }
    virtual String DefaultMenuTitle() { return ""; }
    virtual Task<RouteContent> Setup() = 0;
    // Called when the user goes back. Returning false keeps the screen open. While a form is being sent, this only stops that,
    // and the form keeps what the user has filled in.
    virtual Task<bool> OnBack();

    // If false, the screen cannot be refreshed, neither by pulling nor from the menu, and so keeps what it holds.
    virtual bool CanRefresh() const { return true; }

    // Called when the screen is removed from its router, not at a refresh.
    virtual void OnClosed() {}

    const Ref<String>& MenuTitleRef();
    // Follows the value from now on.
    void SetMenuTitle(const Dep<String>& title);

    void OnMounted(Action effect) { onMounted_.push_back(std::move(effect)); }
    void OnUnmount(Action effect) { onUnmount_.push_back(std::move(effect)); }
    // Like OnUnmount, but also runs if the program ends while the screen is open: for input that is saved on leaving.
    void OnLeft(const Action& effect) {
        int entry = Lifetime::App().Enter(effect);
        OnUnmount([entry] { Lifetime::App().EndEntry(entry); });
    }
    void OnDeactivate(Action effect) { onDeactivate_.push_back(std::move(effect)); }    // when another screen covers it
    void OnReactivated(Action effect) { onReactivated_.push_back(std::move(effect)); }  // when it is shown again
    // An exception here makes the load of the screen fail. Exceptions in the other hooks are only logged.
    void DoOnMounted() {
        for (auto& effect : std::vector(onMounted_)) effect();
    }
    void DoOnUnmount() { Run(onUnmount_); }
    void DoOnDeactivate() { Run(onDeactivate_); }
    void DoOnReactivated() { Run(onReactivated_); }

    // Runs the work under the loading overlay, which blocks the body, and returns its result.
    template <class Work> auto Load(Work work) -> std::invoke_result_t<Work&> {
        SetLoading(true);
        std::exception_ptr failure;
        try {
            if constexpr (std::is_void_v<decltype(work().Result())>) {
                co_await work();
                SetLoading(false);
                co_return;
            } else {
                auto result = co_await work();
                SetLoading(false);
                co_return result;
            }
        } catch (const Cancelled&) {
            throw;  // the overlay stays while the screen closes or reloads; OnBack has hidden it otherwise
        } catch (...) {
            failure = std::current_exception();
        }
        SetLoading(false);
        std::rethrow_exception(failure);
    }

    // Returns widgets for RouteContent::backgrounds.
    UI::Widgets CreateBanner(const Banner& banner);

    static RouteContent Widgets(UI::Widgets widgets) { return {.widgets = std::move(widgets)}; }

    RouteContent Sections(const std::vector<RouteSection>& sections) const;

private:
    void SetLoading(bool isLoading);
    static void Run(const std::vector<Action>& effects);
    CancellationSource sending_;  // cancelled when the user stops the sending of a form
    Ref<String> menuTitle_;
    std::vector<Action> onMounted_, onUnmount_, onDeactivate_, onReactivated_;
};

// A screen that the user fills in, or that does some work. It cannot be refreshed: that would clear the input, or start the
// work a second time.
template <class Kind> class Form : public Kind {
public:
    using Kind::Kind;
    bool CanRefresh() const final { return false; }
};

using MakeRoute = std::function<Handle<Route>()>;

}  // namespace Vantrel::Routing
