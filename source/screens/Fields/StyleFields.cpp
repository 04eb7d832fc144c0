#include "Fields/StyleFields.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "UI/Common/ColorPicker.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/TextInputs.h"
#include "Values/HtmlColor.h"

namespace Vantrel::UI::Common::Fields {

static Dep<Color> ToColor(const Dep<String>& text) {
    return Computed(text, [](const String& now) { return HtmlColor::FromOrDefault(now); });
}

// A colour sample at the right end of the title row, as high as the row.
static Handle<Widget> MakeSwatch(Widgets layers) {
    return New<Cols>()->Main(Alignment::End)->Children({New<Div>()->Width(100)->Children(std::move(layers))});
}

static Handle<ImgLblBtn> MakeOpener(const Handle<Draw::Texture>& icon, Dep<String> title, Action open) {
    return MakeButton(icon, std::move(title), std::move(open))->Maskable(true);
}

Field::Parts ColorField::SetupField() {
    auto isChanged = IsChanged();
    auto input = New<TxtInput>()->Value(value)->Icon(Assets::Color.Get())->Placeholder(I18n::Common.ColorField.Placeholder)
        ->Enabled(enabled)->CharacterLimit(16)->InputType(Text::InputType::Standard)->Maskable(true);
    auto swatch = MakeSwatch({
        New<Cols>()->Children({New<Bg>()->Color(Color{0, 0, 0, 1}), New<Bg>()->Color(Color{1, 1, 1, 1})}),
        New<Bg>()->Color(ToColor(value))->Margin(10),
    });
    return {isChanged, swatch,
        Column({Controls({input, ResetButton(isChanged)}), New<ColorPicker>()->Value(value)->Enabled(enabled)->Maskable(true)})};
}

Field::Parts ColorsField::SetupField() {
    auto& [foreground, background] = colors.value;
    auto& initial = colors.defaultValue;
    auto isChanged = Computed({foreground, background, initial.foreground, initial.background}, [now = colors.value, initial] {
        return now.foreground.Get() != initial.foreground.Get() || now.background.Get() != initial.background.Get();
    });
    auto open = MakeOpener(Assets::Color, I18n::Common.Colors,
        [this] { router->Push([title = title, colors = colors] { return Routes::EditColors(title, colors); }); });
    auto reset = MakeResetButton(true, isChanged, [now = colors.value, initial] {
        now.foreground.Set(initial.foreground.Value());
        now.background.Set(initial.background.Value());
    });
    auto swatch = MakeSwatch({New<Bg>()->Color(ToColor(background)), New<Bg>()->Color(ToColor(foreground))->Margin(10)});
    return {isChanged, swatch, Controls({open, reset})};
}

Field::Parts TweenField::SetupField() {
    auto isChanged = IsChanged();
    auto open = MakeOpener(Assets::Tween, I18n::Common.UI.Tween, [this] {
        router->Push([title = title, value = value, initial = Default(), isScale = isScale] {
            return Routes::EditTween(title, value, initial, isScale);
        });
    });
    return {isChanged, Summary(""), Controls({open, ResetButton(isChanged)})};
}

Field::Parts StyleField::SetupField() {
    bool hasAnimation = !animation.IsAbsent() && defaultAnimation;
    Deps deps{visibility};
    if (hasAnimation) deps.push_back(animation);
    auto isChanged = Computed(deps, [=, this] {
        return visibility.Get() != defaultVisibility || (hasAnimation && animation.Get() != *defaultAnimation);
    });
    Handle<ImgLblBtn> openAnimation;
    if (hasAnimation) {
        openAnimation = MakeOpener(Assets::Animation, I18n::Common.UI.Animation, [this] {
            router->Push([title = title, value = animation, initial = *defaultAnimation] {
                return Routes::EditAnimation(title, value, initial);
            });
        });
    }
    auto openVisibility = MakeOpener(Assets::Visibility, I18n::Common.UI.Visibility, [this] {
        router->Push([title = title, value = visibility, initial = defaultVisibility] {
            return Routes::EditVisibility(title, value, initial);
        });
    })->Margin(hasAnimation ? 20 : 0, 0, 0, 0);
    if (hasAnimation) WatchAndTrigger(IsNarrow(), [=, usualWidth = openVisibility->width](bool now) {
        openAnimation->width = openVisibility->width = now ? Size::Full : usualWidth;  // they share the row
    });
    auto reset = MakeResetButton(true, isChanged, [=, this] {
        visibility.Set(defaultVisibility);
        if (hasAnimation) animation.Set(*defaultAnimation);
    });
    return {isChanged, Summary(""), Controls({openAnimation, openVisibility, reset})};
}

}  // namespace Vantrel::UI::Common::Fields
