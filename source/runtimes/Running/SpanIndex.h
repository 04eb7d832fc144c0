// Spans of time, or of any other line. Tells which of them are there at a moment, or somewhere on a stretch, without a look at
// all the others.
//
//     SpanIndex index(spans);  // known by their places from here on
//     index.Find(time, time, [&](uint32_t place) { ... });
#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace Vantrel::Runtimes {

class SpanIndex {
public:
    // Up to its end, which is no part of it. One that does not end after its beginning is never found.
    struct Span {
        float from, to;
    };
    SpanIndex() = default;
    explicit SpanIndex(std::span<const Span> spans);

    // All that have begun by `last` and have not ended at `first`, in the order of their beginnings.
    void Find(float first, float last, const auto& take) const { Find(0, nodes_.size(), first, last, take); }

private:
    struct Node {
        Span span;
        uint32_t place;
        float latestEnd = 0;  // in the part of which it is the middle
    };
    float FindLatestEnds(size_t begin, size_t end);
    void Find(size_t begin, size_t end, float first, float last, const auto& take) const {
        if (begin == end) return;
        size_t middle = (begin + end) / 2;
        const Node& node = nodes_[middle];
        if (!(node.latestEnd > first)) return;
        Find(begin, middle, first, last, take);
        if (!(node.span.from <= last)) return;
        if (node.span.to > first) take(node.place);
        Find(middle + 1, end, first, last, take);
    }

    std::vector<Node> nodes_;  // by their beginnings; a part's halves lie on both sides of its middle
};

}  // namespace Vantrel::Runtimes
