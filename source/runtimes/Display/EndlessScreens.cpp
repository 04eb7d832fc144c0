#include "Display/EndlessScreens.h"

#include "Display/MenuButton.h"
#include "Display/Overlay.h"
#include "Display/PauseScreen.h"
#include "base/Frame.h"

namespace Vantrel::Runtimes {

using namespace UI::Common;

// ---- The display ----

namespace {

class Menu : public MenuButton {
public:
    explicit Menu(EndlessRuntime& run) : MenuButton(run), run_(run) {}

protected:
    Dep<Handle<Draw::Texture>> MakeIcon() override { return run_.Script().isDebug ? Assets::Menu.Get() : Assets::XMark.Get(); }
    void Press() override { run_.Script().isDebug ? void(run_.Pause()) : run_.Stop(); }

private:
    EndlessRuntime& run_;
};

}  // namespace

RunElement EndlessScreens::MakeMenu() const { return {0, 60, 60, New<Menu>(run_)}; }

void EndlessScreens::ShowDisplay() {
    display_ = New<RunLayout>()->PlayArea(run_.PlayArea())->Numbers(run_.Script()[Script::Block::Interface])
        ->NumbersPerElement(9)->Elements(MakeElements());
    display_->Render();
}

// `display_` is null if the start has failed.
void EndlessScreens::HideDisplay() {
    if (auto display = std::exchange(display_, nullptr)) display->Destroy();
}

// ---- The pause ----

static Task<> EndPause(Handle<EndlessRuntime> run, Handle<Backdrop> backdrop, bool isLeaving) {
    constexpr double Delay = 0.2;
    if (!isLeaving) run->Resume(Frame::RealTime() + Delay);
    co_await backdrop->Go();
    if (isLeaving) run->Stop();
}

void EndlessScreens::ShowPause() {
    BuildWithin([this] {
        auto backdrop = New<Backdrop>();
        Spawn(backdrop->Come());
        auto make = [run = Handle(&run_), self = Handle(this)] {
            auto screen = New<PauseScreen>(Assets::Tutorial);
            if (run->Script().isDebug) screen->MakeDebug([run, self](Routing::Route& route) {
                return Routes::MakeDebugSection(route, run->Script(), run->Debug(), self->MakeDebugEntries());
            });
            return screen;
        };
        ShowOverlay(make, false, [run = Handle(&run_), backdrop](bool isLeaving) { Spawn(EndPause(run, backdrop, isLeaving)); });
    });
}

// ---- Failure of the engine ----

static Task<> EndAfterFailure(Handle<EndlessRuntime> run, String engineTitle) {
    co_await ExplainFailure(engineTitle);
    run->Stop();
}

void EndlessScreens::ShowFailure() { Spawn(EndAfterFailure(Handle(&run_), engineTitle_)); }

}  // namespace Vantrel::Runtimes
