// Flows of several screens: each is pushed when the one before reports that it is done, and an action ends the flow.
//
//     StepResult<String> name;
//     StepChain(router)
//         .Step([] { return New<NameRoute>(); }, name)
//         .Step([=] { return New<UploadRoute>(name.Value()); })
//         .CompleteAndBackTo(id);
//
// A later screen is made only when its predecessor is done, so it can read what came before. Whoever goes back and completes
// a screen again gets a fresh one behind it. A screen may be done while another covers it, such as the settings: the flow goes
// on when the user is back.
#pragma once
#include "Routing/Router.h"

namespace Vantrel::Routing {

// A screen that can stand in a flow derives from this too: it calls onNext when the user is done, with what came of it.
template <class T = void> struct IStep {
    using Next = Handler<T>;
    Next onNext;
    auto OnNext(this auto& self, Next value) {
        self.onNext = std::move(value);
        return Handle(&self);
    }
};
template <> struct IStep<void> {
    using Next = Action;
    Next onNext;
    auto OnNext(this auto& self, Next value) {
        self.onNext = std::move(value);
        return Handle(&self);
    }
};

// What functions give that make such a screen.
template <class T = void> class StepRoute : public Route, public IStep<T> {};

// What a screen of a flow has reported last: its id, and its value. Copies share it.
template <class T = void> class StepResult {
public:
    RouteId Id() const { return report_->first; }
    const T& Value() const { return report_->second; }
    void Set(RouteId id, T value) const { *report_ = {id, std::move(value)}; }

private:
    std::shared_ptr<std::pair<RouteId, T>> report_ = std::make_shared<std::pair<RouteId, T>>();
};
template <> class StepResult<void> {
public:
    RouteId Id() const { return *id_; }
    void Set(RouteId id) const { *id_ = id; }

private:
    std::shared_ptr<RouteId> id_ = std::make_shared<RouteId>();
};

class StepChain {
public:
    explicit StepChain(Handle<Router> router) : router_(std::move(router)) {}

    template <std::invocable Get> StepChain Step(Get get) const {
        return Append([get](const Action& next) {
            auto step = get();
            step->OnNext([next, route = step.Get()](auto...) { GoOn(*route, next); });
            return Handle<Route>(step);
        });
    }
    template <std::invocable Get, class T> StepChain Step(Get get, StepResult<T> result) const {
        return Append([get, result](const Action& next) {
            auto step = get();
            step->OnNext([next, result, route = step.Get()](auto... value) {
                result.Set(route->id, std::move(value)...);
                GoOn(*route, next);
            });
            return Handle<Route>(step);
        });
    }

    // Pushes the first screen. The action runs whenever the last one reports.
    void Complete(Action onComplete) const;
    // The same, and then closes all above the screen; or all screens, which ends the router.
    void CompleteAndBackTo(RouteId id, Action onComplete = {}) const;
    void CompleteAndRemoveAll(Action onComplete = {}) const;

private:
    using MakeStep = std::function<Handle<Route>(const Action& next)>;
    static void GoOn(Route& step, const Action& next);
    StepChain Append(MakeStep step) const {
        StepChain longer = *this;
        longer.steps_.push_back(std::move(step));
        return longer;
    }

    Handle<Router> router_;
    std::vector<MakeStep> steps_;
};

}  // namespace Vantrel::Routing
