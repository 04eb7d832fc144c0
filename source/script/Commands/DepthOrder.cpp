#include "Commands/DepthOrder.h"

#include <numeric>

#include "base/Numbers.h"

namespace Vantrel::Runtimes::Commands {

std::span<const uint32_t> DepthOrder::Sort(std::span<const RenderCommand> commands) {
    order_.resize(commands.size());
    nextOrder_.resize(commands.size());
    keys_.resize(commands.size());
    std::iota(order_.begin(), order_.end(), 0);

    // Skip keys that need no sorting: most scripts use only one of the depths, and entities mostly draw in their order.
    constexpr float RenderCommand::*Depths[] = {&RenderCommand::z4, &RenderCommand::z3, &RenderCommand::z2, &RenderCommand::z1};
    std::array<bool, 4> differs{};
    bool isInOrder = true;
    for (size_t i = 1; i < commands.size(); ++i) {
        const RenderCommand &before = commands[i - 1], &command = commands[i];
        for (int k = 0; k < 4; ++k) differs[k] |= before.*Depths[k] != command.*Depths[k];
        isInOrder &= before.index <= command.index;
    }
    // Each sort keeps the order among equals, so the last key counts most.
    if (!isInOrder) SortBy(commands, [](const RenderCommand& c) { return static_cast<uint32_t>(c.index) ^ 0x80000000u; });
    for (int k = 0; k < 4; ++k) {
        if (differs[k]) SortBy(commands, [depth = Depths[k]](const RenderCommand& c) { return SortKey(c.*depth); });
    }
    return order_;
}

template <class GetKey> void DepthOrder::SortBy(std::span<const RenderCommand> commands, GetKey getKey) {
    // `places` first counts how often each value of each digit occurs, and then has the place of its next element.
    constexpr int Bits = 11, Digits = 3;
    constexpr uint32_t Mask = (1 << Bits) - 1;
    std::array<std::array<uint32_t, Mask + 1>, Digits> places{};
    for (size_t i = 0; i < commands.size(); ++i) {
        keys_[i] = getKey(commands[i]);
        for (int digit = 0; digit < Digits; ++digit) ++places[digit][keys_[i] >> (digit * Bits) & Mask];
    }
    for (int digit = 0; digit < Digits; ++digit) {
        auto digitOf = [&](uint32_t i) { return keys_[i] >> (digit * Bits) & Mask; };
        if (places[digit][digitOf(0)] == commands.size()) continue;  // the same in all keys
        std::exclusive_scan(places[digit].begin(), places[digit].end(), places[digit].begin(), 0u);
        for (uint32_t i : order_) nextOrder_[places[digit][digitOf(i)]++] = i;
        std::swap(order_, nextOrder_);
    }
}

}  // namespace Vantrel::Runtimes::Commands
