// A screen. It says what it is called, builds its content in Setup, and is told when it is covered, shown again and closed.
//
// A route lives for one load: refreshing a screen makes a new route. Router, id, layout, loading text and token are there
// from Setup on.
#pragma once
#include "Reactivity/ReactivityUtils.h"
#include "UI/Common/PictureLoader.h"
#include "UI/Common/Sections/Section.h"
#include "base/Cancellation.h"
#include "base/Task.h"

namespace Vantrel::Routing {

class Layout;
class Router;

// Names one screen on a router's stack; never used again in a run.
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

// A part of a screen with its icon in the side column. One without a section is left out.
struct RouteSection {
    using MakeWidgets = UI::Common::Sections::Section::MakeWidgets;

    Dep<Handle<Draw::Texture>> icon;
    Handle<UI::Common::Sections::SectionBase> section;

    RouteSection() = default;
    RouteSection(Dep<Handle<Draw::Texture>> icon, Dep<String> title, UI::Widgets children);
    // The buttons stand in the row of the title.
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

// The sections fill themselves while the screen lives, whose token this is.
RouteContent MakeSections(const std::vector<RouteSection>& sections, const CancellationToken& token);

// A wide picture behind the top of a screen.
struct Banner {
    UI::Common::GetPicture getTexture;  // asked when the screen is mounted
    bool fullWidth = false;             // otherwise as wide as the picture is
    bool scrollable = false;            // moves down and fades a little while the content scrolls
    Deps deps;                          // whenever one of them changes, the picture is fetched anew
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

    virtual Handle<Draw::Texture> MenuIcon() = 0;
    virtual Dep<String> MenuTitle() { return MenuTitleRef(); }
    // An absent title shows the product's logo.
    virtual Dep<String> HeaderTitle() { return MenuTitle(); }
    virtual String DefaultMenuTitle() { return ""; }
    virtual Task<RouteContent> Setup() = 0;
    // False keeps the screen when the header's back button is pressed.
    virtual Task<bool> OnBack();

    // False keeps what the screen holds: it is not loaded anew when it is pulled, nor from the menu.
    virtual bool CanRefresh() const { return true; }

    // When the screen has gone from its router for good, not for a refresh.
    virtual void OnClosed() {}

    const Ref<String>& MenuTitleRef();
    // Follows the value from now on.
    void SetMenuTitle(const Dep<String>& title);

    void OnMounted(Action effect) { onMounted_.push_back(std::move(effect)); }
    void OnUnmount(Action effect) { onUnmount_.push_back(std::move(effect)); }
    // The same, also when the program ends while the screen is open: for what the user keeps by leaving it.
    void OnLeft(const Action& effect) {
        int entry = Lifetime::App().Enter(effect);
        OnUnmount([entry] { Lifetime::App().EndEntry(entry); });
    }
    void OnDeactivate(Action effect) { onDeactivate_.push_back(std::move(effect)); }    // when another covers it
    void OnReactivated(Action effect) { onReactivated_.push_back(std::move(effect)); }  // when it is shown again
    // Its failure is the load's; that of any other hook is logged, and the screen goes its way.
    void DoOnMounted() {
        for (auto& effect : std::vector(onMounted_)) effect();
    }
    void DoOnUnmount() { Run(onUnmount_); }
    void DoOnDeactivate() { Run(onDeactivate_); }
    void DoOnReactivated() { Run(onReactivated_); }

    // Runs the work under the loading overlay, which blocks the body, and gives its result.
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
            throw;  // the overlay stays: the screen is going, or loads anew
        } catch (...) {
            failure = std::current_exception();
        }
        SetLoading(false);
        std::rethrow_exception(failure);
    }

    // For the content's backgrounds.
    UI::Widgets CreateBanner(const Banner& banner);

    static RouteContent Widgets(UI::Widgets widgets) { return {.widgets = std::move(widgets)}; }

    RouteContent Sections(const std::vector<RouteSection>& sections) const;

private:
    void SetLoading(bool isLoading);
    static void Run(const std::vector<Action>& effects);
    Ref<String> menuTitle_;
    std::vector<Action> onMounted_, onUnmount_, onDeactivate_, onReactivated_;
};

// A kind of screen that the user fills in, or that does something: loaded anew, it would be empty again, or begin a second time.
template <class Kind> class Form : public Kind {
public:
    using Kind::Kind;
    bool CanRefresh() const final { return false; }
};

using MakeRoute = std::function<Handle<Route>()>;

}  // namespace Vantrel::Routing
