// The elements that show a level's score and music, placed by the engine's scripts and set up by the player for this engine.
// Plays and watched levels add their own controls.
#pragma once
#include "Core/LevelItem.h"
#include "Display/RunLayout.h"

namespace Vantrel::Runtimes {

// Returns the elements in the order of drawing. `numbers` is what the scripts have written for the layout.
std::vector<RunElement> MakeScoreElements(const RunView& view, const Core::LevelItem& level,
    const Core::EngineConfiguration& configuration, std::span<const float> numbers);

}  // namespace Vantrel::Runtimes
