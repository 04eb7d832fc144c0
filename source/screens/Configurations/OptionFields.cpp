#include "Configurations/OptionFields.h"

#include "Assets/Assets.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "I18n/Texts.h"
#include "Internationalization/TextKeys.h"
#include "Settings/Configurations.h"
#include "Settings/Settings.h"
#include "UI/Common/Stacks.h"
#include "base/Numbers.h"

namespace Vantrel::Routes {

using namespace UI::Common;
using Core::EngineConfiguration;
using Settings::Gameplay::OverwriteReplayOptions;

Handle<UI::Widget> OptionFields::Setup() {
    std::vector<std::pair<Option, MakeField>> fields;
    for (int i = 0; i < configuration_->options.Size(); ++i) {
        const Option& option = configuration_->options[i];
        if (auto make = Prepare(option, i)) fields.emplace_back(option, make);
    }
    Ref<String> category("");  // of all
    auto shown = Computed(category, [fields](const String& now) {
        std::vector<Handle<UI::Widget>> all;
        for (auto& [option, make] : fields) {
            if (now == "" || option->category == now) all.push_back(make());
        }
        return UI::Widgets(std::move(all));
    });

    Handle<UI::Widget> categories;
    if (!configuration_->optionCategories.IsNull()) {
        Fields::Options<String> names{{"", I18n::Texts.All}};
        for (auto& known : configuration_->optionCategories) names.Set(known->name, I18n::Text(known->title));
        categories = New<Fields::SimpleSelect>(Fields::MakeChoices(category, names))->Expanded(true);
    }
    return New<Rows>()->Gap(60)->Children({categories, New<Rows>()->PreferredHeight()->Gap(20)->ChildrenReactive(shown)});
}

// ---- One option ----

template <class Field> auto OptionFields::Fill(
    const Handle<Field>& field, const Option& option, const auto& bound, auto byDefault) const {
    field->Title(I18n::Text(option->title.IsNull() ? option->name : option->title))->IsStandard(option->standard)
        ->IsAdvanced(option->advanced)->Value(bound.value)->DefaultValue(byDefault)->Enabled(bound.isEnabled)->Client(source)
        ->Router(router);
    if (option->standard) field->SuffixIcon(Assets::Standard.Get());
    if (!option->description.IsBlank()) field->Description(I18n::MultilineText(option->description));
    return field;
}

OptionFields::MakeField OptionFields::Prepare(const Option& option, int place) const {
    if (level.IsNull() && option->scope.IsNullOrEmpty()) return nullptr;
    if (auto slider = option.As<EngineConfiguration::SliderOption>()) {
        auto bound = Bind<float>(option, place, slider->SliderDef(), [](float value) { return value; });
        return [=, this] {
            return Fill(New<Fields::SliderField>()->Min(slider->min)->Max(slider->max)->Step(slider->step)->Unit(slider->unit), option,
                bound, slider->SliderDef());
        };
    }
    if (auto toggle = option.As<EngineConfiguration::ToggleOption>()) {
        auto bound = Bind<bool>(option, place, toggle->ToggleDef(), [](float value) { return value != 0; });
        return [=, this] { return Fill(New<Fields::ToggleField>(), option, bound, toggle->ToggleDef()); };
    }
    if (auto select = option.As<EngineConfiguration::SelectOption>()) {
        auto bound = Bind<int>(option, place, select->SelectDef(), [](float value) { return ToInt(value); });
        Fields::Options<int> choices;
        for (int i = 0; i < select->values.Size(); ++i) choices.Set(i, I18n::Text(select->values[i]));
        return [=, this] { return Fill(New<Fields::SelectField<int>>()->Options(choices), option, bound, select->SelectDef()); };
    }
    return nullptr;
}

template <class T>
OptionFields::Bound<T> OptionFields::Bind(const Option& option, int place, T byDefault, T (*convert)(float)) const {
    using Configurations::Engine::Option;
    Ref<T> own = level.IsNull() ? Option(option->scope, option->name, byDefault) : Option(option->scope, level, option->name, byDefault);
    if (replay) {
        auto played = replay->Find(option->name);
        return BindReplay(option, own, played ? convert(*played) : byDefault);
    }
    if (!room || !option->standard) return {own, true};
    auto chosen = room->find(place);
    return {Ref<T>(chosen == room->end() ? own.Value() : convert(chosen->second)), false};
}

// Standard ones stay as they were played. The others can make way for the user's own.
template <class T> OptionFields::Bound<T> OptionFields::BindReplay(const Option& option, const Ref<T>& own, T played) const {
    Ref<T> shown(played);
    if (option->standard) return {shown, false};
    WatchAndTrigger({OverwriteReplayOptions, own}, [=] { shown.Set(OverwriteReplayOptions.Value() ? own.Value() : played); });
    Watch(shown, [=](T value) {
        if (OverwriteReplayOptions.Value()) own.Set(value);
    });
    return {shown, OverwriteReplayOptions};
}

}  // namespace Vantrel::Routes
