#include "Level/Play/PlayDisplay.h"

#include "Assets/Assets.h"
#include "Display/Glyphs.h"
#include "Display/MenuButton.h"
#include "Display/ScoreElements.h"
#include "Level/Play/Routes/DebugSection.h"
#include "Level/Play/Routes/PauseRoute.h"
#include "Lifecycle/LifecycleSystem.h"
#include "Routing/MainRouter.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"

namespace Vantrel::Runtimes::Level::Play {

using namespace UI;
using namespace UI::Common;
using Lifecycle::LifecycleSystem::Time;

namespace {

// Pauses the play, or ends it if nothing is left to be judged. In a room, where nobody can pause, pressing it twice within
// two seconds leaves the play.
class Menu : public MenuButton {
public:
    explicit Menu(LevelPlayRuntime& play) : MenuButton(play), play_(play) {}

    void Update() override {
        MenuButton::Update();
        canSkip_.Set(!play_.HasSnapshot() && play_.endTime != Runtime::Never);
        canLeave_.Set(play_.Setup().multiplayer && Time().Value() <= pressTime_ + 2);
    }

protected:
    Dep<Handle<Draw::Texture>> MakeIcon() override {
        return Computed({canSkip_, canLeave_}, [this]() -> Handle<Draw::Texture> {
            return canSkip_.Value() ? Assets::Skip : canLeave_.Value() ? Assets::XMark : Assets::Menu;
        });
    }
    void Press() override {
        if (canSkip_.Value() || canLeave_.Value()) play_.Stop();
        else if (!play_.Setup().multiplayer) play_.Pause();
        else pressTime_ = Time().Value();
    }

private:
    LevelPlayRuntime& play_;
    double pressTime_ = -Runtime::Never;
    Ref<bool> canSkip_{false}, canLeave_{false};
};

Handle<RunLayout> MakeDisplay(LevelPlayRuntime& play) {
    const auto& numbers = play.Context().script[Script::Block::Interface];
    auto elements =
        MakeScoreElements({play, play, play}, *play.Setup().level, *play.Setup().resources.engineConfiguration, numbers);
    elements.push_back({0, 60, 60, New<Menu>(play)});
    return New<RunLayout>()->PlayArea(play.PlayArea())->Numbers(numbers)->Elements(elements);
}

}  // namespace

void PlayDisplay::ShowDisplay() {
    display_ = MakeDisplay(run);
    display_->Render();
}

// `display_` is null if the start has failed.
void PlayDisplay::HideDisplay() {
    if (auto display = std::exchange(display_, nullptr)) display->Destroy();
}

// ---- The pause ----

void PlayDisplay::ShowPause() {
    BuildWithin([this] {
        if (countdown_ && countdown_->IsMounted()) countdown_->Destroy();
        if (backdrop_ && backdrop_->IsMounted()) backdrop_->Destroy();
        Ref<bool> showsLevel{false};
        backdrop_ = New<Backdrop>(showsLevel);
        Spawn(backdrop_->Come());

        // Leaving the screen without a choice resumes the play.
        auto make = [play = Handle(&run), showsLevel] {
            auto screen = New<PauseRoute>(*play, *play, showsLevel, play->Setup().playlist);
            if (play->Context().script.isDebug) screen->MakeDebug([&play = *play](auto& route) { return MakeDebugSection(route, play); });
            return screen;
        };
        pause = ShowOverlay(make, Signal::Resume, [self = Handle(this), play = Handle(&run)](Signal signal) {
            self->LeavePause(signal);
        });
    });
}

void PlayDisplay::LeavePause(Signal signal) {
    pause = nullptr;
    auto backdrop = backdrop_;
    if (!run.IsPlaying()) signal = Signal::Exit;  // the scripts have failed during the pause
    if (signal == Signal::Resume) {
        float delay = run.ResumeDelay();
        countdown_ = New<Countdown>();
        Spawn(countdown_->Run(delay));
        Spawn(backdrop->Close(delay));
    } else {
        Spawn(backdrop->Go());
    }
    run.Follow(signal);
}

Handle<Widget> Countdown::Setup() {
    uv_ = Ref(Rect());
    transform_ = Ref(WidgetTransform());
    group_ = Ref(WidgetGroup());
    return New<UIImg>()->ForegroundTexture(Assets::NormalForeground)->BackgroundTexture(Assets::NormalBackgroundNormal)
        ->ForegroundColor(Theme::Text::Normal)->BackgroundColor(Theme::Main::Surface)->UV(uv_)
        ->Transform(transform_)->Group(group_);
}

Task<> Countdown::Run(double duration) {
    double start = Frame::RealTime();
    if (duration <= 0) co_return;
    Render();
    while (IsMounted() && Frame::RealTime() < start + duration) {
        ShowProgress(static_cast<float>((Frame::RealTime() - start) / duration));
        co_await Frame::Next();
    }
    if (IsMounted()) Destroy();
}

void Countdown::ShowProgress(float progress) {
    float passed = 3 * progress, whole = std::floor(passed);
    float size = 1 - 0.5f * std::clamp(Animation::Easing::InExpo(passed - whole), 0.0f, 1.0f);
    uv_.Set(Rect{(3 - whole) * 0.1f, 0.5f, 0.1f, 0.5f});
    Vector2 half{MonoText::GlyphWidth * size / 2, MonoText::GlyphHeight * size / 2};
    transform_.Set(WidgetTransform{{0.5f, 0.5f}, {0.5f, 0.5f}, Vector2{} - half, half});
    group_.Set(WidgetGroup{size, false, false});
}

}  // namespace Vantrel::Runtimes::Level::Play
