// Fields that choose among given options: one of them, any number of them, or a language on a screen of its own.
#pragma once
#include "Core/Localization.h"
#include "Fields/Field.h"
#include "Values/MultiValue.h"

namespace Vantrel::UI::Common::Fields {

// Each value with its text, in the order in which they are shown.
template <class T> using Options = OrderedMap<T, Dep<String>>;

struct Choice {
    Dep<String> text;
    Dep<bool> isChosen;
    Action choose;
};
template <class T> std::vector<Choice> MakeChoices(const Ref<T>& value, const Options<T>& options) {
    std::vector<Choice> choices;
    for (auto& [option, text] : options) {
        auto isChosen = Computed(value, [option](const T& now) { return now == option; });
        choices.push_back({text, isChosen, [value, option] { value.Set(option); }});
    }
    return choices;
}
// The text of the chosen option, or an empty one.
Dep<String> GetChosenText(const std::vector<Choice>& choices);
// A button for each.
Handle<Widget> MakeRadios(const std::vector<Choice>& choices, const Dep<bool>& enabled = true);

template <class T> class SelectField : public ValueField<T> {
public:
    PROPERTY(Fields::Options<T>, options, Options)

protected:
    Field::Parts SetupField() override {
        auto isChanged = this->IsChanged();
        auto choices = MakeChoices(this->value, options);
        auto reset = Field::Controls({this->ResetButton(isChanged)->Margin(0)});
        return {isChanged, Field::Summary(GetChosenText(choices)), Field::Column({reset, MakeRadios(choices, this->enabled)})};
    }
};

// Any number of options; the value has a flag for each. Flags that are missing count as clear.
class MultiField : public ValueField<MultiValue> {
public:
    PROPERTY(Array<Dep<String>>, options, Options)

protected:
    Parts SetupField() override;

private:
    void Toggle(int index);
    void ToggleAll();
};

class LocalizationField : public Field {
public:
    PROPERTY(Dep<Core::AvailableLocalization>, value, Value)
    PROPERTY(Action, onClick, OnClick)

protected:
    Parts SetupField() override;
};

// Not a field, but a switch between things to show. It shows the chosen option and expands to the list of all.
class SimpleSelect : public CompositeWidget {
public:
    explicit SimpleSelect(std::vector<Choice> choices) : choices_(std::move(choices)) { height = Size::Preferred; }
    PROPERTY(bool, expanded, Expanded)

protected:
    Handle<Widget> Setup() override;

private:
    std::vector<Choice> choices_;
};

}  // namespace Vantrel::UI::Common::Fields
