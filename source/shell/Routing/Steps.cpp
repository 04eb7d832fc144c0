#include "Routing/Steps.h"

namespace Vantrel::Routing {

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
