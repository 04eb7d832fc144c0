#include "Fields/NumberFields.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Slider.h"
#include "UI/Common/Toggles.h"
#include "Values/Formatting.h"
#include "base/Format.h"

namespace Vantrel::UI::Common::Fields {

Field::Parts ToggleField::SetupField() {
    auto isChanged = IsChanged();
    auto summary = Computed({value, I18n::Common.On, I18n::Common.Off}, [value = value] {
        return (value.Get() ? I18n::Common.On : I18n::Common.Off).Value();
    });
    auto toggle = New<Toggle>()->Value(value)->Enabled(enabled)->Maskable(true);
    return {isChanged, Summary(summary), Controls({toggle, ResetButton(isChanged)})};
}

float SliderField::ToGrid(float number) const {
    bool hasGrid = step > 0 && std::isfinite(step);
    float nearest = hasGrid ? min + step * std::nearbyint((number - min) / step) : number;
    if (hasGrid && step >= 0.0001f) {  // remove rounding errors: who moves a value and moves it back gets its default again
        int digits = std::max(Formatting::GetFractionalDigits(step), Formatting::GetFractionalDigits(min));
        nearest = ParseFloat(FormatNumber(nearest, "F" + std::to_string(digits)).View()).value_or(nearest);
    }
    return std::max(min, std::min(nearest, max));  // in this order, NaN becomes min
}

Field::Parts SliderField::SetupField() {
    auto isChanged = IsChanged();
    auto unitText = unit.IsBlank() ? Dep<String>("{0}") : I18n::Text(unit);
    auto summary = Computed({value, unitText}, [value = value, unitText, show = Formatting::GetFormatter(step, unit)] {
        return Format(unitText.Get(), show(value.Get()));
    });
    auto fraction = Computed(value, [min = min, max = max](float now) {
        return min == max ? 0 : std::clamp((now - min) / (max - min), 0.0f, 1.0f);
    });
    auto write = [this](float number) { value.Set(ToGrid(number)); };
    auto slider = New<Slider>()->Percentage(Tween(fraction))->Enabled(enabled)->Maskable(true)
        ->OnSlide([=, this](float position) { write(min + std::clamp(position, 0.0f, 1.0f) * (max - min)); })
        ->OnIncrease([=, this] { write(value.Value() + step); })->OnDecrease([=, this] { write(value.Value() - step); });
    return {isChanged, Summary(summary), Controls({slider, MakeButton(), ResetButton(isChanged)})};
}

Handle<Widget> DeviceOffsetField::MakeButton() {
    if (!calibrate) return nullptr;
    Dep<bool> isNarrow = IsNarrow();
    Dep<String> calibrateText = I18n::Common.DeviceOffsetField.Calibrate;
    auto title = Computed({isNarrow, calibrateText}, [=] { return isNarrow.Get() ? String("") : calibrateText.Get(); });
    auto button = New<ImgLblBtn>()->Icon(Assets::Offsets.Get())->Title(title)->Maskable(true)->Margin(20, 0, 0, 0)
        ->OnClick([this] { router->Push(calibrate); });
    WatchAndTrigger(isNarrow, [button, usualWidth = button->width](bool now) {
        button->width = now ? 60 : usualWidth;  // or there would be no room left to slide
    });
    return button;
}

}  // namespace Vantrel::UI::Common::Fields
