// The long picture of a level through which a preview scrolls, and which part of it is visible.
#pragma once
#include <span>
#include <vector>

#include "Reactivity/Dep.h"
#include "Running/SpanIndex.h"
#include "base/Geometry.h"

namespace Vantrel::Runtimes::Level::Preview {

// The canvas is a row of screens in one of four directions. The first screen is the play area as scripts know it.
struct PreviewCanvas {
    static constexpr int SegmentsPerScreen = 8;  // the visible part is updated in steps of a segment
    static constexpr float MostScreens = 20'000;  // far more than any level has; beyond it, positions get too coarse

    PreviewCanvas() = default;
    // The direction is 0 to the right, 1 downwards, 2 to the left and 3 upwards; the size is in the scripts' units.
    PreviewCanvas(float direction, float size, float aspect);

    // How far a point is from the beginning, in screens.
    float Along(Vector2 point) const;
    // How far the picture is moved to show the current position, in the scripts' units.
    Vector2 Shift() const;
    struct Segments {
        int first, end;
        bool operator==(const Segments&) const = default;
    };
    Segments Visible() const;

    bool isVertical = false, isReversed = false;
    float aspect = 1, screens = 0;
    Ref<float> position{0.0f};  // of the visible part, in screens from the beginning
};

// Finds the things in the visible part of the canvas without looking at all others.
class SegmentIndex {
public:
    using Stretch = SpanIndex::Span;  // in screens from the beginning
    SegmentIndex() = default;
    // Find reports things by their index in `things`. Those that lie nowhere on the canvas are never found.
    SegmentIndex(float screens, std::span<const Stretch> things);

    // Each thing once, sorted by where it begins.
    std::vector<uint32_t> Find(PreviewCanvas::Segments segments) const;

private:
    SpanIndex index_;  // in segments
};

}  // namespace Vantrel::Runtimes::Level::Preview
