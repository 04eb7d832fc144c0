// The UI over a paused or ended run: a screen that ends with a signal, and the dimmed level behind it. The screen has a
// router of its own, since the app's router is inactive during a run.
//
//     backdrop = New<Backdrop>();
//     Spawn(backdrop->Come());
//     ShowOverlay([=] { return New<PauseRoute>(...); }, Signal::Resume, [=](Signal signal) { ... });
#pragma once
#include "Routing/MainRouter.h"
#include "Routing/Steps.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

// If the user leaves the screen without a choice, `onEnd` gets `defaultSignal`. Returns the router, for callers that have to
// close the screen themselves.
template <class Signal, std::invocable MakeScreen>
Handle<Routing::MainRouter> ShowOverlay(
    MakeScreen makeScreen, Signal defaultSignal, Handler<std::type_identity_t<Signal>> onEnd) {
    Ref<Signal> signal{defaultSignal};
    auto router = New<Routing::MainRouter>()->Activate();
    router->OnExit([signal, onEnd] { onEnd(signal.Value()); });
    return router->Push([makeScreen, router, signal] {
        return makeScreen()->OnNext([router, signal](Signal chosen) {
            signal.Set(chosen);
            router->RemoveAll();
        });
    });
}

// Tells the user that the engine was stopped because its scripts took too much time or memory.
Task<> ExplainFailure(String engineTitle);

class Backdrop : public UI::CompositeWidget {
public:
    // The level shines through while `showsLevel` is true.
    explicit Backdrop(Ref<bool> showsLevel = Ref(false)) : showsLevel_(std::move(showsLevel)) {}

    Task<> Come();
    Task<> Go();
    Task<> Close(float duration);  // as a band that narrows towards the middle

protected:
    Handle<UI::Widget> Setup() override;

private:
    Ref<bool> showsLevel_;
    Ref<float> opacity_{0.0f};
    Ref<UI::WidgetTransform> transform_;
};

}  // namespace Vantrel::Runtimes
