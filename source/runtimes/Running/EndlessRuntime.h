// A run without a result, such as a preview or a tutorial. It goes on until the user leaves it, and pauses when the window
// loses focus.
#pragma once
#include "Machine/Context.h"
#include "Running/RunScreens.h"
#include "Running/RunSession.h"

namespace Vantrel::Runtimes {

class DebugSystem;

class EndlessRuntime : public Runtime {
public:
    using Runtime::Start;
    void Start(Action onExit);  // `onExit` is called once, when the run is left
    bool Pause() override;
    void Stop() override;  // leaves the run and calls `onExit`
    void Dispose() override;

    const Rect& PlayArea() const { return playArea_; }  // in pixels
    virtual Script::State& Script() = 0;
    virtual const DebugSystem& Debug() const = 0;

    Handle<RunScreens> screens;

protected:
    explicit EndlessRuntime(String name);  // the name in analytics events

private:
    void Update() override;
    void OnOveruse() override;

    Rect playArea_;
    Action onExit_;
    bool hasLostFocus_ = false;
    std::optional<RunSession> session_;
};

}  // namespace Vantrel::Runtimes
