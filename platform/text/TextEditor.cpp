#include "text/TextEditor.h"

#include "text/Characters.h"

namespace Vantrel::Text {

const std::vector<TextStop>& TextEditor::Stops() const {
    if (stops_.empty()) stops_ = FindStops(text_);
    return stops_;
}

std::string TextEditor::Selected() const { return std::string(Slice(text_, From(), To())); }

// Whether the character may stand between the two texts.
static bool IsValid(Validation validation, char32_t character, std::string_view before, std::string_view after) {
    auto isIn = [&](std::string_view characters) { return character < 0x80 && characters.contains(static_cast<char>(character)); };
    auto touches = [&](std::string_view characters) {
        return (!before.empty() && characters.contains(before.back())) || (!after.empty() && characters.contains(after.front()));
    };
    auto isThere = [&](char known) { return before.contains(known) || after.contains(known); };
    bool isDigit = character >= '0' && character <= '9';
    bool isLatin = (character | 0x20) >= 'a' && (character | 0x20) <= 'z';
    switch (validation) {
        case Validation::None: return true;
        case Validation::Integer:
        case Validation::Decimal:
            if (character == '-') return before.empty() && !after.starts_with('-');
            if (before.empty() && after.starts_with('-')) return false;
            return isDigit || (validation == Validation::Decimal && character == '.' && !isThere('.'));
        case Validation::Alphanumeric: return isDigit || isLatin;
        case Validation::Name:  // letters of any language, with single punctuation marks between them
            return isLatin || character >= 0x80 || (isIn(" '-.") && !before.empty() && !touches(" '-"));
        case Validation::EmailAddress:
            if (character == '@') return !isThere('@');
            if (character == '.') return !touches(".");
            return isDigit || isLatin || isIn("!#$%&'*+-/=?^_`{|}~");
    }
    return true;
}

std::string TextEditor::Filter(std::string_view text, std::string_view before, std::string_view after) const {
    // A line that was copied as a whole ends with a line break, which is dropped.
    if (!hasLines) text = text.substr(0, text.find_last_not_of("\r\n") + 1);
    std::string all(before);
    int room = characterLimit > 0 ? characterLimit - CountCharacters(before) - CountCharacters(after) : INT32_MAX;
    for (size_t byte = 0; byte < text.size();) {
        char32_t character = Decode(text, byte);
        if (!hasLines && character == '\r' && text.substr(byte).starts_with('\n')) continue;  // "\r\n" is one break
        if (!hasLines && (character == '\t' || character == '\n' || character == '\r')) character = ' ';
        if (character == ',' && validation == Validation::Decimal) character = '.';
        bool isNumber = validation == Validation::Integer || validation == Validation::Decimal;
        if (isNumber) character = ToPlainDigit(character);  // Japanese input methods enter wide ones
        bool isControl = character < ' ' || character == 0x7f;
        bool isLayout = character == '\n' || character == '\r' || character == '\t';
        if (isControl && !isLayout) continue;
        if (!IsValid(validation, character, all, after)) continue;
        room -= UnitsOf(character);
        if (room < 0) break;
        Encode(character, all);
    }
    return all.substr(before.size());
}

void TextEditor::Replace(int from, int to, std::string_view text) {
    size_t begin = FindByte(text_, from), end = FindByte(text_, to);
    text_.replace(begin, end - begin, text);
    stops_.clear();
    anchor_ = focus_ = from + CountCharacters(text);
}

void TextEditor::SetText(std::string_view text) {
    if (!text_.empty()) SaveUndoStep();
    text_ = text;
    stops_.clear();
    redone_.clear();
    typingEnd_ = -1;
    anchor_ = focus_ = CountCharacters(text_);
}

bool TextEditor::HasRoomFor(std::string_view text) const {
    return characterLimit <= 0 || Length() - (To() - From()) + CountCharacters(text) <= characterLimit;
}

void TextEditor::Insert(std::string_view text, bool isTyped) {
    size_t begin = FindByte(text_, From()), end = FindByte(text_, To());
    std::string entered = Filter(text, std::string_view(text_).substr(0, begin), std::string_view(text_).substr(end));
    if (entered.empty()) return;
    // A word that is typed in one go is one undo step.
    if (!isTyped || begin != end || typingEnd_ != focus_) SaveUndoStep();
    Replace(From(), To(), entered);
    typingEnd_ = isTyped && text != " " ? focus_ : -1;
}

void TextEditor::Erase(int direction, bool byWord) {
    int from = From(), to = To();
    if (from == to && direction < 0 && !byWord && Stops()[from].deletesOne) --from;
    else if (from == to) (direction < 0 ? from : to) = Next(from, direction, byWord);
    if (from == to) return;
    SaveUndoStep();
    typingEnd_ = -1;
    Replace(from, to, "");
}

void TextEditor::SaveUndoStep() {
    constexpr size_t MostSteps = 100;
    if (undone_.size() == MostSteps) undone_.erase(undone_.begin());
    undone_.push_back({text_, anchor_, focus_});
    redone_.clear();
}

void TextEditor::Restore(std::vector<State>& from, std::vector<State>& to) {
    if (from.empty()) return;
    to.push_back({std::move(text_), anchor_, focus_});
    text_ = std::move(from.back().text);
    anchor_ = from.back().anchor;
    focus_ = from.back().focus;
    from.pop_back();
    stops_.clear();
    typingEnd_ = -1;
}

void TextEditor::MoveTo(int position, bool selects) { Select(selects ? anchor_ : position, position); }

void TextEditor::Select(int anchor, int focus) {
    auto toStop = [&](int position) {
        position = std::clamp(position, 0, Length());
        while (position > 0 && !Stops()[position].isCaretStop) --position;
        return position;
    };
    anchor_ = toStop(anchor);
    focus_ = toStop(focus);
    typingEnd_ = -1;
}

void TextEditor::SelectWord(int position) {
    int end = Next(position, 1, true), start = Next(end, -1, true);
    // Between words, or behind the last one, select a single character.
    bool isInWord = start <= position && Stops()[end].isWordEnd;
    Select(isInWord ? start : position, isInWord ? end : Next(position, 1, false));
}

int TextEditor::Next(int position, int direction, bool byWord) const {
    int end = direction < 0 ? 0 : Length();
    while (position != end) {
        position += direction;
        const TextStop& stop = Stops()[position];
        if (byWord ? (direction < 0 ? stop.isWordStart : stop.isWordEnd) : stop.isCaretStop) break;
    }
    return position;
}

}  // namespace Vantrel::Text
