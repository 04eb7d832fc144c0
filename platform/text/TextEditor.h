// What happens to a text while it is edited: the caret and the selection, what may be entered, and the way back. Characters
// are counted as in Characters.h.
#pragma once
#include <string>
#include <vector>

#include "text/TextLayout.h"

namespace Vantrel::Text {

enum class Validation { None, Integer, Decimal, Alphanumeric, Name, EmailAddress };

class TextEditor {
public:
    // Both hold for what is entered, not for what SetText shows.
    int characterLimit = 0;  // 0: none
    Validation validation = Validation::None;
    bool hasLines = false;

    const std::string& Text() const { return text_; }
    int Length() const { return static_cast<int>(Stops().size()) - 1; }
    // The selection reaches from the anchor to the focus, where the caret is; they are in either order.
    int Anchor() const { return anchor_; }
    int Focus() const { return focus_; }
    int From() const { return std::min(anchor_, focus_); }
    int To() const { return std::max(anchor_, focus_); }
    std::string Selected() const;

    // Puts the caret at the end.
    void SetText(std::string_view text);
    // Whether all of the text could stand in place of the selection.
    bool HasRoomFor(std::string_view text) const;
    // In place of the selection. What may not be entered is left out.
    void Insert(std::string_view text, bool isTyped = false);
    // The selection, or when there is none up to the next place in the direction.
    void Erase(int direction, bool byWord);
    void MoveTo(int position, bool selects);
    void Select(int anchor, int focus);
    void SelectWord(int position);
    // Where a step backwards (-1) or forwards (1) leads.
    int Next(int position, int direction, bool byWord) const;
    void Undo() { Restore(undone_, redone_); }
    void Redo() { Restore(redone_, undone_); }

private:
    struct State {
        std::string text;
        int anchor, focus;
    };

    const std::vector<TextStop>& Stops() const;
    std::string Filter(std::string_view text, std::string_view before, std::string_view after) const;
    void Replace(int from, int to, std::string_view text);
    void Remember();
    void Restore(std::vector<State>& from, std::vector<State>& to);

    std::string text_;
    int anchor_ = 0, focus_ = 0;
    mutable std::vector<TextStop> stops_;  // of the text, found when they are needed
    std::vector<State> undone_, redone_;
    int typingEnd_ = -1;  // where the next typed character continues the last one's entry in the way back
};

}  // namespace Vantrel::Text
