#include "Runtimes/Commands/DepthOrder.h"

#include <numeric>

#include "base/Numbers.h"

namespace Vantrel::Runtimes::Commands {

std::span<const uint32_t> DepthOrder::Sort(std::span<const RenderCommand> commands) {
    size_t count = commands.size();
    for (Key& key : keys_) {
        key.values.resize(count);
        key.all = ~0u;
        key.any = 0;
    }
    for (size_t i = 0; i < count; ++i) {
        const RenderCommand& c = commands[i];
        uint32_t values[] = {static_cast<uint32_t>(c.index) ^ 0x80000000u, SortKey(c.z4), SortKey(c.z3), SortKey(c.z2),
            SortKey(c.z1)};
        for (int k = 0; k < 5; ++k) {
            keys_[k].values[i] = values[k];
            keys_[k].all &= values[k];
            keys_[k].any |= values[k];
        }
    }
    order_.resize(count);
    other_.resize(count);
    std::iota(order_.begin(), order_.end(), 0);
    // Each keeps the order of the one before among equal ones, so the last one decides first. The entities themselves mostly
    // come in order.
    if (!std::ranges::is_sorted(keys_[0].values)) SortBy(keys_[0]);
    for (int k = 1; k < 5; ++k) SortBy(keys_[k]);
    return order_;
}

void DepthOrder::SortBy(const Key& key) {
    for (int shift = 0; shift < 32; shift += 8) {
        if (!((key.any & ~key.all) >> shift & 255)) continue;  // the same in all
        std::array<uint32_t, 257> starts{};
        for (uint32_t value : key.values) ++starts[(value >> shift & 255) + 1];
        std::partial_sum(starts.begin(), starts.end(), starts.begin());
        for (uint32_t i : order_) other_[starts[key.values[i] >> shift & 255]++] = i;
        std::swap(order_, other_);
    }
}

}  // namespace Vantrel::Runtimes::Commands
