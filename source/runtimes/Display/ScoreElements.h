// All that shows the score and the music of a level over it, where the engine's scripts have placed it and as the player has
// chosen it for this engine. Plays and watched levels add to it what they are steered with.
#pragma once
#include "Core/LevelItem.h"
#include "Display/RunLayout.h"

namespace Vantrel::Runtimes {

// In the order of drawing. The numbers are those that the scripts have written.
std::vector<RunElement> MakeScoreElements(const RunView& view, const Core::LevelItem& level,
    const Core::EngineConfiguration& configuration, std::span<const float> numbers);

}  // namespace Vantrel::Runtimes
