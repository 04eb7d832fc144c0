// The field for one option of an engine, of any kind. All values are passed as numbers; the caller says where to keep them:
//
//     PrepareOptionField(option, {source, router}, []<class T>(T byDefault, T (*convert)(float)) {
//         return BoundOption<T>{Ref<T>(byDefault), true};
//     });
#pragma once
#include "Assets/Assets.h"
#include "Browsing/Browsing.h"
#include "Core/EngineConfiguration.h"
#include "Fields/ChoiceFields.h"
#include "Fields/NumberFields.h"
#include "Internationalization/TextKeys.h"
#include "base/Numbers.h"

namespace Vantrel::Routes {

using EngineOption = Shared<Core::EngineConfiguration::Option>;

template <class T> struct BoundOption {
    Ref<T> value;
    Dep<bool> isEnabled;
};
// For the links in an option's description.
struct LinkContext {
    Source source;
    Handle<Routing::Router> router;
};

// Binds the value at once, and returns a function that makes the field, as often as needed. Null for an unknown kind.
template <class Bind>
std::function<Handle<UI::Widget>()> PrepareOptionField(const EngineOption& option, const LinkContext& links, const Bind& bind) {
    using Core::EngineConfiguration;
    namespace Fields = UI::Common::Fields;
    auto fill = [option, links](const auto& field, const auto& bound, auto byDefault) -> Handle<UI::Widget> {
        field->Title(I18n::Text(option->Title()))->IsStandard(option->standard)
            ->IsAdvanced(option->advanced)->Value(bound.value)->DefaultValue(byDefault)->Enabled(bound.isEnabled)
            ->Client(links.source)->Router(links.router);
        if (option->standard) field->SuffixIcon(Assets::Standard.Get());
        if (!option->description.IsBlank()) field->Description(I18n::MultilineText(option->description));
        return field;
    };
    if (auto slider = option.template As<EngineConfiguration::SliderOption>()) {
        auto bound = bind(slider->SliderDef(), +[](float value) { return value; });
        return [=] {
            return fill(New<Fields::SliderField>()->Min(slider->min)->Max(slider->max)->Step(slider->step)->Unit(slider->unit), bound,
                slider->SliderDef());
        };
    }
    if (auto toggle = option.template As<EngineConfiguration::ToggleOption>()) {
        auto bound = bind(toggle->ToggleDef(), +[](float value) { return value != 0; });
        return [=] { return fill(New<Fields::ToggleField>(), bound, toggle->ToggleDef()); };
    }
    if (auto select = option.template As<EngineConfiguration::SelectOption>()) {
        auto bound = bind(select->SelectDef(), +[](float value) { return ToInt(value); });
        Fields::Options<int> choices;
        for (int i = 0; i < select->values.Size(); ++i) choices.Set(i, I18n::Text(select->values[i]));
        return [=] { return fill(New<Fields::SelectField<int>>()->Options(choices), bound, select->SelectDef()); };
    }
    return nullptr;
}

}  // namespace Vantrel::Routes
