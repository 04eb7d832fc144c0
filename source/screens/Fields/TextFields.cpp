#include "Fields/TextFields.h"

#include "Assets/Assets.h"
#include "Internationalization/TextKeys.h"
#include "UI/Common/Containers.h"

namespace Vantrel::UI::Common::Fields {

Handle<Widget> TextValueField::MakeShortcuts(const Handle<TextInput>& input) {
    if (shortcuts.IsNull() || shortcuts.IsEmpty()) return nullptr;
    std::vector<Handle<Widget>> buttons;
    for (auto& shortcut : shortcuts) {
        auto text = I18n::Text(shortcut);
        auto use = [input = input.Get(), text] { input->UseShortcut(text.Value()); };
        buttons.push_back(New<OptionBtn>()->Icon(Assets::Plus.Get())->Title(text)->Enabled(enabled)->OnClick(use));
    }
    return New<WrapContainer>()->Children(std::move(buttons));
}

Field::Parts TxtInputField::SetupField() {
    auto isChanged = IsChanged();
    auto input = New<TxtInput>()->Value(value)->Icon(icon)->Placeholder(placeholder)->Suffix(suffix)->CharacterLimit(characterLimit)
        ->InputType(inputType)->KeyboardType(keyboardType)->CharacterValidation(characterValidation)->Enabled(enabled)->Maskable(true);
    auto controls = Controls({input, ResetButton(isChanged)});
    auto buttons = MakeShortcuts(input);
    return {isChanged, Summary(value), buttons ? Column({controls, buttons}) : controls};
}

Field::Parts TxtAreaField::SetupField() {
    auto isChanged = IsChanged();
    auto input = New<TxtArea>()->Value(value)->Placeholder(placeholder)->CharacterLimit(characterLimit)->Enabled(enabled)->Maskable(true);
    return {isChanged, Summary(""), Column({Controls({ResetButton(isChanged)->Margin(0)}), input, MakeShortcuts(input)})};
}

}  // namespace Vantrel::UI::Common::Fields
