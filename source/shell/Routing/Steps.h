// Flows of several screens: each is pushed when the one before reports that it is done, and an action ends the flow.
//
//     StepResult<String> name;
//     StepChain(router)
//         .Step([] { return New<NameRoute>(); }, name)
//         .Step([=] { return New<UploadRoute>(name.Value()); })
//         .CompleteAndBackTo(id);
//
// A later screen is made only when its predecessor is done, so it can read the earlier results. If the user goes back and
// completes a screen again, a fresh next screen opens. If a screen is done while another one covers it, such as the
// settings, the flow continues when the user has returned.
#pragma once
#include "Routing/Router.h"

namespace Vantrel::Routing {

// A screen that can be part of a flow also derives from this. When it is done, it calls onNext with its result.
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

// The return type of functions that make such a screen.
template <class T = void> class StepRoute : public Route, public IStep<T> {};

// The latest report of a screen in a flow: the screen's id and its result. Copies share the report.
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

    // Pushes the first screen. The action runs whenever the last screen reports.
    void Complete(Action onComplete) const;
    // Like Complete, but afterwards they close all screens above the given one, or all screens, which ends the router.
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
