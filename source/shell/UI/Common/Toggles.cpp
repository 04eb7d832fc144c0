#include "UI/Common/Toggles.h"

#include "Assets/Assets.h"
#include "UI/Common/Buttons.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"

namespace Vantrel::UI::Common {

Handle<Widget> Checkbox::Setup() {
    auto icon = Computed(value, [](bool isOn) { return isOn ? Assets::CheckboxOn.Get() : Assets::CheckboxOff.Get(); });
    return New<ImgLblBtn>()->Icon(icon)->Title(title)->OnClick([this] { value.Set(!value.Value()); });
}

Handle<Widget> Radio::Setup() {
    auto icon = Computed(value, [this](int chosen) { return chosen == index ? Assets::RadioOn.Get() : Assets::RadioOff.Get(); });
    return New<ImgLblBtn>()->Icon(icon)->Title(title)->OnClick([this] { value.Set(index); });
}

Handle<Widget> Toggle::Setup() {
    Ref<float> progress{value.Value() ? 1.0f : 0.0f};
    Watch(value, [this, progress](bool isOn) {
        Spawn(Tween([progress](float t) { progress.Set(t); },
            {.ease = Animation::Easing::Linear, .from = progress.Value(), .to = isOn ? 1.0f : 0.0f}));
    });
    // While the knob slides, its front edge runs ahead and its back edge follows.
    auto place = Computed(progress, [](float t) {
        return WidgetTransform{{Animation::Easing::InCubic(t) / 2, 0}, {0.5f + Animation::Easing::OutCubic(t) / 2, 1}};
    });
    auto color = Computed({progress, Theme::Main::Warning, Theme::Main::Success}, [progress] {
        return Lerp(Theme::Main::Warning.Value(), Theme::Main::Success.Value(), progress.Value());
    });
    return New<Btn>()->Enabled(enabled)->Maskable(maskable)->OnClick([this] { value.Set(!value.Value()); })->Children({
        New<Div>()->Margin(10)->Children({New<Bg>()->Color(color)->Maskable(maskable)->Transform(place)}),
    });
}

}  // namespace Vantrel::UI::Common
