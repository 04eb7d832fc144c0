// The state of a text while it is edited: caret and selection, undo and redo, and what may be entered. Characters are
// counted as in Characters.h.
#pragma once
#include <string>
#include <vector>

#include "text/TextLayout.h"

namespace Vantrel::Text {

enum class Validation { None, Integer, Decimal, Alphanumeric, Name, EmailAddress };

class TextEditor {
public:
    // These two apply to what is entered, not to SetText.
    int characterLimit = 0;  // 0: none
    Validation validation = Validation::None;
    bool hasLines = false;

    const std::string& Text() const { return text_; }
    int Length() const { return static_cast<int>(Stops().size()) - 1; }
    // The selection reaches from the anchor to the focus, where the caret is; they are in either order.
    int Focus() const { return focus_; }
    int From() const { return std::min(anchor_, focus_); }
    int To() const { return std::max(anchor_, focus_); }
    std::string Selected() const;

    // Puts the caret at the end. Can be undone, since a button may have emptied or reset what the user has typed.
    void SetText(std::string_view text);
    // Whether the character limit allows all of the text in place of the selection.
    bool HasRoomFor(std::string_view text) const;
    // Replaces the selection. Characters that may not be entered are left out.
    void Insert(std::string_view text, bool isTyped = false);
    // Erases the selection, or if there is none, everything up to the next position in this direction.
    void Erase(int direction, bool byWord);
    void MoveTo(int position, bool selects);
    void Select(int anchor, int focus);
    void SelectWord(int position);
    // The position one step backwards (-1) or forwards (1).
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
    void SaveUndoStep();
    void Restore(std::vector<State>& from, std::vector<State>& to);

    std::string text_;
    int anchor_ = 0, focus_ = 0;
    mutable std::vector<TextStop> stops_;  // of the text, found when they are needed
    std::vector<State> undone_, redone_;
    int typingEnd_ = -1;  // a character typed here joins the last undo step; -1: none does
};

}  // namespace Vantrel::Text
