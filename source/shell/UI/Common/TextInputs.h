// Fields that edit a text value of the caller: TxtInput has one line, TxtArea grows with its text. Both can insert a
// shortcut (a prepared text), which goes to where the caret was when the editing ended.
#pragma once
#include "UI/Common/Buttons.h"
#include "UI/Common/Texts.h"
#include "text/TextField.h"

namespace Vantrel::UI::Common {

class TextInput : public Control {
public:
    PROPERTY(Ref<String>, value, Value)
    PROPERTY(Dep<String>, placeholder, Placeholder, "")  // shown while the text is empty
    PROPERTY(int, characterLimit, CharacterLimit)        // 0: none

    // Replaces the selection with the shortcut, if there is room for it. The next shortcut goes after it.
    void UseShortcut(const String& shortcut);
    // Starts editing: the field receives all keys until Escape or a press elsewhere.
    void Begin();

protected:
    explicit TextInput(float ownHeight) : Control(Size::Full, ownHeight) {}

    // The widgets of an editable field. Pressing the button starts the editing.
    struct Parts {
        Handle<Btn> button;
        Handle<TextWidget> text, placeholder;
    };
    // For Setup: makes the parts editable as soon as they are mounted.
    void EditOnceMounted(Parts parts);
    virtual void Configure(Text::TextField& field) = 0;

private:
    Text::TextField* field_ = nullptr;  // null until the widget is mounted
};

class TxtInput : public TextInput {
public:
    TxtInput() : TextInput(60) {}
    PROPERTY(Dep<Handle<Draw::Texture>>, icon, Icon)
    PROPERTY(Dep<String>, suffix, Suffix)  // after the text, such as a unit
    PROPERTY(Vantrel::Text::InputType, inputType, InputType, Vantrel::Text::InputType::AutoCorrect)
    PROPERTY(Vantrel::Text::KeyboardType, keyboardType, KeyboardType)
    PROPERTY(Vantrel::Text::Validation, characterValidation, CharacterValidation)
    PROPERTY(Vantrel::Text::Anchor, alignment, Alignment, Vantrel::Text::Anchor::MiddleCenter)
    PROPERTY(Dep<bool>, submitEnabled, SubmitEnabled, true)
    PROPERTY(Action, onSubmit, OnSubmit)  // when the return key is pressed

protected:
    Handle<Widget> Setup() override;
    void Configure(Vantrel::Text::TextField& field) override;
};

class TxtArea : public TextInput {
public:
    TxtArea() : TextInput(Size::Preferred) {}

protected:
    Handle<Widget> Setup() override;
    void Configure(Vantrel::Text::TextField& field) override;

private:
    Ref<String> shown_;  // the value and what is being composed, for which there must be room as well
};

}  // namespace Vantrel::UI::Common
