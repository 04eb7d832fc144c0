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
    isBehind_ = false;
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
    isBehind_ = false;
    change();
    lastChange_ = Frame::Time();
    hasCaretMoved_ = true;
    UpdateShownText();
    if (editor_.Text() != before) valueChanged(GetText());
}

void TextField::UpdateShownText() {
    if (!shownText) return;
    int caret = editor_.Focus();
    bool hasFocus = HasFocus();
    Editing editing{.selectionFrom = editor_.From(), .selectionTo = editor_.To(), .caret = hasFocus ? caret : -1,
        .isCaretBehind = isBehind_, .isCaretSeen = hasFocus, .caretWidth = caretWidth, .selectionColor = selectionColor};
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

Vector2 TextField::PointUnder(Vector2 pixel) const {
    Scene::Placement place = shownText->GetObject().Place();
    return place.toScreen.Inverse().Map(pixel) - place.LocalRect().Center();
}

// A letter may have several characters.
int TextField::LetterAt(Vector2 point) const { return editor_.Next(shownText->CharacterAt(point) + 1, -1, false); }

// In front of the letter at the point, or behind it if that is nearer.
TextField::Place TextField::PlaceAt(Vector2 point) const {
    int start = LetterAt(point), end = editor_.Next(start, 1, false);
    // Beside a line, the nearest letter need not be its first or last one: a number or a word may run the other way.
    if (int side = shownText->SideOfLine(point)) return FindLineEnd(start, side);
    auto distance = [&](Place place) { return std::abs(shownText->CaretAt(place.character, place.isBehind).x - point.x); };
    return start < end && distance({end, true}) < distance({start}) ? Place{end, true} : Place{start};
}

void TextField::MoveTo(Place place, bool selects) {
    Edit([&] {
        editor_.MoveTo(place.character, selects);
        isBehind_ = place.isBehind;
    });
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
    Vector2 point = PointUnder(position);
    if (clicks_ == 1) MoveTo(PlaceAt(point), false);
    if (clicks_ == 2) Edit([&] { editor_.SelectWord(LetterAt(point)); });
    if (clicks_ == 3) Edit([&] { editor_.Select(0, editor_.Length()); });
}

void TextField::Clicked() {
    if (HasFocus() || !CanEdit()) return;
    TakeFocus();
    MoveTo(PlaceAt(PointUnder(pressPosition_)), false);
}

void TextField::Begin() {
    TakeFocus();
    Edit([&] { editor_.MoveTo(editor_.Length(), false); });
    hasCaretMoved_ = false;  // the user may read on elsewhere until they type
}

void TextField::Dragged(Vector2 position) {
    if (composed_.text.empty()) MoveTo(PlaceAt(PointUnder(position)), true);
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
    auto moveTo = [&](Place place) { MoveTo(place, selects); };
    auto findEnd = [&](int direction) { return FindLineEnd(editor_.Focus() - isBehind_, direction); };
    auto moveByLine = [&](int lines) {
        Place place = FindAbove(lines);
        std::optional<float> column = column_;
        moveTo(place);
        column_ = column;
    };
    switch (key.key) {
        case Key::Left: return moveTo({step(-DirectionOfReading())});
        case Key::Right: return moveTo({step(DirectionOfReading())});
        case Key::Up: return moveByLine(1);
        case Key::Down: return moveByLine(-1);
        case Key::Home: return moveTo(key.hasControl ? Place{0} : findEnd(-1));
        case Key::End: return moveTo(key.hasControl ? Place{editor_.Length()} : findEnd(1));
        case Key::Backspace: return Edit([&] { editor_.Erase(-1, byWord); });
        case Key::Delete: return Edit([&] { editor_.Erase(1, byWord); });
        case Key::Return: return editor_.hasLines ? Edit([&] { editor_.Insert("\n"); }) : submitted();
        case Key::Escape: return Input::DropFocus();
        default:
            if (key.hasControl && !key.hasAlt) UseShortcut(key.hasShift && key.key == Key::Z ? Key::Y : key.key);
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

// 1 if the text runs to the right, -1 if it runs to the left; the dots of a password always run to the right. Words that run
// the other way don't count: the arrow keys would be caught in them.
int TextField::DirectionOfReading() const { return RunsToTheLeft(shownText->editing->text.View()) ? -1 : 1; }

TextField::Place TextField::FindAbove(int lines) {
    Rect caret = shownText->CaretAt(editor_.Focus(), isBehind_);
    if (!column_) column_ = caret.x;
    float y = caret.Center().y + lines * caret.height;
    if (y > shownText->CaretAt(0).Center().y + caret.height / 2) return {0};
    if (y < shownText->CaretAt(editor_.Length()).y) return {editor_.Length()};
    return PlaceAt({*column_, y});
}

TextField::Place TextField::FindLineEnd(int character, int direction) const {
    const auto& lines = shownText->Lines();
    auto next = std::ranges::upper_bound(lines, character, {}, &TextLayout::Line::firstCharacter);
    if (direction < 0) return {std::prev(next)->firstCharacter};
    if (next == lines.end()) return {editor_.Length()};
    // In front of the blank or line break that ends the line, or behind its last letter.
    int end = next->firstCharacter, last = editor_.Next(end, -1, false);
    return shownText->CaretAt(last).x == shownText->CaretAt(end, true).x ? Place{last} : Place{end, true};
}

void TextField::TextEntered(const Loop::TextEvent& entered) {
    composed_ = {};
    Edit([&] { editor_.Insert(entered.text, true); });
    // Some input methods pass on the key that ended the composition. It arrives before the text, but must act after it.
    auto heldBack = std::exchange(heldBackKey_, {});
    if (heldBack && heldBackFrame_ == Frame::Number()) KeyPressed(*heldBack);
}

void TextField::TextComposed(const Loop::CompositionEvent& composed) {
    if (composed.text.empty() && composed_.text.empty()) return;  // Wayland also ends compositions that never began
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
    Rect caret = shownText->CaretAt(editing.caret, editing.isCaretBehind);
    Vector2 corner = place.toScreen.Map(place.LocalRect().Center() + caret.Min());
    Vector2 end = place.toScreen.Map(place.LocalRect().Center() + caret.Max());
    Rect caretOnScreen = Rect::FromCorners(corner, end);
    if (std::exchange(hasCaretMoved_, false)) TellCaretMoved(caretOnScreen);  // now that the field has grown with its text
    return caretOnScreen;
}

}  // namespace Vantrel::Text
