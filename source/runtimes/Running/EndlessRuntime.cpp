#include "Running/EndlessRuntime.h"

#include "Lifecycle/LifecycleSystem.h"
#include "Reactivity/ReactivityUtils.h"
#include "Running/RuntimeUtils.h"
#include "base/Frame.h"

namespace Vantrel::Runtimes {

EndlessRuntime::EndlessRuntime(String name) : playArea_(RuntimeUtils::GetPlayArea()) {
    BuildWithin([this] {
        Watch(Lifecycle::LifecycleSystem::HasFocus(), [this](bool hasFocus) {
            hasLostFocus_ = !hasFocus;
            if (hasLostFocus_) Pause();
        });
    });
    session_.emplace(std::move(name), playArea_);
}

void EndlessRuntime::Start(Action onExit) {
    onExit_ = std::move(onExit);
    hasLostFocus_ = false;  // a run may start in a window without focus
    Start(Frame::RealTime());
}

bool EndlessRuntime::Pause() {
    if (Runtime::Pause()) return true;
    if (screens) screens->ShowPause();
    return false;
}

void EndlessRuntime::Update() {
    if (hasLostFocus_) Pause();  // the focus was lost while the run was waiting to resume
    Runtime::Update();
}

void EndlessRuntime::Stop() {
    Runtime::Stop();
    std::exchange(onExit_, nullptr)();
}

void EndlessRuntime::OnOveruse() {
    Runtime::Stop();
    if (screens) screens->ShowFailure();
}

void EndlessRuntime::Dispose() {
    Runtime::Stop();
    Runtime::Dispose();
    session_.reset();
    screens = nullptr;
    onExit_ = nullptr;
}

}  // namespace Vantrel::Runtimes
