#include "Display/Progress.h"

#include "Assets/Assets.h"
#include "I18n/Texts.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Slider.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Format.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes {

using namespace UI;
using namespace UI::Common;

constexpr double Infinity = std::numeric_limits<double>::infinity();

Progress::Progress(Runtime& runtime, float lastTime) : runtime_(&runtime), lastTime_(lastTime) { height = 60; }

String Progress::ToText(float time) {
    int seconds = ToInt(std::abs(time));
    return Format("{0}{1}:{2:00}", time < 0 ? "-" : "", seconds / 60, seconds % 60);
}

String Progress::ToPreciseText(float time) { return FormatNumber(time, "F3"); }

Handle<Widget> Progress::Setup() {
    time_ = Ref(runtime_->Time());
    lastSeek_ = -Infinity;
    pendingSteps_ = 0;
    Watch(Lifecycle::LifecycleSystem::Time(), [this](double now) { OnFrame(now); });

    auto label = Computed({time_, isPrecise_, I18n::Texts.SeparatorSlash.Ref()}, [this, end = ToText(lastTime_)] {
        if (isPrecise_.Value()) return ToPreciseText(time_.Value());
        return Join(ToText(time_.Value()), I18n::Texts.SeparatorSlash.Value(), end);
    });
    // Shows either the bar or the step buttons. They take touches only when fully faded in.
    auto showWhile = [this](bool isForSteps) {
        auto alpha = Tween(Computed(hasSteps, [isForSteps](bool now) { return now == isForSteps ? 1.0f : 0.0f; }));
        return Computed(alpha, [](float now) { return WidgetGroup{now, now >= 1, now >= 1}; });
    };
    auto timeButton = New<LblBtn>()->Title(label)->OnClick([this] { isPrecise_.Set(!isPrecise_.Value()); });
    auto barOrSteps = New<Div>()->Children({
        New<Div>()->Group(showWhile(false))->Children({MakeBar()}),
        New<Div>()->Group(showWhile(true))->Children({MakeStepButtons()}),
    });
    auto swapButton = New<ImgBtn>()->Icon(Assets::Swap.Get())->OnClick([this] { hasSteps.Set(!hasSteps.Value()); });
    if (!isNarrow_) return New<Cols>()->Gap(20)->Children({timeButton->Width(240), barOrSteps, swapButton, button});
    return New<Rows>()->Gap(20)->Children({
        New<Cols>()->Gap(20)->Height(60)->Children({timeButton, swapButton, button}),
        barOrSteps->Height(60),
    });
}

Handle<Widget> Progress::MakeBar() {
    float length = lastTime_ - FirstTime;
    auto fraction = Computed(time_, [length](float time) {
        return length == 0 ? 0 : std::clamp((time - FirstTime) / length, 0.0f, 1.0f);
    });
    auto begin = [this] {
        lastSeek_ = Infinity;
        onStart();
    };
    auto end = [this] {
        lastSeek_ = Lifecycle::LifecycleSystem::Time().Value();
        onEnd();
    };
    return New<SliderBody>()->Percentage(fraction)->OnStart(begin)->OnEnd(end)
        ->OnSlide([this, length](float part) { Seek(std::clamp(part, 0.0f, 1.0f) * length + FirstTime); });
}

Handle<Widget> Progress::MakeStepButtons() {
    std::vector<Handle<Widget>> buttons;
    for (int step : {-100, -10, -1, 1, 10, 100}) {
        buttons.push_back(New<HoldBtn>()->OnTrigger([this, step] { pendingSteps_ += step; })->Children({
            New<Lbl>()->Text(I18n::Texts.MillisecondUnit(FormatNumber(step, "+0;-0")))->Margin(isNarrow_ ? 4 : 10),
        }));
    }
    return New<Cols>()->Gap(10)->Children(buttons);
}

void Progress::Seek(float time) {
    if (std::isfinite(time) && time != runtime_->Time()) goTo(time);
}

void Progress::OnFrame(double now) {
    time_.Set(runtime_->Time());
    isSeeking.Set(now - lastSeek_ < 0.5);
    if (int steps = std::exchange(pendingSteps_, 0)) {
        float time = runtime_->Time(), end = std::max({lastTime_, FirstTime, time});  // a level may outlast its music
        Seek(std::clamp(time + static_cast<float>(steps) / 1000, FirstTime, end));
        lastSeek_ = std::max(lastSeek_, now);
    }
}

}  // namespace Vantrel::Runtimes
