// A stack of screens. Navigation only puts tasks into a queue. One transition at a time moves the old screen out, executes
// all tasks in the queue, and moves the new screen in. A router ends when its stack becomes empty.
//
//     New<MainRouter>()->OnExit([] { StartTitle(); })->Activate()->Push([] { return Home(); });
//
// Callers need not hold a handle on a router: its screens do.
#pragma once
#include <deque>

#include "Routing/Route.h"
#include "Web/PopupHost.h"

namespace Vantrel::Routing {

enum class AnimationPosition { Left, Right, Center };  // where a layout goes to, or comes from

class Router : public Web::PopupHost {
public:
    Router();
    ~Router() override;

    // Whatever opens a screen stays alive as long as that screen, which may call back and runs `get` again at each refresh.
    auto Push(this auto& self, MakeRoute get) {
        self.Enqueue({.kind = NavigationTask::Push, .get = self.HoldOpeners(std::move(get))});
        return Handle(&self);
    }
    auto Activate(this auto& self) {
        self.Enqueue({.kind = NavigationTask::Activate});
        return Handle(&self);
    }
    auto Deactivate(this auto& self) {
        self.Enqueue({.kind = NavigationTask::Deactivate});
        return Handle(&self);
    }
    auto Remove(this auto& self, RouteId id) {
        self.RemoveEach([id](RouteId other) { return other == id; });
        return Handle(&self);
    }
    auto RemoveAll(this auto& self) {
        self.RemoveEach([](RouteId) { return true; });
        return Handle(&self);
    }
    // Removes all screens above this one. Does nothing if this one has already been removed.
    auto BackTo(this auto& self, RouteId id) {
        if (std::ranges::find(self.histories_, id, &History::id) == self.histories_.end()) return Handle(&self);
        self.RemoveEach([id, found = false](RouteId other) mutable { return !(found = found || other == id); });
        return Handle(&self);
    }
    // Removes all screens above the first.
    auto BackToHome(this auto& self) {
        if (!self.histories_.empty()) self.BackTo(self.histories_.front().id);
        return Handle(&self);
    }
    // The effect runs once, when the last screen has been removed.
    auto OnExit(this auto& self, Action effect) {
        self.onExit_ = std::move(effect);
        return Handle(&self);
    }

    bool IsActive() const override { return isActive_; }
    // False while a run or the title has the screen.
    static bool IsAnyActive() { return activeCount_ > 0; }
    bool IsInTransition() const { return isInTransition_; }
    // Whether the screen's removal is in the queue.
    bool IsRemoving(RouteId id) const {
        auto removes = [id](const NavigationTask& task) { return task.kind == NavigationTask::Remove && task.id == id; };
        return std::ranges::any_of(tasks_, removes);
    }
    // Whether another screen of this router covers it, or is about to. Screens whose removal is in the queue do not count.
    bool IsCovered(RouteId id) const;
    // Whether the router is active and will stay so. While it hands over to another router or a run, a popup that opened
    // here would cover that one.
    bool HasScreen() const override {
        return isActive_ && std::ranges::find(tasks_, NavigationTask::Deactivate, &NavigationTask::kind) == tasks_.end();
    }
    // The task is already done if no transition is running.
    Task<> CurrentTransition() const { return transition_.GetTask(); }

    struct Entry {
        RouteId id;
        Dep<Handle<Route>> route;  // changes with each refresh
    };
    // The stack as of the end of the last transition, the first screen first.
    Dep<Array<Entry>> Routes() const { return routes_; }

    // These call the functions of UI/Popup/PopupExtensions.h with this router.
    Task<bool> ShowErrorRetry(MakeText message, CancellationToken token = {}) override;
    Task<> ShowErrorCancel(MakeText message, CancellationToken token = {}) override;
    void ShowSuccess(MakeText title) override;
    Task<> ShowAccountError(MakeText message, CancellationToken token = {}) override;
    Task<bool> ShowConfirmation(MakeText message, CancellationToken token = {}) override;

protected:
    virtual void OnUpdate() {}  // at the end of every transition
    // Returns a layout that is configured and rendered. Rendering makes it load its screen.
    virtual Handle<Layout> CreateLayout(RouteId id, const Ref<Handle<Route>>& route, const MakeRoute& get) = 0;

private:
    struct History {
        RouteId id;
        Ref<Handle<Route>> route;
        MakeRoute get;
        Handle<Layout> layout;  // null until the screen is first shown
    };
    struct NavigationTask {
        enum Kind { Push, Remove, Activate, Deactivate } kind;
        MakeRoute get;
        RouteId id;
    };

    MakeRoute HoldOpeners(MakeRoute get) const;
    void SetActive(bool isActive) { activeCount_ += isActive - std::exchange(isActive_, isActive); }
    void GoBack(const History& top);
    void Enqueue(NavigationTask task);
    // Queues the removals from the top of the stack down.
    template <class Which> void RemoveEach(Which which) {
        std::vector<RouteId> ids;
        for (auto& history : histories_ | std::views::reverse) {
            if (which(history.id)) ids.push_back(history.id);
        }
        for (RouteId id : ids) Enqueue({.kind = NavigationTask::Remove, .id = id});
    }

    Task<> RunTransition();
    Task<> RunPass();
    Task<> AnimateOut(NavigationTask::Kind kind, RouteId id);
    Task<> AnimateIn(NavigationTask::Kind kind);
    void Execute(const NavigationTask& task);
    void Publish();

    static inline int activeCount_ = 0;
    Action onExit_;
    bool isActive_ = false, isInTransition_ = false;
    std::vector<History> histories_;  // the top last
    Ref<Array<Entry>> routes_{Array<Entry>(std::vector<Entry>())};
    std::deque<NavigationTask> tasks_;
    Completion<> transition_;
};

}  // namespace Vantrel::Routing
