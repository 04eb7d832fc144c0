#include "Level/Watch/SeekBar.h"

#include "Assets/Assets.h"
#include "Display/Progress.h"
#include "Level/Watch/Systems/StatSystem.h"
#include "Stats/Graphs.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Hooks.h"

namespace Vantrel::Runtimes::Level::Watch {

using namespace UI;
using namespace UI::Common;

void Drag::End() {
    if (std::exchange(wasPlaying_, false)) watch_.Resume(Frame::RealTime());
}

// Invisible controls take no touches.
static WidgetGroup Fade(float opacity) { return {opacity, opacity > 0, opacity > 0}; }

// ---- The bar ----

Handle<Widget> SeekBar::Setup() {
    auto icon = Computed(isPaused_, [](bool isPaused) { return isPaused ? Assets::Resume.Get() : Assets::Pause.Get(); });
    auto toggle = [this] {
        if (!state_.isSliding.Value()) watch_.TogglePause();
    };
    auto begin = [this] {
        state_.isSliding.Set(true);
        drag_.Begin();
    };
    auto end = [this] {
        state_.isSliding.Set(false);
        drag_.End();
    };
    auto goTo = [this](float time) {
        watch_.Pause();
        watch_.Skip(time);
    };
    return New<Progress>(watch_, watch_.Duration())->OnStart(begin)->GoTo(goTo)->OnEnd(end)->HasSteps(state_.hasSteps)
        ->Button(New<ImgBtn>()->Icon(icon)->OnClick(toggle));
}

void SeekBar::Update() {
    isPaused_.Set(watch_.IsPaused() && watch_.ResumeTime() == Runtime::Never);
    look.Set(Fade(watch_.GetControlsOpacity()));
}

// ---- The graph ----

static Handle<Draw::Texture> MakePicture(const Graphs::Samples& samples) {
    auto texture = Graphs::CreateTexture();
    Graphs::Fill(texture->Width(), texture->Height(), samples, texture->Pixels());
    texture->Apply();
    return texture;
}

ProgressGraph::Pictures ProgressGraph::Draw(const IResultRuntime& result) {
    return {MakePicture(Graphs::OfJudgments(result.InputResults(), result.InputCount())),
        MakePicture(Graphs::OfAccuracies(result.InputResults(), result.InputCount()))};
}

Handle<Widget> ProgressGraph::Setup() {
    opacity_ = Tween(Computed({isDown_, state_.isSliding, state_.hasSteps}, [this] {
        return isDown_.Value() || state_.isSliding.Value() ? 1 : state_.hasSteps.Value() ? 0 : 0.5f;
    }));
    auto picture = Computed(showsAccuracies_, [this](bool now) { return now ? pictures_.accuracies : pictures_.judgments; });
    auto toTransform = [](const Dep<Rect>& part) {
        return Computed(part, [](Rect now) { return WidgetTransform{now.Min(), now.Max()}; });
    };
    // Shows a part of the picture at the place that it has in the whole.
    auto makePart = [&](const Dep<Rect>& part, const Dep<Color>& color) {
        return New<Img>()->Texture(picture)->UV(part)->Color(color)->Transform(toTransform(part));
    };
    auto past = Computed(played_, [](float played) { return Rect{0, 0, played, 1}; });
    auto rest = Computed(played_, [](float played) { return Rect{played, 0, 1 - played, 1}; });
    auto toggle = [this] {
        if (!hasSlid_) showsAccuracies_.Set(!showsAccuracies_.Value());
    };
    OnMounted([this] { FollowFinger(); });
    return New<Btn>()->OnClick(toggle)->Children({
        New<Div>()->Margin(10)->Self(chart_)->Children({
            makePart(rest, Theme::Text::Disabled),
            New<Bg>()->Color(Theme::Button::Normal)->Transform(toTransform(past)),
            makePart(past, Theme::Text::Normal),
        }),
    });
}

void ProgressGraph::FollowFinger() {
    auto& hook = GetObject().Add<Hooks::SlidableHook>();
    hook.onDown = [this](Vector2) {
        isDown_.Set(true);
        hasSlid_ = false;
    };
    hook.onSlide = [this](Vector2 pixel) { Slide(pixel); };
    hook.onUp = [this](Vector2) {
        isDown_.Set(false);
        if (hasSlid_) drag_.End();
    };
}

void ProgressGraph::Slide(Vector2 pixel) {
    float fraction = chart_->GetObject().Place().FractionAt(pixel).x;
    auto time = watch_.Stats().FindTime(watch_.TotalCount(), fraction > 0 ? std::min(fraction, 1.0f) : 0);
    if (!time) return;
    if (!std::exchange(hasSlid_, true)) drag_.Begin();
    watch_.Skip(*time);
}

void ProgressGraph::Update() {
    played_.Set(watch_.Stats().GetProgress(watch_.TotalCount()));
    look.Set(Fade(opacity_.Value() * watch_.GetControlsOpacity()));
}

}  // namespace Vantrel::Runtimes::Level::Watch
