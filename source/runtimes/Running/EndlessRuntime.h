// A run that is neither won nor lost: a preview, a tutorial. It has no end of its own but goes on until it is left, and it pauses
// when its viewer looks away.
#pragma once
#include "Machine/Context.h"
#include "Running/RunScreens.h"
#include "Running/RunSession.h"

namespace Vantrel::Runtimes {

class DebugSystem;

class EndlessRuntime : public Runtime {
public:
    using Runtime::Start;
    void Start(Action onExit);  // called once, when it is left
    bool Pause() override;
    void Stop() override;  // leaves it
    void Dispose() override;

    const Rect& PlayArea() const { return playArea_; }  // in pixels
    virtual Script::State& Script() = 0;
    virtual const DebugSystem& Debug() const = 0;

    Handle<RunScreens> screens;

protected:
    explicit EndlessRuntime(String name);  // as statistics know it

private:
    void Update() override;
    void OnOveruse() override;

    Rect playArea_;
    Action onExit_;
    bool hasLeft_ = false;
    std::optional<RunSession> session_;
};

}  // namespace Vantrel::Runtimes
