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
    float distance = (isReversed ? -2 : 2) * position.Value();
    return isVertical ? Vector2{0, distance} : Vector2{-distance * aspect, 0};
}

PreviewCanvas::Segments PreviewCanvas::Visible() const {
    float from = position.Value() * SegmentsPerScreen;
    return {ToInt(std::floor(from)), ToInt(std::ceil(from + SegmentsPerScreen))};
}

SegmentIndex::SegmentIndex(float screens, std::span<const Stretch> things) {
    constexpr float PerScreen = PreviewCanvas::SegmentsPerScreen;
    float count = std::ceil(screens * PerScreen);
    auto clip = [count](float segment) { return std::clamp(segment, 0.0f, count); };
    std::vector<Stretch> spans;
    for (auto [from, to] : things) {
        bool isSomewhere = std::isfinite(from) && std::isfinite(to);
        spans.push_back(isSomewhere ? Stretch{clip(std::floor(from * PerScreen)), clip(std::ceil(to * PerScreen))} : Stretch());
    }
    index_ = SpanIndex(spans);
}

std::vector<uint32_t> SegmentIndex::Find(PreviewCanvas::Segments segments) const {
    std::vector<uint32_t> found;
    auto first = static_cast<float>(segments.first), last = static_cast<float>(segments.end - 1);
    index_.Find(first, last, [&](uint32_t thing) { found.push_back(thing); });
    return found;
}

}  // namespace Vantrel::Runtimes::Level::Preview
