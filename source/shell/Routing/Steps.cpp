#include "Routing/Steps.h"

namespace Vantrel::Routing {

// Continues the flow after a screen's report, but waits while another screen covers that one.
void StepChain::GoOn(Route& step, const Action& next) {
    static bool isGoingOn = false;  // a flow that continues may complete an outer one, whose screen it covers
    if (!isGoingOn && step.router->IsCovered(step.id)) {
        return step.BuildWithin([&] {
            Watch(step.router->Routes(), [&step, next = next]() mutable {
                if (!step.router->IsCovered(step.id)) GoOn(step, std::exchange(next, nullptr));
            });
        });
    }
    struct Flag {
        bool wasGoingOn = std::exchange(isGoingOn, true);
        ~Flag() { isGoingOn = wasGoingOn; }
    } flag;
    next();
}

void StepChain::Complete(Action onComplete) const {
    Action next = std::move(onComplete);
    for (auto& step : steps_ | std::views::reverse) {
        next = [router = router_, step, next] { router->Push([step, next] { return step(next); }); };
    }
    next();
}

void StepChain::CompleteAndBackTo(RouteId id, Action onComplete) const {
    Complete([router = router_, id, onComplete] {
        onComplete();
        router->BackTo(id);
    });
}

void StepChain::CompleteAndRemoveAll(Action onComplete) const {
    Complete([router = router_, onComplete] {
        onComplete();
        router->RemoveAll();
    });
}

}  // namespace Vantrel::Routing
