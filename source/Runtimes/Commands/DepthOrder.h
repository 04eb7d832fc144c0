// Puts what scripts have drawn in order: by the four depths, then by the drawing entity; of equal ones the earlier call lies
// below. Thousands of sprites come in every frame, so only numbers are moved, a byte of their keys at a time.
#pragma once
#include <array>
#include <span>

#include "Runtimes/Commands/Commands.h"

namespace Vantrel::Runtimes::Commands {

class DepthOrder {
public:
    // Places among the commands, from the lowest to the topmost; theirs until the next call.
    std::span<const uint32_t> Sort(std::span<const RenderCommand> commands);

private:
    struct Key {
        std::vector<uint32_t> values;
        uint32_t all, any;  // the bits that all values have, and that any has
    };
    void SortBy(const Key& key);

    std::array<Key, 5> keys_;
    std::vector<uint32_t> order_, other_;
};

}  // namespace Vantrel::Runtimes::Commands
