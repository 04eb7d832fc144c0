// All controls that take a value from the user.
#include "Assets/Assets.h"
#include "UI/Common/ColorPicker.h"
#include "UI/Common/Slider.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/TextInputs.h"
#include "UI/Common/Toggles.h"
#include "gallery/Gallery.h"

namespace Vantrel::Gallery {

using namespace UI;
using namespace UI::Common;

static const Page texts("inputs-texts", [] {
    auto line = [](const char* text) {
        return New<TxtInput>()->Value(Ref<String>(text))->Placeholder("Enter keywords...")->Icon(Assets::Search.Get());
    };
    return New<Cols>()->Gap(60)->Margin(60)->Children({
        New<Rows>()->Gap(20)->Children({
            line(""),
            Hovered(line("Moonlit road")),
            Edited(line("Some selected words")),
            line("月明かりの道"),
            line("طريق تحت ضوء القمر"),
            line("-120")->Icon(Assets::TimeMetric.Get())->Suffix("ms")->CharacterValidation(Text::Validation::Integer),
            line("secret")->Icon(Assets::User.Get())->InputType(Text::InputType::Password),
            line("Cannot be changed")->Enabled(false),
        }),
        New<Rows>()->Gap(20)->Children({
            New<TxtArea>()->Value(Ref<String>(""))->Placeholder("Write a comment..."),
            New<TxtArea>()->Value(Ref<String>("Several lines, wrapped where they are longer than the area is wide.\n\n"
                                              "日本語もできます。\nوالعربية أيضا")),
        }),
    });
});

// All controls work, so they can be tried out.
static const Page controls("inputs-controls", [] {
    auto slider = [](float start, bool enabled) {
        Ref<float> value{start};
        auto step = [value](float by) {
            return [value, by] { value.Set(std::clamp(value.Value() + by, 0.0f, 1.0f)); };
        };
        return New<Slider>()->Percentage(value)->Enabled(enabled)->OnSlide([value](float now) { value.Set(now); })
            ->OnDecrease(step(-0.01f))->OnIncrease(step(0.01f));
    };
    Ref<int> chosen{1};
    auto radio = [&](int index, const char* title) { return New<Radio>()->Value(chosen)->Index(index)->Title(title); };
    auto checkbox = [](bool isOn, const char* title) { return New<Checkbox>()->Value(Ref(isOn))->Title(title); };
    auto toggle = [](bool isOn, bool enabled) { return New<Toggle>()->Value(Ref(isOn))->Enabled(enabled); };
    return New<Cols>()->Gap(60)->Margin(60)->Children({
        New<Rows>()->Gap(20)->Children({
            slider(0, true),
            slider(0.7f, true),
            slider(0.4f, false),
            New<Cols>()->Gap(20)->Height(60)->Margin(0, 20, 0, 0)->Children({
                toggle(false, true), Hovered(toggle(true, true)), toggle(true, false), toggle(false, false)}),
            New<Cols>()->Gap(20)->Height(60)->Margin(0, 20, 0, 0)->Children({
                radio(0, "Arcade"), radio(1, "通常"), radio(2, "عادي")}),
            New<Cols>()->Gap(20)->Height(60)->Children({
                checkbox(true, "Combo"), checkbox(false, "判定"), checkbox(true, "الدقة")}),
        }),
        New<Rows>()->Width(420)->Gap(20)->Children({
            New<ColorPicker>()->Value(Ref<String>("#33bb99cc")),
            New<ColorPicker>()->Value(Ref<String>("#777777"))->Enabled(false),
        }),
    });
});

}  // namespace Vantrel::Gallery
