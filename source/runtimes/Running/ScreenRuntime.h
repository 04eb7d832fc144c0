// A run that consists of a single screen and lasts until the user leaves it.
#pragma once
#include "Routing/Route.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

class ScreenRuntime : public Runtime {
public:
    // `name` is the name in analytics events. Whatever `makeScreen` captures lives as long as the run.
    ScreenRuntime(String name, Routing::MakeRoute makeScreen);
    ~ScreenRuntime() override;

    using Runtime::Start;
    void Start(Action onExit);  // shows the screen on a router of its own
    void Dispose() override;

    Handle<Routing::Route> MakeScreen() const { return makeScreen_(); }

private:
    String name_;
    Routing::MakeRoute makeScreen_;
};

}  // namespace Vantrel::Runtimes
