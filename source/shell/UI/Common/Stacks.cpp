#include "UI/Common/Stacks.h"

#include "UI/Common/Containers.h"
#include "UI/Common/Texts.h"

namespace Vantrel::UI::Common {

namespace {

// Where a child begins and ends along one axis, counted from its start (the left or the top): fractions of the container's
// length, and units beyond them.
struct Span {
    float anchorStart, anchorEnd;
    float start, end;
};

struct SizedChild {
    Handle<Widget> child;
    float width, height;
    float before, after;  // the margins along the stack
    float length;         // along the stack

    bool Fills() const { return length == Size::Full; }
};

// Works out a child's size. If the child measures itself, it is told how much room it has across the stack. In a column, no
// child gets wider than the column.
SizedChild Measure(const Handle<Widget>& child, bool isVertical, Vector2 ownSize) {
    const Vector4& space = child->margin;  // left, top, right, bottom
    float width = child->width, height = child->height;
    if (isVertical) {
        if (width == Size::Preferred) width = child->GetPreferredWidth(Size::Full);
        float most = ownSize.x - space.x - space.z, room = width == Size::Full ? most : width;
        if (width != Size::Full && most > 0) width = room = std::min(width, most);
        if (height == Size::Preferred) height = child->GetPreferredHeight(room);
        return {child, width, height, space.y, space.w, height};
    }
    if (height == Size::Preferred) height = child->GetPreferredHeight(Size::Full);
    float room = height == Size::Full ? ownSize.y - space.y - space.w : height;
    if (width == Size::Preferred) width = child->GetPreferredWidth(room);
    return {child, width, height, space.x, space.z, width};
}

void Place(Widget& child, const Span& x, const Span& y) {
    child.SetTransform({x.anchorStart, 1 - y.anchorEnd}, {x.anchorEnd, 1 - y.anchorStart}, {x.start, -y.end},
        {x.end, -y.start});
}

Span SpanAcross(Alignment alignment, float before, float length, float after) {
    if (length == Size::Full) return {0, 1, before, -after};
    switch (alignment) {
        case Alignment::Start: return {0, 0, before, before + length};
        case Alignment::End: return {1, 1, -after - length, -after};
        default: {
            float half = (before + length + after) / 2;
            return {0.5f, 0.5f, before - half, half - after};
        }
    }
}

// The span of an item that begins at `start` in a block of the given total length, which is aligned as a whole.
Span SpanInBlock(Alignment alignment, float total, float start, float length) {
    float anchor = alignment == Alignment::Start ? 0 : alignment == Alignment::Center ? 0.5f : 1;
    start -= total * anchor;
    return {anchor, anchor, start, start + length};
}

// The same in a stack that some children fill: each of those gets an equal share of the room that the others leave.
Span SpanAmongShares(const SizedChild& item, float total, float start, int sharesBefore, int shares) {
    float share = 1.0f / static_cast<float>(shares), anchor = static_cast<float>(sharesBefore) * share;
    start -= total * anchor;
    return item.Fills() ? Span{anchor, anchor + share, start, start - total * share}
                        : Span{anchor, anchor, start, start + item.length};
}

// Whether a text fits into the width, in two lines at half its size.
bool TextFits(const SizedChild& item, float width) {
    auto* text = dynamic_cast<TxtH*>(item.child.Get());
    auto* shown = text ? text->GetObject().Get<Text::ShownText>() : nullptr;
    return !shown || shown->LeastHeight(width) <= shown->font.LineHeight();
}

// Also a box around a text that may shrink, such as one that lies over its button.
bool MayShrink(const Widget& widget) {
    if (auto* text = dynamic_cast<const TxtH*>(&widget)) return text->shrinks;
    auto* box = dynamic_cast<const Container*>(&widget);
    return box && !box->children.IsNull() && std::ranges::any_of(Widgets(box->children), &MayShrink, &Handle<Widget>::operator*);
}

// If a row is too narrow, narrows the texts that may shrink. Children that fill the row keep the width that they measure,
// but at most a third of the room that they share with those texts. They may keep more, up to what a text needs in two
// lines at half its size, as long as the shrinking texts get 60 % of their width, or 50 % if the other text would not fit
// otherwise. Returns the row's new length.
float ShrinkTexts(std::vector<SizedChild>& row, float total, float room) {
    auto shrinks = [](const SizedChild& item) { return MayShrink(*item.child); };
    float textWidth = 0;
    for (auto& item : row) {
        if (shrinks(item)) textWidth += item.length;
    }
    if (textWidth == 0) return total;
    float available = std::max(room - (total - textWidth), 0.0f), fillerWidth = 0;
    for (auto& item : row) {
        if (item.Fills()) fillerWidth += item.child->GetPreferredWidth(Size::Full);
    }
    float limit = available / 3;
    if (std::isfinite(fillerWidth)) {
        float restAtHalf = available - textWidth / 2, rest = available - textWidth * 0.6f;
        auto isEnough = [&](float width) {
            return std::ranges::all_of(row, [&](auto& item) { return !item.Fills() || TextFits(item, width); });
        };
        if (!isEnough(rest) && isEnough(restAtHalf)) rest = restAtHalf;
        limit = std::max(limit, std::min(fillerWidth * 0.3f, rest));  // not just a quarter: lines are never quite full
    }
    available -= std::min(fillerWidth, limit);
    if (textWidth <= available) return total;
    for (auto& item : row) {
        if (shrinks(item)) item.width = item.length *= available / textWidth;
    }
    return total - textWidth + available;
}

// If a row is still too long, narrows the gaps, and then the widest children, such as a text between small buttons. Returns
// the row's new length.
float Narrow(std::vector<SizedChild>& row, float total, float room, float& gap) {
    constexpr float LeastGap = 10, LeastWidth = 60;
    if (room <= 0 || total <= room) return total;
    auto gaps = static_cast<float>(row.size() - 1);
    if (gaps > 0 && gap > LeastGap) {
        float oldGap = std::exchange(gap, std::max(gap - (total - room) / gaps, LeastGap));
        total -= (oldGap - gap) * gaps;
    }
    auto lengthOf = [](const SizedChild& item) { return item.Fills() ? 0 : item.length; };
    while (total > room + 0.1f) {
        float widest = 0, next = LeastWidth;
        for (auto& item : row) widest = std::max(widest, lengthOf(item));
        if (widest <= LeastWidth) break;
        for (auto& item : row) next = std::max(next, lengthOf(item) < widest ? lengthOf(item) : 0);
        auto count = static_cast<float>(std::ranges::count(row, widest, lengthOf));
        float length = std::max(next, widest - (total - room) / count);
        for (auto& item : row) {
            if (lengthOf(item) == widest) item.width = item.length = length;
        }
        total -= (widest - length) * count;
    }
    return total;
}

}  // namespace

void Stack::Arrange() {
    if (children.IsNull()) return;
    Vector2 ownSize = GetObject().Size();

    std::vector<SizedChild> items;
    float total = -gap;
    int fillCount = 0;
    for (auto& child : Widgets(children)) {
        const SizedChild& item = items.emplace_back(Measure(child, isVertical_, ownSize));
        fillCount += item.Fills();
        total += gap + item.before + item.after + (item.Fills() ? 0 : item.length);
    }

    const float measure = total;
    float shownGap = gap;
    if (!isVertical_) total = Narrow(items, ShrinkTexts(items, total, ownSize.x), ownSize.x, shownGap);

    float cursor = 0;
    int fillersBefore = 0;
    for (const SizedChild& item : items) {
        float start = cursor + item.before;
        Span along = fillCount == 0 ? SpanInBlock(main, total, start, item.length)
                                    : SpanAmongShares(item, total, start, fillersBefore, fillCount);
        fillersBefore += item.Fills();
        cursor += shownGap + item.before + item.after + (item.Fills() ? 0 : item.length);

        const Vector4& space = item.child->margin;
        if (isVertical_) Place(*item.child, SpanAcross(cross, space.x, item.width, space.z), along);
        else Place(*item.child, along, SpanAcross(cross, space.y, item.height, space.w));
    }

    SetMeasure(measured_, measure);
    for (const SizedChild& item : items) item.child->Layout();
}

void TagCols::Arrange() {
    if (children.IsNull()) return;
    constexpr float Gap = 10;
    Vector2 ownSize = GetObject().Size();
    std::vector<std::pair<Handle<Widget>, float>> items;
    float total = -Gap;
    for (auto& child : Widgets(children)) {
        float width = child->width == Size::Preferred ? child->GetPreferredWidth(ownSize.y) : child->width;
        items.emplace_back(child, width);
        total += width + Gap;
    }
    float cursor = 0;
    for (auto& [child, width] : items) {
        Place(*child, SpanInBlock(total > ownSize.x ? Alignment::Start : main, total, cursor, width), {0, 1, 0, 0});
        cursor += width + Gap;
    }
    SetMeasure(measured_, total);
    for (auto& [child, width] : items) child->Layout();
}

}  // namespace Vantrel::UI::Common
