// Fields for typed texts. Shortcuts are texts, or keys of texts; each has a button that inserts it at the caret.
#pragma once
#include "Fields/Field.h"
#include "UI/Common/TextInputs.h"

namespace Vantrel::UI::Common::Fields {

class TextValueField : public ValueField<String> {
public:
    PROPERTY(Dep<String>, placeholder, Placeholder, "")
    PROPERTY(int, characterLimit, CharacterLimit)  // 0: none
    PROPERTY(Array<String>, shortcuts, Shortcuts)

protected:
    // Null when there are none.
    Handle<Widget> MakeShortcuts(const Handle<TextInput>& input);
};

class TxtInputField : public TextValueField {
public:
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(Dep<String>, suffix, Suffix)
    PROPERTY(Vantrel::Text::InputType, inputType, InputType, Vantrel::Text::InputType::AutoCorrect)
    PROPERTY(Vantrel::Text::KeyboardType, keyboardType, KeyboardType)
    PROPERTY(Vantrel::Text::Validation, characterValidation, CharacterValidation)

protected:
    Parts SetupField() override;
};

// For texts of several lines.
class TxtAreaField : public TextValueField {
protected:
    Parts SetupField() override;
};

}  // namespace Vantrel::UI::Common::Fields
