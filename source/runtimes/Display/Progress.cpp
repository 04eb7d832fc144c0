#include "Display/Progress.h"

#include "Assets/Assets.h"
#include "Canvas/CanvasSystem.h"
#include "I18n/Texts.h"
#include "Lifecycle/LifecycleSystem.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Slider.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"
#include "base/Format.h"
#include "base/Numbers.h"

namespace Vantrel::Runtimes::UI {

using namespace Vantrel::UI;
using namespace Vantrel::UI::Common;

constexpr double Infinity = std::numeric_limits<double>::infinity();

Progress::Progress(Runtime& runtime, const IBgmRuntime& bgm, Ref<bool> hideBackground, Handler<float> goTo)
    : runtime_(&runtime), bgm_(bgm), hideBackground_(std::move(hideBackground)), goTo_(std::move(goTo)) {
    // A running level keeps the size of its window, so this does too.
    isNarrow_ = Canvas::CanvasSystem::Size().Value().x < 1100;
    height = isNarrow_ ? 140 : 60;
}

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

    float length = bgm_.BgmDuration() - FirstTime;
    String duration = ToText(bgm_.BgmDuration());
    auto label = Computed({time_, isPrecise_, I18n::Texts.SeparatorSlash.Ref()}, [this, duration] {
        if (isPrecise_.Value()) return ToPreciseText(time_.Value());
        return Join(ToText(time_.Value()), I18n::Texts.SeparatorSlash.Value(), duration);
    });
    auto place = Computed(time_, [length](float time) {
        return length == 0 ? 0 : std::clamp((time - FirstTime) / length, 0.0f, 1.0f);
    });
    auto bar = New<SliderBody>()->Percentage(place)->OnStart([this] { lastSeek_ = Infinity; })
        ->OnSlide([this, length](float part) { Seek(std::clamp(part, 0.0f, 1.0f) * length + FirstTime); })
        ->OnEnd([this] { lastSeek_ = Lifecycle::LifecycleSystem::Time().Value(); });
    // One of the two is there at a time, and takes touches when it has come in.
    auto showWhile = [this](bool hasSteps) {
        auto alpha = Tween(Computed(hasSteps_, [hasSteps](bool now) { return now == hasSteps ? 1.0f : 0.0f; }));
        return Computed(alpha, [](float now) { return WidgetGroup{now, now >= 1, now >= 1}; });
    };
    auto times = New<LblBtn>()->Title(label)->OnClick([this] { isPrecise_.Set(!isPrecise_.Value()); });
    auto way = New<Div>()->Children({
        New<Div>()->Group(showWhile(false))->Children({bar}),
        New<Div>()->Group(showWhile(true))->Children({MakeStepButtons()}),
    });
    auto swap = New<ImgBtn>()->Icon(Assets::Swap.Get())->OnClick([this] { hasSteps_.Set(!hasSteps_.Value()); });
    if (!isNarrow_) return New<Cols>()->Gap(20)->Children({times->Width(240), way, swap});
    return New<Rows>()->Gap(20)->Children({New<Cols>()->Gap(20)->Height(60)->Children({times, swap}), way->Height(60)});
}

Handle<Widget> Progress::MakeStepButtons() {
    std::vector<Handle<Widget>> buttons;
    for (int step : {-100, -10, -1, 1, 10, 100}) {
        buttons.push_back(New<HoldBtn>()->OnTrigger([this, step] { pendingSteps_ += step; })->Children({
            New<Lbl>()->Text(I18n::Texts.MillisecondUnit(FormatNumber(step, "+0;-0")))->Margin(isNarrow_ ? 4 : 10),
        }));
    }
    return New<Cols>()->Gap(isNarrow_ ? 10 : 20)->Children(buttons);
}

void Progress::Seek(float time) {
    if (time != runtime_->Time()) goTo_(time);
}

void Progress::OnFrame(double now) {
    time_.Set(runtime_->Time());
    hideBackground_.Set(now - lastSeek_ < 0.5);
    if (int steps = std::exchange(pendingSteps_, 0)) {
        float last = std::max(bgm_.BgmDuration(), FirstTime);
        Seek(std::clamp(runtime_->Time() + static_cast<float>(steps) / 1000, FirstTime, last));
        lastSeek_ = std::max(lastSeek_, now);
    }
}

}  // namespace Vantrel::Runtimes::UI
