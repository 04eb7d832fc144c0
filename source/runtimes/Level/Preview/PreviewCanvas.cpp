#include "Level/Preview/PreviewCanvas.h"

#include <algorithm>

#include "base/Numbers.h"

namespace Vantrel::Runtimes::Level::Preview {

PreviewCanvas::PreviewCanvas(float direction, float size, float aspect)
    : isVertical(direction == 1 || direction == 3), isReversed(direction == 2 || direction == 3), aspect(aspect),
      screens(size > 0 ? std::min(size / (isVertical ? 1 : aspect) / 2, MostScreens) : 0) {}

float PreviewCanvas::Along(Vector2 point) const {
    float along = isVertical ? -point.y : point.x / aspect;
    return ((isReversed ? -along : along) + 1) / 2;
}

Vector2 PreviewCanvas::Shift() const {
    float by = (isReversed ? -2 : 2) * position.Value();
    return isVertical ? Vector2{0, by} : Vector2{-by * aspect, 0};
}

PreviewCanvas::Segments PreviewCanvas::Visible() const {
    float from = position.Value() * SegmentsPerScreen;
    return {ToInt(std::floor(from)), ToInt(std::ceil(from + SegmentsPerScreen))};
}

SegmentIndex::SegmentIndex(float screens, std::span<const Stretch> things) {
    constexpr int Longest = 2 * PreviewCanvas::SegmentsPerScreen;  // more would take too much memory
    float count = std::ceil(screens * PreviewCanvas::SegmentsPerScreen);
    auto clip = [count](float segment) { return ToInt(std::clamp(segment, 0.0f, count)); };
    for (uint32_t thing = 0; thing < things.size(); ++thing) {
        auto [from, to] = things[thing];
        if (!std::isfinite(from) || !std::isfinite(to)) continue;
        int first = clip(std::floor(from * PreviewCanvas::SegmentsPerScreen));
        int end = clip(std::ceil(to * PreviewCanvas::SegmentsPerScreen));
        if (end - first > Longest) longThings_.push_back({{first, end}, thing});
        else for (int i = first; i < end; ++i) entries_.push_back({i, thing, i == first});
    }
    std::ranges::stable_sort(entries_, {}, &Entry::segment);
}

std::vector<uint32_t> SegmentIndex::Find(PreviewCanvas::Segments segments) const {
    std::vector<uint32_t> found;
    for (const LongThing& each : longThings_) {
        if (each.segments.first < segments.end && each.segments.end > segments.first) found.push_back(each.thing);
    }
    auto entry = std::ranges::lower_bound(entries_, segments.first, {}, &Entry::segment);
    for (; entry != entries_.end() && entry->segment < segments.end; ++entry) {
        if (entry->isFirst || entry->segment == segments.first) found.push_back(entry->thing);
    }
    return found;
}

}  // namespace Vantrel::Runtimes::Level::Preview
