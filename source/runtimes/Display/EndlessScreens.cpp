#include "Display/EndlessScreens.h"

#include "Display/Overlay.h"
#include "Display/PauseScreen.h"
#include "UI/Common/Buttons.h"
#include "base/Frame.h"

namespace Vantrel::Runtimes::UI {

using namespace Vantrel::UI::Common;

// ---- The display ----

namespace {

class MenuButton : public RunWidget {
public:
    explicit MenuButton(EndlessRuntime& run) : run_(run) {}
    void Update() override { isEnabled_.Set(!run_.IsPaused()); }

protected:
    Handle<Vantrel::UI::Widget> Setup() override {
        bool pauses = run_.Script().isDebug;
        return New<ImgBtn>()->Icon(pauses ? Assets::Menu.Get() : Assets::XMark.Get())->Enabled(isEnabled_)
            ->OnClick([this, pauses] { pauses ? void(run_.Pause()) : run_.Stop(); });
    }

private:
    EndlessRuntime& run_;
    Ref<bool> isEnabled_{false};
};

}  // namespace

RunElement EndlessScreens::MakeMenu() const { return {0, 60, 60, New<MenuButton>(run_)}; }

void EndlessScreens::ShowDisplay() {
    display_ = New<RunLayout>()->PlayArea(run_.PlayArea())->Numbers(run_.Script()[Script::Block::Interface])
        ->NumbersPerElement(9)->Elements(MakeElements());
    display_->Render();
}

// There is none when the start has failed.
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

// ---- Scripts without end ----

static Task<> EndAfterFailure(Handle<EndlessRuntime> run, String engineTitle) {
    co_await ExplainFailure(engineTitle);
    run->Stop();
}

void EndlessScreens::ShowFailure() { Spawn(EndAfterFailure(Handle(&run_), engineTitle_)); }

}  // namespace Vantrel::Runtimes::UI
