// Sorts what scripts have drawn: by the four depths, then by the drawing entity; among equals, the earlier call lies below.
// As thousands of sprites come in every frame, this is a radix sort that moves only their indices.
#pragma once
#include <span>

#include "Commands/Commands.h"

namespace Vantrel::Runtimes::Commands {

class DepthOrder {
public:
    // Indices of the commands, from the lowest to the topmost; good until the next call.
    std::span<const uint32_t> Sort(std::span<const RenderCommand> commands);

private:
    template <class GetKey> void SortBy(std::span<const RenderCommand> commands, GetKey getKey);
    std::vector<uint32_t> keys_, order_, nextOrder_;
};

}  // namespace Vantrel::Runtimes::Commands
