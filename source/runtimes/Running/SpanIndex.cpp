#include "Running/SpanIndex.h"

#include <algorithm>
#include <limits>

namespace Vantrel::Runtimes {

SpanIndex::SpanIndex(std::span<const Span> spans) {
    for (uint32_t i = 0; i < spans.size(); ++i) {
        if (spans[i].from < spans[i].to) nodes_.push_back({spans[i], i});
    }
    std::ranges::stable_sort(nodes_, {}, [](const Node& node) { return node.span.from; });
    FindLatestEnds(0, nodes_.size());
}

float SpanIndex::FindLatestEnds(size_t begin, size_t end) {
    if (begin == end) return -std::numeric_limits<float>::infinity();
    size_t middle = (begin + end) / 2;
    return nodes_[middle].latestEnd =
        std::max({nodes_[middle].span.to, FindLatestEnds(begin, middle), FindLatestEnds(middle + 1, end)});
}

}  // namespace Vantrel::Runtimes
