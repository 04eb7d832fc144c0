#include "Fields/ChoiceFields.h"

#include "Assets/Assets.h"
#include "I18n/Common.h"
#include "UI/Common/Containers.h"
#include "UI/Common/Images.h"
#include "UI/Common/Stacks.h"
#include "UI/Common/Texts.h"

namespace Vantrel::UI::Common::Fields {

using Text::Anchor;

Dep<String> GetChosenText(const std::vector<Choice>& choices) {
    Deps deps;
    for (auto& choice : choices) deps.insert(deps.end(), {choice.text, choice.isChosen});
    return Computed(deps, [choices] {
        auto chosen = std::ranges::find_if(choices, [](const Choice& choice) { return choice.isChosen.Get(); });
        return chosen == choices.end() ? String("") : chosen->text.Value();
    });
}

Handle<Widget> MakeRadios(const std::vector<Choice>& choices, const Dep<bool>& enabled) {
    std::vector<Handle<Widget>> radios;
    for (auto& choice : choices) {
        auto icon = Computed(choice.isChosen, [](bool now) { return now ? Assets::RadioOn.Get() : Assets::RadioOff.Get(); });
        radios.push_back(New<OptionBtn>()->Icon(icon)->Title(choice.text)->Enabled(enabled)->OnClick(choice.choose));
    }
    return New<WrapContainer>()->Children(std::move(radios));
}

static bool IsSet(const MultiValue& value, int index) { return !value.values.IsNull() && index < value.Length() && value[index]; }

void MultiField::Toggle(int index) {
    std::vector<bool> flags;
    for (int i = 0; i < options.Size(); ++i) flags.push_back(IsSet(value.Get(), i) != (i == index));
    value.Set({flags});
}

static int CountSet(const MultiValue& value) { return value.values.IsNull() ? 0 : value.Count(); }

void MultiField::ToggleAll() { value.Set({std::vector(options.Size(), CountSet(value.Get()) < options.Size())}); }

Field::Parts MultiField::SetupField() {
    const auto& texts = I18n::Common.MultiField;
    int total = options.Size();
    auto isChanged = IsChanged();
    auto count = Computed(value, CountSet);
    auto selected = texts.Selected(Computed(count, [](int now) { return ToText(now); }));
    auto summary = Computed({count, selected, texts.AllSelected}, [=] {
        return total > 0 && count.Get() == total ? I18n::Common.MultiField.AllSelected.Value() : selected.Value();
    });
    auto toggleText = Computed({count, texts.SelectNone, texts.SelectAll}, [=] {
        const auto& names = I18n::Common.MultiField;
        return (total > 0 && count.Get() >= total ? names.SelectNone : names.SelectAll).Value();
    });
    auto canToggle = Computed(enabled, [total](bool now) { return now && total > 0; });
    std::vector<Handle<Widget>> checkboxes;
    for (int i = 0; i < total; ++i) {
        auto icon = Computed(value, [i](const MultiValue& now) { return IsSet(now, i) ? Assets::CheckboxOn.Get() : Assets::CheckboxOff.Get(); });
        checkboxes.push_back(New<OptionBtn>()->Icon(icon)->Title(options[i])->Enabled(enabled)
            ->OnClick([this, i] { Toggle(i); }));
    }
    auto toggle = New<LblBtn>()->Title(toggleText)->Enabled(canToggle)->Maskable(true)->OnClick([this] { ToggleAll(); });
    return {isChanged, Summary(summary),
        Column({Controls({toggle, ResetButton(isChanged)}), New<WrapContainer>()->Children(std::move(checkboxes))})};
}

Field::Parts LocalizationField::SetupField() {
    auto title = Computed(value, [](const Core::AvailableLocalization& now) { return now.title; });
    auto select = New<ImgLblBtn>()->Icon(Assets::Localization.Get())->Title(I18n::Common.Select)->Maskable(true)->OnClick(onClick);
    return {false, Summary(title), Controls({select})};
}

Handle<Widget> SimpleSelect::Setup() {
    Ref<bool> isExpanded(expanded);
    auto angle = Computed(isExpanded, [](bool now) { return now ? Assets::AngleUp.Get() : Assets::AngleDown.Get(); });
    auto rows = New<Rows>()->Children({
        New<Div>()->Height(60)->Children({
            New<Btn>()->OnClick([isExpanded] { isExpanded.Set(!isExpanded.Value()); }),
            New<Lbl>()->Text(GetChosenText(choices_))->Alignment(Anchor::MiddleLeft)->Margin(15, 10, 65, 10),
            New<Img>()->Texture(angle)->Transform({1, 0}, {1, 1}, {-50, 10}, {-10, -10}),
        }),
    });
    WatchAndTrigger(isExpanded, [=, this, rows = rows.Get(), isBuilt = false](bool now) mutable {
        if (!now || std::exchange(isBuilt, true)) return;
        rows->AppendChild(New<FieldBody>()->IsExpanded(isExpanded)->IsOpenAtFirst(expanded)->Children({
            New<Bg>()->Color(Theme::Button::Pressed)->Maskable(true),
            MakeRadios(choices_)->Margin(60),
        }));
    });
    return rows;
}

}  // namespace Vantrel::UI::Common::Fields
