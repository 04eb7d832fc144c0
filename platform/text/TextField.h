// Edits a text with the keyboard, the pointer, the clipboard and input methods. Pressing the field's object begins the
// editing; the text is shown by a ShownText somewhere below it.
#pragma once
#include "input/Receiver.h"
#include "text/ShownText.h"
#include "text/TextEditor.h"

namespace Vantrel::Text {

enum class InputType { Standard, AutoCorrect, Password };
// For devices that show a keyboard on their screen.
enum class KeyboardType { Default, Numbers, EmailAddress, Url, Search };

class TextField : public Input::KeyReceiver {
public:
    Handle<ShownText> shownText;
    Handle<ShownText> placeholder;  // shown while the text is empty
    InputType inputType = InputType::Standard;
    KeyboardType keyboardType = KeyboardType::Default;
    float caretWidth = 4;
    Color selectionColor{0.5f, 0.5f, 0.5f};

    Handler<String> valueChanged;  // after each edit, and when SetText changes the text
    Handler<String> textShown;     // with what is being composed; may be called again with the same text
    Action submitted;              // by the return key, in a field of one line

    // These two apply to what is entered, not to SetText.
    void SetCharacterLimit(int limit) { editor_.characterLimit = limit; }  // 0: none
    void SetValidation(Validation validation) { editor_.validation = validation; }
    void SetHasLines(bool hasLines) { editor_.hasLines = hasLines; }
    void SetEnabled(bool isEnabled);

    String GetText() const { return editor_.Text(); }
    void SetText(const String& text);
    // Begins editing, with the caret at the end of the text.
    void Begin();
    // Replaces the selection, which exists even while nobody edits the text. If the character limit has no room for all of
    // the new text, nothing is inserted.
    void Insert(std::string_view text);

    unsigned Handles() const override;
    void PointerDown(Vector2 position) override;
    void Clicked() override;
    void Dragged(Vector2 position) override;
    void KeyPressed(const Loop::KeyEvent& key) override;
    void TextEntered(const Loop::TextEvent& entered) override;
    void TextComposed(const Loop::CompositionEvent& composed) override;
    void FocusLost() override;
    Rect UpdateFocused() override;

private:
    bool CanEdit() const;
    struct Place {
        int character;
        bool isBehind = false;  // see ShownText::CaretAt
    };
    Vector2 PointUnder(Vector2 pixel) const;  // as ShownText takes it
    int LetterAt(Vector2 point) const;
    Place PlaceAt(Vector2 point) const;
    int DirectionOfReading() const;
    Place FindAbove(int lines);
    Place FindLineEnd(int character, int direction) const;  // of the character's line
    void MoveTo(Place place, bool selects);
    void UseShortcut(Loop::Key key);
    template <class Change> void Edit(Change&& change);
    void UpdateShownText();

    TextEditor editor_;
    Loop::CompositionEvent composed_{};
    std::optional<Loop::KeyEvent> heldBackKey_;  // the latest key pressed during a composition,
    int heldBackFrame_ = 0;  // and the number of its frame
    bool isBehind_ = false;  // where the caret stands: see ShownText::CaretAt
    bool hasCaretMoved_ = false;  // since the latest frame
    bool isEnabled_ = true;
    std::optional<float> column_;  // x that the caret returns to while it moves from line to line
    int clicks_ = 0;
    Vector2 pressPosition_;
    double lastPress_ = 0, lastChange_ = 0;
};

}  // namespace Vantrel::Text
