// A text in the rectangle of its object. If it does not fit, it is wrapped, or shrunk down to a limit; lines past the bottom
// are not shown.
#pragma once
#include <optional>

#include "scene/Graphics.h"
#include "text/TextLayout.h"

namespace Vantrel::Text {

enum class Anchor {
    UpperLeft, UpperCenter, UpperRight,
    MiddleLeft, MiddleCenter, MiddleRight,
    LowerLeft, LowerCenter, LowerRight,
};

struct Font {
    int size = 32;
    FontStyle style = FontStyle::Normal;

    float LineHeight() const { return size * Text::LineHeight; }
    bool operator==(const Font&) const = default;
};

// What a text field shows while it edits the text, in place of the component's own text.
struct Editing {
    String text;
    int selectionFrom = 0, selectionTo = 0;
    int composedFrom = 0, composedTo = 0;  // underlined
    int caret = -1;                        // a long line moves to keep it in sight; -1 shows the line's start
    bool isCaretBehind = false;            // see CaretAt
    bool isCaretSeen = false;              // it blinks
    float caretWidth = 4;
    Color selectionColor;
};

class ShownText : public Scene::Graphic {
public:
    ShownText() { isPointerTarget = false; }

    String text;
    Font font;
    Anchor anchor = Anchor::UpperLeft;
    int smallestSize = 0;   // the font shrinks down to this size when the text does not fit; 0 keeps its size
    bool isWrapped = true;  // otherwise lines run past the rectangle
    bool isShown = true;
    std::optional<Editing> editing;

    // Of the whole text at its full size, in canvas units.
    float PreferredWidth() const;
    float PreferredHeight(float width) const { return GetHeight(width, font.size); }
    float LeastHeight(float width) const { return GetHeight(width, smallestSize); }  // at smallestSize

    // The text's current layout. Positions count from the centre of the rectangle.
    const std::vector<TextLayout::Line>& Lines() const;
    // Appends a box for each shown line that holds some of the characters, or several if they don't stand together.
    void AddBoxes(int from, int to, std::vector<Rect>& boxes) const;
    // Where a caret in front of the character stands: a box without width, as high as its line. A caret behind the character
    // before it may stand elsewhere: where a line is broken between two letters, and where the direction changes.
    Rect CaretAt(int character, bool isBehind = false) const;
    // The character at the point, or the nearest one in its line.
    int CharacterAt(Vector2 point) const;
    // 0 if the point lies on its line, -1 if it lies beside the line's beginning, 1 beside its end.
    int SideOfLine(Vector2 point) const;

    void Draw(Scene::Painter& painter) override;

private:
    struct Measure {
        String text;
        FontStyle style;
        float width;
        std::shared_ptr<const TextLayout> layout;
    };
    const TextLayout& FindLayout(float width) const;
    float GetHeight(float width, int size) const;

    struct Request {
        String text;
        Font font;
        int smallestSize;
        bool isWrapped;
        Vector2 size;
        bool operator==(const Request&) const = default;
    };
    struct Arrangement {
        std::shared_ptr<const TextLayout> layout;
        Font font;
        int shownLines = 0;
    };

    const Arrangement& Arrange(Vector2 size) const;
    const Arrangement& Arrange() const { return Arrange(GetObject().Size()); }
    Arrangement FindArrangement(const Request& request) const;
    // The upper left corner of a line.
    Vector2 CornerOf(const Arrangement& arrangement, int line, Vector2 size) const;
    void KeepCaretInSight(Vector2 size);
    int LineOf(const Arrangement& arrangement, int character) const;
    int LineAt(const Arrangement& arrangement, Vector2 point, Vector2 size) const;
    void DrawGlyphs(Scene::Painter& painter, const Arrangement& arrangement);
    float ChooseScale(const Scene::Placement& place);

    mutable Measure measure_;
    mutable Request request_;
    mutable Arrangement arrangement_;
    float shift_ = 0;  // of a line that is too long, to keep the caret in sight
    float drawnScale_ = 0, lastScale_ = 0;
};

}  // namespace Vantrel::Text
