#include "UI/Common/Slider.h"

#include "Assets/Assets.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Hooks.h"

namespace Vantrel::UI::Common {

Handle<Widget> SliderBody::Setup() {
    OnMounted([this] {
        auto& hook = GetObject().Add<Hooks::SlidableHook>();
        hook.onDown = [this](Vector2 pixel) {
            if (!enabled.Value()) return;
            onStart();
            Slide(pixel);
        };
        hook.onUp = [this](Vector2) {
            if (enabled.Value()) onEnd();
        };
        hook.onSlide = [this](Vector2 pixel) {
            if (enabled.Value()) Slide(pixel);
        };
    });
    auto trackColor = Computed(Theme::Main::Surface, [](Color now) { return now.MultiplyAlpha(0.25f); });
    auto filled = Computed(percentage, [](float now) { return WidgetTransform{.anchorMax = {now, 1}}; });
    return New<Btn>()->Enabled(enabled)->Maskable(maskable)->Children({
        New<Bg>()->Color(trackColor)->Maskable(maskable)->Margin(10)->Children({
            New<Div>()->Margin(10)->Self(track_)->Children({
                New<Bg>()->Color(MakeContentColor())->Maskable(maskable)->Transform(filled),
            }),
        }),
    });
}

void SliderBody::Slide(Vector2 pixel) {
    float fraction = track_->GetObject().Place().FractionAt(pixel).x;
    onSlide(fraction > 0 ? std::min(fraction, 1.0f) : 0);  // a track without width gives NaN
}

Handle<Widget> Slider::Setup() {
    auto arrow = [this](const Handle<Draw::Texture>& icon, const Action& step) {
        return New<ImgHoldBtn>()->Icon(icon)->Enabled(enabled)->Maskable(maskable)->OnTrigger(step);
    };
    return New<Cols>()->Children({
        arrow(Assets::AngleLeft, onDecrease),
        New<SliderBody>()->Percentage(percentage)->Enabled(enabled)->Maskable(maskable)->OnSlide(onSlide),
        arrow(Assets::AngleRight, onIncrease),
    });
}

}  // namespace Vantrel::UI::Common
