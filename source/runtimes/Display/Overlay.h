// What lies over a paused or ended run: a screen that ends with a signal, on a router of its own since the program's one waits,
// and the dimmed level behind it.
//
//     backdrop = New<Backdrop>();
//     Spawn(backdrop->Come());
//     ShowOverlay([=] { return New<PauseRoute>(...); }, Signal::Resume, [=](Signal signal) { ... });
#pragma once
#include "Routing/MainRouter.h"
#include "Routing/Steps.h"
#include "UI/CompositeWidget.h"

namespace Vantrel::Runtimes {

// Who leaves the screen without a choice gives `whenLeft`. The router is given back for those who have to end it themselves.
template <class Signal, std::invocable Get>
Handle<Routing::MainRouter> ShowOverlay(Get get, Signal whenLeft, Handler<std::type_identity_t<Signal>> onEnd) {
    Ref<Signal> signal{whenLeft};
    auto router = New<Routing::MainRouter>()->Activate();
    router->OnExit([signal, onEnd] { onEnd(signal.Value()); });
    return router->Push([get, router, signal] {
        return get()->OnNext([router, signal](Signal chosen) {
            signal.Set(chosen);
            router->RemoveAll();
        });
    });
}

// Tells that an engine was stopped because its scripts took too much.
Task<> ExplainFailure(String engineTitle);

class Backdrop : public UI::CompositeWidget {
public:
    // The level is seen through it for as long as the flag is set.
    explicit Backdrop(Ref<bool> showsLevel = Ref(false)) : showsLevel_(std::move(showsLevel)) {}

    Task<> Come();
    Task<> Go();
    Task<> Close(float duration);  // as a band that narrows towards the middle

protected:
    Handle<UI::Widget> Setup() override;

private:
    Ref<bool> showsLevel_;
    Ref<float> opacity_{0.0f};
    Ref<UI::WidgetTransform> place_;
};

}  // namespace Vantrel::Runtimes
