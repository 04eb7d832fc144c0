// An index of spans on a line, such as time: finds those at a point or in a stretch without looking at all others.
//
//     SpanIndex index(spans);  // Find reports them by their index in `spans`
//     index.Find(time, time, [&](uint32_t i) { ... });
#pragma once
#include <cstdint>
#include <span>
#include <vector>

namespace Vantrel::Runtimes {

class SpanIndex {
public:
    // `to` is not part of the span. A span that does not end after its beginning is never found.
    struct Span {
        float from, to;
    };
    SpanIndex() = default;
    explicit SpanIndex(std::span<const Span> spans);

    // Reports all spans that overlap the stretch from `first` to `last`, both included, in the order of their beginnings.
    void Find(float first, float last, const auto& report) const { Find(0, nodes_.size(), first, last, report); }

private:
    struct Node {
        Span span;
        uint32_t index;
        float latestEnd = 0;  // in the subtree below this node, itself included
    };
    float FindLatestEnds(size_t begin, size_t end);
    void Find(size_t begin, size_t end, float first, float last, const auto& report) const {
        if (begin == end) return;
        size_t middle = (begin + end) / 2;
        const Node& node = nodes_[middle];
        if (!(node.latestEnd > first)) return;
        Find(begin, middle, first, last, report);
        if (!(node.span.from <= last)) return;
        if (node.span.to > first) report(node.index);
        Find(middle + 1, end, first, last, report);
    }

    std::vector<Node> nodes_;  // sorted by beginning; a binary tree whose root is the middle node
};

}  // namespace Vantrel::Runtimes
