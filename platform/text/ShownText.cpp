#include "text/ShownText.h"

#include "loop/Display.h"
#include "text/GlyphAtlas.h"

namespace Vantrel::Text {

constexpr float Unlimited = std::numeric_limits<float>::infinity();

// Remembers the last layout, since containers measure their texts again and again.
const TextLayout& ShownText::FindLayout(float width) const {
    bool isKnown = measure_.layout && (measure_.width == width || measure_.layout->Suits(width));
    if (!isKnown || measure_.style != font.style || measure_.text != text) {
        measure_ = {text, font.style, width, LayOut(text, font.style, {width})};
    }
    return *measure_.layout;
}

float ShownText::PreferredWidth() const { return FindLayout(Unlimited).width * font.size; }

float ShownText::GetHeight(float width, int size) const {
    if (text.IsNullOrEmpty() || !(width > 0)) return 0;
    return FindLayout(isWrapped ? width / size : Unlimited).lines.size() * Font{size}.LineHeight();
}

// ---- Arranging ----

const ShownText::Arrangement& ShownText::Arrange(Vector2 size) const {
    Request request{editing ? editing->text : text, font, smallestSize, isWrapped, size};
    if (!arrangement_.layout || request != request_) {
        arrangement_ = FindArrangement(request);
        request_ = std::move(request);
    }
    return arrangement_;
}

ShownText::Arrangement ShownText::FindArrangement(const Request& request) const {
    Arrangement arrangement;
    auto countLines = [&](Font tried) {
        return static_cast<int>(request.size.y / tried.LineHeight() + TextLayout::Tolerance);
    };
    auto tryFit = [&](int size, bool breaksWords) {
        Font tried{size, request.font.style};
        float width = std::max(request.size.x, 1.0f) / size;
        int lines = countLines(tried);
        auto layout = LayOut(
            request.text, tried.style, {request.isWrapped ? width : Unlimited, std::max(lines, 1), breaksWords});
        bool fits = layout->isWhole && layout->width <= width + TextLayout::Tolerance && std::ssize(layout->lines) <= lines;
        if (fits || !arrangement.layout) arrangement = {std::move(layout), tried};
        return fits;
    };
    bool canShrink = request.smallestSize > 0 && request.smallestSize < request.font.size;
    if (!canShrink) {
        tryFit(request.font.size, true);
    } else if (!tryFit(request.font.size, false)) {
        // Find the largest size that fits by bisection, since all smaller ones fit too. Words are broken only if no size
        // fits otherwise.
        for (bool breaksWords : {false, true}) {
            int fitting = request.smallestSize, tooLarge = request.font.size + breaksWords;
            arrangement = {};
            if (!tryFit(fitting, breaksWords)) continue;
            while (tooLarge - fitting > 1) {
                int middle = (fitting + tooLarge) / 2;
                (tryFit(middle, breaksWords) ? fitting : tooLarge) = middle;
            }
            break;
        }
    }
    int lines = std::clamp(countLines(arrangement.font), 1, static_cast<int>(arrangement.layout->lines.size()));
    arrangement.shownLines = request.size.y > 0 ? lines : 0;
    return arrangement;
}

Vector2 ShownText::CornerOf(const Arrangement& arrangement, int line, Vector2 size) const {
    int column = static_cast<int>(anchor) % 3, row = static_cast<int>(anchor) / 3;
    float spare = size.x - arrangement.layout->lines[line].width * arrangement.font.size, lineHeight = arrangement.font.LineHeight();
    float spareBelow = size.y - arrangement.shownLines * lineHeight;
    return {(spare * column - size.x) / 2 + shift_, (size.y - spareBelow * row) / 2 - line * lineHeight};
}

void ShownText::KeepCaretInSight(Vector2 size) {
    float shift = std::exchange(shift_, 0), spare = size.x - Arrange(size).layout->width * arrangement_.font.size;
    if (!editing || isWrapped || spare >= 0) return;
    // The line must cover the whole rectangle, and moves no further than the caret needs.
    float start = -size.x / 2 - CornerOf(arrangement_, 0, size).x;
    if (editing->caret >= 0) {
        float caret = CaretAt(editing->caret, editing->isCaretBehind).x, margin = std::min(editing->caretWidth, size.x / 2);
        shift_ = std::clamp(std::clamp(shift, margin - size.x / 2 - caret, size.x / 2 - margin - caret), start + spare, start);
    } else {
        shift_ = RunsToTheLeft(editing->text.ViewOrEmpty()) ? start + spare : start;
    }
}

const std::vector<TextLayout::Line>& ShownText::Lines() const { return Arrange().layout->lines; }

int ShownText::LineOf(const Arrangement& arrangement, int character) const {
    const auto& lines = arrangement.layout->lines;
    auto after = std::ranges::upper_bound(lines, character, {}, &TextLayout::Line::firstCharacter);
    return static_cast<int>(after - lines.begin()) - 1;
}

void ShownText::AddBoxes(int from, int to, std::vector<Rect>& boxes) const {
    Vector2 size = GetObject().Size();
    const Arrangement& arrangement = Arrange(size);
    const TextLayout& layout = *arrangement.layout;
    to = std::min(to, static_cast<int>(layout.characters.size()));
    for (int line = LineOf(arrangement, from); from < to && line < arrangement.shownLines; ++line) {
        int end = line + 1 < std::ssize(layout.lines) ? std::min(layout.lines[line + 1].firstCharacter, to) : to;
        float left = Unlimited, right = -Unlimited;
        Vector2 corner = CornerOf(arrangement, line, size);
        float height = arrangement.font.LineHeight(), fontSize = arrangement.font.size;
        auto addBox = [&] {
            boxes.push_back({corner.x + left * fontSize, corner.y - height, (right - left) * fontSize, height});
        };
        for (; from < end; ++from) {
            const TextLayout::Character& next = layout.characters[from];
            float nextRight = next.x + next.width;
            bool isApart = next.x > right + TextLayout::Tolerance || nextRight < left - TextLayout::Tolerance;
            if (isApart && left <= right) {
                if (next.width == 0) continue;  // such as the blank that ends a line, which may stand at its other end
                addBox();
                left = Unlimited, right = -Unlimited;
            }
            left = std::min(left, next.x);
            right = std::max(right, nextRight);
        }
        addBox();
    }
}

Rect ShownText::CaretAt(int character, bool isBehind) const {
    Vector2 size = GetObject().Size();
    const Arrangement& arrangement = Arrange(size);
    const TextLayout& layout = *arrangement.layout;
    int line = LineOf(arrangement, character - isBehind), last = static_cast<int>(layout.characters.size()) - 1;
    if (character > last) isBehind = true;
    float x = 0;
    if (int at = std::min(character - isBehind, last); at >= layout.lines[line].firstCharacter) {  // the line is not empty
        const TextLayout::Character& beside = layout.characters[at];
        x = beside.isRightToLeft != isBehind ? beside.x + beside.width : beside.x;
    }
    Vector2 corner = CornerOf(arrangement, line, size);
    float height = arrangement.font.LineHeight();
    return {corner.x + x * arrangement.font.size, corner.y - height, 0, height};
}

int ShownText::LineAt(const Arrangement& arrangement, Vector2 point, Vector2 size) const {
    int line = 0;
    while (line + 1 < arrangement.shownLines && CornerOf(arrangement, line + 1, size).y >= point.y) ++line;
    return line;
}

int ShownText::SideOfLine(Vector2 point) const {
    Vector2 size = GetObject().Size();
    const Arrangement& arrangement = Arrange(size);
    int number = LineAt(arrangement, point, size);
    const TextLayout::Line& line = arrangement.layout->lines[number];
    float x = point.x - CornerOf(arrangement, number, size).x;
    if (x >= 0 && x <= line.width * arrangement.font.size) return 0;
    return (x < 0) == line.isRightToLeft ? 1 : -1;
}

int ShownText::CharacterAt(Vector2 point) const {
    Vector2 size = GetObject().Size();
    const Arrangement& arrangement = Arrange(size);
    const TextLayout& layout = *arrangement.layout;
    int line = LineAt(arrangement, point, size);
    float x = (point.x - CornerOf(arrangement, line, size).x) / arrangement.font.size;
    auto begin = layout.characters.begin() + layout.lines[line].firstCharacter;
    auto end = line + 1 == std::ssize(layout.lines) ? layout.characters.end()
                                                    : layout.characters.begin() + layout.lines[line + 1].firstCharacter;
    auto distance = [&](const TextLayout::Character& at) { return std::max({at.x - x, x - at.x - at.width, 0.0f}); };
    return static_cast<int>(std::ranges::min_element(begin, end, {}, distance) - layout.characters.begin());
}

// ---- Drawing ----

// While the text grows or shrinks, its glyphs are only stretched. When its scale stands still, they are drawn anew.
float ShownText::ChooseScale(const Scene::Placement& place) {
    const Affine& to = place.toScreen;
    float scale = std::sqrt(std::abs(to.xx * to.yy - to.xy * to.yx));
    if (scale == lastScale_) {
        drawnScale_ = scale;
    } else if (drawnScale_ == 0) {
        const Scene::Object* top = &GetObject();
        while (top->Parent()) top = top->Parent();
        drawnScale_ = top->Place().toScreen.yy;
    }
    lastScale_ = scale;
    return drawnScale_;
}

void ShownText::Draw(Scene::Painter& painter) {
    if (!isShown) return;
    const Scene::Placement& place = painter.Place();
    const Arrangement& arrangement = Arrange(place.size);
    KeepCaretInSight(place.size);
    Vector2 centre = place.LocalRect().Center();
    auto addBox = [&](Rect box, Color color) {
        uint32_t tint = painter.Tint(color);
        auto corner = [&](float x, float y) {
            Vector2 pixel = place.toScreen.Map(centre + Vector2{x, y});
            return Scene::Vertex{pixel.x, pixel.y, 0, 0, 0, tint};
        };
        Vector2 min = box.Min(), max = box.Max();
        painter.Add(nullptr, {corner(min.x, min.y), corner(min.x, max.y), corner(max.x, max.y), corner(max.x, min.y)});
    };
    if (!editing) return DrawGlyphs(painter, arrangement);

    if (editing->caret >= 0 && editing->isCaretSeen) {
        // Drawn before clipping, since half of the caret stands outside at either end of a line.
        Rect caret = CaretAt(editing->caret, editing->isCaretBehind);
        addBox({caret.x - editing->caretWidth / 2, caret.y, editing->caretWidth, caret.height}, color);
    }
    painter.ClipSidesToPlace();  // not above and below, where Arabic and Thai letters have marks beyond their line
    std::vector<Rect> boxes;
    AddBoxes(editing->selectionFrom, editing->selectionTo, boxes);
    for (const Rect& box : boxes) addBox(box, editing->selectionColor);
    DrawGlyphs(painter, arrangement);
    boxes.clear();
    AddBoxes(editing->composedFrom, editing->composedTo, boxes);
    for (const Rect& box : boxes) addBox({box.x, box.y, box.width, 2}, color);
}

void ShownText::DrawGlyphs(Scene::Painter& painter, const Arrangement& arrangement) {
    const Scene::Placement& place = painter.Place();
    const Affine& to = place.toScreen;
    const TextLayout& layout = *arrangement.layout;
    Vector2 centre = place.LocalRect().Center();
    constexpr float LargestSize = 400;  // in pixels; beyond it glyphs are stretched too
    float fontSize = arrangement.font.size, scale = std::min(ChooseScale(place), LargestSize / fontSize);
    if (!(scale > 0)) return;
    // Upright glyphs at their own size lie on whole pixels, and so stay crisp.
    bool isSharp = to.xx == scale && to.yy == scale && to.xy == 0 && to.yx == 0;
    uint32_t tint = painter.Tint(color), tintOfColored = painter.Tint({1, 1, 1, color.a});
    GlyphAtlas& atlas = GlyphAtlas::Get();

    for (int line = 0; line < arrangement.shownLines; ++line) {
        Vector2 corner = centre + CornerOf(arrangement, line, place.size);
        Vector2 inkSize{layout.lines[line].width * fontSize, 3 * arrangement.font.LineHeight()};
        Rect bounds = Scene::Placement{inkSize, {0, 2 / 3.0f}, to * Affine::Move(corner)}.Bounds();
        if (bounds.y > Display::Height() || bounds.y + bounds.height < 0) continue;

        Vector2 start = corner - Vector2{0, Baseline * fontSize};
        size_t end = line + 1 < std::ssize(layout.lines) ? layout.lines[line + 1].firstGlyph : layout.glyphs.size();
        for (size_t i = layout.lines[line].firstGlyph; i < end; ++i) {
            const TextLayout::Glyph& glyph = layout.glyphs[i];
            Vector2 pen = start + glyph.pen * fontSize, pixel = to.Map(pen);
            float whole = std::floor(pixel.x);
            int fourths = isSharp ? static_cast<int>((pixel.x - whole) * 4) : 0;
            const GlyphAtlas::Picture& picture = atlas.Find(glyph.font, glyph.index, fontSize * scale, fourths);
            if (!picture.texture) continue;
            bool isColored = picture.texture->GetFormat() == Draw::PixelFormat::Rgba;
            auto vertex = [&](float right, float up) {
                Vector2 at = picture.pixels.Min() + picture.pixels.Size() * Vector2{right, up};
                at = isSharp ? Vector2{whole, std::round(pixel.y)} + at : to.Map(pen + at / scale);
                return Scene::Vertex{at.x, at.y, picture.uv.x + picture.uv.width * right,
                    picture.uv.y + picture.uv.height * up, 1, isColored ? tintOfColored : tint};
            };
            painter.Add(picture.texture, {vertex(0, 0), vertex(0, 1), vertex(1, 1), vertex(1, 0)});
        }
    }
}

}  // namespace Vantrel::Text
