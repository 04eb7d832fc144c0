// A run that is no more than a screen, and lasts until that is left.
#pragma once
#include "Routing/Route.h"
#include "Running/Runtime.h"

namespace Vantrel::Runtimes {

class ScreenRuntime : public Runtime {
public:
    // As statistics know it. What the screen needs lives as long as the run.
    ScreenRuntime(String name, Routing::MakeRoute makeScreen);
    ~ScreenRuntime() override;

    using Runtime::Start;
    void Start(Action onExit);  // on a router of its own
    void Dispose() override;

    Handle<Routing::Route> MakeScreen() const { return makeScreen_(); }

private:
    String name_;
    Routing::MakeRoute makeScreen_;
};

}  // namespace Vantrel::Runtimes
