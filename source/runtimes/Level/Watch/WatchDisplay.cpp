#include "Level/Watch/WatchDisplay.h"

#include "Assets/Assets.h"
#include "Display/MenuButton.h"
#include "Display/PauseScreen.h"
#include "Display/ScoreElements.h"
#include "Level/Watch/DebugSection.h"
#include "UI/Common/Block.h"
#include "UI/Common/Containers.h"

namespace Vantrel::Runtimes::Level::Watch {

using namespace UI;
using namespace UI::Common;

namespace {

// Shows the controls, or leaves the level if they are visible. In debug mode, opens the pause screen instead of leaving.
class Menu : public MenuButton {
public:
    explicit Menu(LevelWatchRuntime& watch) : MenuButton(watch), watch_(watch) {}

    void Update() override {
        MenuButton::Update();
        hasControls_.Set(watch_.GetControlsOpacity() > 0);
    }

protected:
    Dep<Handle<Draw::Texture>> MakeIcon() override {
        return Computed(hasControls_, [this](bool hasControls) -> Handle<Draw::Texture> {
            return !hasControls ? Assets::Watch : watch_.Context().script.isDebug ? Assets::Menu : Assets::XMark;
        });
    }
    bool IsEnabled() const override { return !watch_.isPauseShown; }
    void Press() override {
        if (!hasControls_.Value()) return watch_.ShowControls();
        if (!watch_.Context().script.isDebug) return watch_.Stop();
        watch_.Pause();
        watch_.screens->ShowPause();
    }

private:
    LevelWatchRuntime& watch_;
    Ref<bool> hasControls_{false};
};

// A tap anywhere else pauses or resumes the level, as long as the controls are visible.
struct Layers : CompositeWidget {
    LevelWatchRuntime& watch;
    Handle<Widget> below, above;

    Layers(LevelWatchRuntime& watch, Handle<Widget> score, Handle<Widget> controls)
        : watch(watch), below(std::move(score)), above(std::move(controls)) {}
    Layer GetLayer() const override { return Layer::Runtime; }

    Handle<Widget> Setup() override {
        auto tap = [this] {
            if (!watch.isPauseShown && watch.GetControlsOpacity() > 0) watch.TogglePause();
        };
        return New<Div>()->Children({below, New<Click>()->OnClick(tap)->Transform({-0.5f, -0.5f}, {1.5f, 1.5f}), above});
    }
};

}  // namespace

void WatchDisplay::PrepareDisplay() {
    if (run.Setup().recording.data) graph_ = ProgressGraph::Draw(run);
}

void WatchDisplay::ShowDisplay() {
    const auto& numbers = run.Context().script[Script::Block::Interface];
    score_ = New<RunLayout>()->PlayArea(run.PlayArea())->Numbers(numbers)->Elements(
        MakeScoreElements({run, run, run}, *run.Setup().level, *run.Setup().resources.engineConfiguration, numbers));
    controls_ = MakeControls();
    display_ = New<Layers>(run, score_, controls_);
    display_->Render();
}

Handle<RunLayout> WatchDisplay::MakeControls() {
    SeekState state;
    std::vector<RunElement> elements;
    if (graph_) elements.push_back({9, 0, 120, New<ProgressGraph>(run, state, *graph_)});
    elements.push_back({8, 0, 60, New<SeekBar>(run, state)});
    elements.push_back({0, 60, 60, New<Menu>(run)});
    return New<RunLayout>()->PlayArea(run.PlayArea())->Numbers(run.Context().script[Script::Block::Interface])->Elements(elements);
}

void WatchDisplay::UpdateDisplay() {
    score_->Update();
    controls_->Update();
}

// `display_` is null if the start has failed.
void WatchDisplay::HideDisplay() {
    if (auto display = std::exchange(display_, nullptr)) display->Destroy();
}

// ---- The pause ----

void WatchDisplay::ShowPause() {
    if (std::exchange(run.isPauseShown, true)) return;
    BuildWithin([this] {
        auto backdrop = New<Backdrop>();
        Spawn(backdrop->Come());
        auto make = [watch = Handle(&run)] {
            auto screen = New<PauseScreen>(Assets::Watch);
            if (watch->Context().script.isDebug) screen->MakeDebug([&watch = *watch](auto& route) { return MakeDebugSection(route, watch); });
            return screen;
        };
        pause = ShowOverlay(make, false, [self = Handle(this), backdrop](bool leaves) {
            Spawn(self->LeavePause(backdrop, leaves));
        });
    });
}

// If the user closes the screen without leaving the level, it stays paused until they resume it.
Task<> WatchDisplay::LeavePause(Handle<Backdrop> backdrop, bool leaves) {
    Handle watch(&run);
    pause = nullptr;
    co_await backdrop->Go();
    if (leaves || !watch->IsPlaying()) watch->Follow(Signal::Exit);
    watch->isPauseShown = false;
}

}  // namespace Vantrel::Runtimes::Level::Watch
