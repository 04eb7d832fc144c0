#include "Runtimes/Commands/DepthOrder.h"

#include <numeric>

#include "base/Numbers.h"

namespace Vantrel::Runtimes::Commands {

std::span<const uint32_t> DepthOrder::Sort(std::span<const RenderCommand> commands) {
    size_t count = commands.size();
    order_.resize(count);
    other_.resize(count);
    keys_.resize(count);
    std::iota(order_.begin(), order_.end(), 0);
    // Each pass keeps the order of the one before among equal ones, so the last key decides first.
    auto sortBy = [&](auto getKey) {
        uint32_t all = ~0u, any = 0;
        for (size_t i = 0; i < count; ++i) {
            keys_[i] = getKey(commands[i]);
            all &= keys_[i];
            any |= keys_[i];
        }
        uint32_t differing = any & ~all;
        for (int shift = 0; shift < 32; shift += 8) {
            if (!(differing >> shift & 255)) continue;
            std::array<uint32_t, 257> starts{};
            for (uint32_t key : keys_) ++starts[(key >> shift & 255) + 1];
            std::partial_sum(starts.begin(), starts.end(), starts.begin());
            for (uint32_t i : order_) other_[starts[keys_[i] >> shift & 255]++] = i;
            std::swap(order_, other_);
        }
    };
    sortBy([](const RenderCommand& c) { return static_cast<uint32_t>(c.index) ^ 0x80000000u; });
    for (auto depth : {&RenderCommand::z4, &RenderCommand::z3, &RenderCommand::z2, &RenderCommand::z1}) {
        sortBy([depth](const RenderCommand& c) { return SortKey(c.*depth); });
    }
    return order_;
}

}  // namespace Vantrel::Runtimes::Commands
