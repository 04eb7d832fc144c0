// Puts what scripts have drawn in order: by the four depths, then by the drawing entity; of equal ones the earlier call lies
// below. Thousands of sprites come in every frame, so only their places are moved, by a few bits of their keys at a time.
#pragma once
#include <span>

#include "Commands/Commands.h"

namespace Vantrel::Runtimes::Commands {

class DepthOrder {
public:
    // Places among the commands, from the lowest to the topmost; good until the next call.
    std::span<const uint32_t> Sort(std::span<const RenderCommand> commands);

private:
    template <class GetKey> void SortBy(std::span<const RenderCommand> commands, GetKey getKey);
    std::vector<uint32_t> keys_, order_, other_;
};

}  // namespace Vantrel::Runtimes::Commands
