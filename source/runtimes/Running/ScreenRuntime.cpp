#include "Running/ScreenRuntime.h"

#include "Logging/AnalyticsSystem.h"
#include "Routing/MainRouter.h"

namespace Vantrel::Runtimes {

ScreenRuntime::ScreenRuntime(String name, Routing::MakeRoute makeScreen)
    : name_(std::move(name)), makeScreen_(std::move(makeScreen)) {
    Analytics::AnalyticsSystem::LogLevelStartEvent(name_);
}

ScreenRuntime::~ScreenRuntime() { Dispose(); }

void ScreenRuntime::Start(Action onExit) {
    New<Routing::MainRouter>()->OnExit(std::move(onExit))->Activate()->Push(makeScreen_);
}

void ScreenRuntime::Dispose() {
    if (!std::exchange(makeScreen_, nullptr)) return;
    Runtime::Dispose();
    Analytics::AnalyticsSystem::LogLevelEndEvent(name_);
}

}  // namespace Vantrel::Runtimes
