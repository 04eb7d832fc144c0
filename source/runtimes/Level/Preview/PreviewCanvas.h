// The long picture of a level through which a preview scrolls, and what of it is to be seen.
#pragma once
#include <span>
#include <vector>

#include "Reactivity/Dep.h"
#include "Running/SpanIndex.h"
#include "base/Geometry.h"

namespace Vantrel::Runtimes::Level::Preview {

// One screen lies after another in one of four directions. The first one is the play area as scripts know it.
struct PreviewCanvas {
    static constexpr int SegmentsPerScreen = 8;  // what moves in and out of sight does so by these
    static constexpr float MostScreens = 20'000;  // far beyond any level; places get coarse there

    PreviewCanvas() = default;
    // The direction is 0 to the right, 1 downwards, 2 to the left and 3 upwards; the size is in the scripts' units.
    PreviewCanvas(float direction, float size, float aspect);

    // How far a point is from the beginning, in screens.
    float Along(Vector2 point) const;
    // Where the picture is drawn, in the scripts' units.
    Vector2 Shift() const;
    struct Segments {
        int first, end;
        bool operator==(const Segments&) const = default;
    };
    Segments Visible() const;

    bool isVertical = false, isReversed = false;
    float aspect = 1, screens = 0;
    Ref<float> position{0.0f};  // of what is seen, in screens from the beginning
};

// Where things lie on the canvas, so that those in sight are found without a look at all the others.
class SegmentIndex {
public:
    using Stretch = SpanIndex::Span;  // in screens from the beginning
    SegmentIndex() = default;
    // Things are known by their places here. What lies nowhere on the canvas is never found.
    SegmentIndex(float screens, std::span<const Stretch> things);

    // Each thing once, and those first that begin first.
    std::vector<uint32_t> Find(PreviewCanvas::Segments segments) const;

private:
    SpanIndex index_;  // by segments
};

}  // namespace Vantrel::Runtimes::Level::Preview
