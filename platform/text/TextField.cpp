#include "text/TextField.h"

#include "base/Frame.h"
#include "loop/Window.h"
#include "text/Characters.h"

namespace Vantrel::Text {

using Loop::Key;

void TextField::SetEnabled(bool isEnabled) {
    isEnabled_ = isEnabled;
    if (!isEnabled && HasFocus()) Input::DropFocus();
}

void TextField::SetText(const String& text) {
    std::string_view wanted = text.ViewOrEmpty();
    if (wanted == editor_.Text()) return UpdateShownText();
    editor_.SetText(wanted);
    composed_ = {};
    UpdateShownText();
    valueChanged(GetText());
}

void TextField::Insert(std::string_view text) {
    if (isEnabled_ && editor_.HasRoomFor(text)) Edit([&] { editor_.Insert(text); });
}

// Shows the change before it calls valueChanged, whose handlers may change the text again.
template <class Change> void TextField::Edit(Change&& change) {
    std::string before = editor_.Text();
    column_.reset();
    change();
    lastChange_ = Frame::Time();
    UpdateShownText();
    if (editor_.Text() != before) valueChanged(GetText());
}

void TextField::UpdateShownText() {
    if (!shownText) return;
    int caret = editor_.Focus();
    bool hasFocus = HasFocus();
    Editing editing{.selectionFrom = editor_.From(), .selectionTo = editor_.To(), .caret = hasFocus ? caret : -1,
        .isCaretSeen = hasFocus, .caretWidth = caretWidth, .selectionColor = selectionColor};
    if (!hasFocus) editing.selectionTo = editing.selectionFrom;
    if (!composed_.text.empty()) {
        // The composition's cursor counts whole characters, not UTF-16 units.
        auto unitAt = [&](int characters) {
            size_t byte = 0;
            int units = 0;
            while (characters-- > 0 && byte < composed_.text.size()) units += UnitsOf(Decode(composed_.text, byte));
            return caret + units;
        };
        editing.composedFrom = caret;
        editing.composedTo = caret + CountCharacters(composed_.text);
        editing.caret = editing.selectionFrom = unitAt(composed_.cursor);
        editing.selectionTo = unitAt(composed_.cursor + composed_.length);
    }
    size_t caretByte = FindByte(editor_.Text(), caret);
    std::string shown = editor_.Text().substr(0, caretByte) + composed_.text + editor_.Text().substr(caretByte);
    if (inputType == InputType::Password) {
        std::string hidden;
        for (int count = CountCharacters(shown); count > 0; --count) hidden += "•";
        shown = hidden;
    }
    if (!editor_.hasLines) std::ranges::replace_if(shown, [](char c) { return c == '\n' || c == '\r' || c == '\t'; }, ' ');
    if (placeholder) placeholder->isShown = shown.empty();
    editing.text = shown;
    shownText->isWrapped = editor_.hasLines;
    shownText->editing = std::move(editing);
    textShown(shown);
}

// ---- The pointer ----

bool TextField::CanEdit() const { return isEnabled_ && shownText && Scene::IsInteractable(GetObject()); }

// While the text is edited, a drag selects; otherwise it scrolls the list in which the field lies.
unsigned TextField::Handles() const { return HasFocus() ? Pressing | Dragging : Pressing; }

int TextField::CharacterAt(Vector2 position) const {
    Scene::Placement place = shownText->GetObject().Place();
    Vector2 point = place.toScreen.Inverse().Map(position) - place.LocalRect().Center();
    int character = shownText->CharacterAt(point);
    // Within a letter of several characters there is no place for the caret.
    int after = editor_.Next(character - 1, 1, false), before = editor_.Next(after, -1, false);
    auto distance = [&](int stop) { return std::abs(shownText->CaretAt(stop).x - point.x); };
    return after == character || distance(after) < distance(before) ? after : before;
}

void TextField::PointerDown(Vector2 position) {
    constexpr double DoubleClick = 0.4;
    constexpr float Reach = 10;
    Vector2 offset = position - pressPosition_;
    bool isAgain = Frame::RealTime() - lastPress_ < DoubleClick && std::hypot(offset.x, offset.y) < Reach;
    clicks_ = isAgain ? clicks_ + 1 : 1;
    pressPosition_ = position;
    lastPress_ = Frame::RealTime();
    if (!HasFocus() || !composed_.text.empty()) return;
    Edit([&] {
        int character = CharacterAt(position);
        if (clicks_ == 1) editor_.MoveTo(character, false);
        if (clicks_ == 2) {  // the word under the pointer, which may lie before the nearest caret
            Scene::Placement place = shownText->GetObject().Place();
            float x = (place.toScreen.Inverse().Map(position) - place.LocalRect().Center()).x;
            bool isBefore = (x - shownText->CaretAt(character).x) * static_cast<float>(DirectionOfReading()) < 0;
            editor_.SelectWord(isBefore ? editor_.Next(character, -1, false) : character);
        }
        if (clicks_ == 3) editor_.Select(0, editor_.Length());
    });
}

void TextField::Clicked() {
    if (HasFocus() || !CanEdit()) return;
    TakeFocus();
    Edit([&] { editor_.MoveTo(CharacterAt(pressPosition_), false); });
}

void TextField::Begin() {
    TakeFocus();
    Edit([&] { editor_.MoveTo(editor_.Length(), false); });
}

void TextField::Dragged(Vector2 position) {
    if (composed_.text.empty()) Edit([&] { editor_.MoveTo(CharacterAt(position), true); });
}

// ---- The keyboard ----

void TextField::KeyPressed(const Loop::KeyEvent& key) {
    if (!composed_.text.empty()) {  // the key belongs to the input method
        heldBackKey_ = key;
        heldBackFrame_ = Frame::Number();
        return;
    }
    bool selects = key.hasShift;
    // In a password, moving by words would reveal where they begin.
    bool byWord = key.hasControl && inputType != InputType::Password;
    auto step = [&](int direction) {
        bool hasSelection = editor_.From() != editor_.To();
        if (hasSelection && !selects) return direction < 0 ? editor_.From() : editor_.To();
        return editor_.Next(editor_.Focus(), direction, byWord);
    };
    auto moveTo = [&](int position) { Edit([&] { editor_.MoveTo(position, selects); }); };
    auto moveByLine = [&](int lines) {
        int position = FindAbove(lines);
        std::optional<float> column = column_;
        moveTo(position);
        column_ = column;
    };
    switch (key.key) {
        case Key::Left: return moveTo(step(-DirectionOfReading()));
        case Key::Right: return moveTo(step(DirectionOfReading()));
        case Key::Up: return moveByLine(1);
        case Key::Down: return moveByLine(-1);
        case Key::Home: return moveTo(key.hasControl ? 0 : FindLineEnd(-1));
        case Key::End: return moveTo(key.hasControl ? editor_.Length() : FindLineEnd(1));
        case Key::Backspace: return Edit([&] { editor_.Erase(-1, byWord); });
        case Key::Delete: return Edit([&] { editor_.Erase(1, byWord); });
        case Key::Return: return editor_.hasLines ? Edit([&] { editor_.Insert("\n"); }) : submitted();
        case Key::Escape: return Input::DropFocus();
        default:
            if (key.hasControl && !key.hasAlt) UseShortcut(key.key);
    }
}

void TextField::UseShortcut(Key key) {
    bool mayCopy = inputType != InputType::Password && editor_.From() != editor_.To();
    if (key == Key::A) Edit([&] { editor_.Select(0, editor_.Length()); });
    if ((key == Key::C || key == Key::X) && mayCopy) Loop::SetClipboard(editor_.Selected());
    if (key == Key::X && mayCopy) Edit([&] { editor_.Erase(1, false); });
    if (key == Key::V) Edit([&] { editor_.Insert(Loop::GetClipboard()); });
    if (key == Key::Z) Edit([&] { editor_.Undo(); });
    if (key == Key::Y) Edit([&] { editor_.Redo(); });
}

// 1 if the text runs to the right, -1 if it runs to the left. Words that run the other way don't count: the arrow keys would be
// caught in them.
int TextField::DirectionOfReading() const { return RunsToTheLeft(editor_.Text()) ? -1 : 1; }

int TextField::FindAbove(int lines) {
    Rect caret = shownText->CaretAt(editor_.Focus());
    if (!column_) column_ = caret.x;
    float y = caret.Center().y + lines * caret.height;
    if (y > shownText->CaretAt(0).Center().y + caret.height / 2) return 0;
    if (y < shownText->CaretAt(editor_.Length()).y) return editor_.Length();
    return shownText->CharacterAt({*column_, y});
}

int TextField::FindLineEnd(int direction) const {
    const auto& lines = shownText->Lines();
    auto next = std::ranges::upper_bound(lines, editor_.Focus(), {}, &TextLayout::Line::firstCharacter);
    if (direction < 0) return std::prev(next)->firstCharacter;
    return next == lines.end() ? editor_.Length() : next->firstCharacter - 1;
}

void TextField::TextEntered(const Loop::TextEvent& entered) {
    composed_ = {};
    Edit([&] { editor_.Insert(entered.text, true); });
    // Some input methods pass on the key that ended the composition. It arrives before the text, but must act after it.
    auto heldBack = std::exchange(heldBackKey_, {});
    if (heldBack && heldBackFrame_ == Frame::Number()) KeyPressed(*heldBack);
}

void TextField::TextComposed(const Loop::CompositionEvent& composed) {
    composed_ = composed;
    Edit([&] {
        if (!composed_.text.empty() && editor_.From() != editor_.To()) editor_.Erase(1, false);
    });
}

void TextField::FocusLost() {
    // Text that was still being composed is kept, since the user saw it in the field, unless the field has been disabled.
    std::string composed = std::exchange(composed_, {}).text;
    Edit([&] {
        if (isEnabled_) editor_.Insert(composed);
    });
}

Rect TextField::UpdateFocused() {
    if (!CanEdit()) {
        Input::DropFocus();
        return {};
    }
    Editing& editing = *shownText->editing;
    editing.isCaretSeen = std::fmod(Frame::Time() - lastChange_, 1.0) < 0.5;
    editing.selectionColor = selectionColor;
    Scene::Placement place = shownText->GetObject().Place();
    Rect caret = shownText->CaretAt(editing.caret);
    Vector2 corner = place.toScreen.Map(place.LocalRect().Center() + caret.Min());
    Vector2 end = place.toScreen.Map(place.LocalRect().Center() + caret.Max());
    return Rect::FromCorners(corner, end);
}

}  // namespace Vantrel::Text
