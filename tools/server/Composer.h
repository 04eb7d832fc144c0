// Composes music, as a level in the same form as those that people write (tools/content/Level.h). The same seed always gives
// the same level.
#pragma once
#include <string>

#include "Level.h"

namespace SampleServer {

Content::Level Compose(const std::string& genre, int seed);
// Adds the notes for the player. Ratings go from 1 (a note now and then) to 20.
void AddNotes(Content::Level& level, double rating, int seed);
// Spreads the notes over four rows for the pond, and makes taps of the flicks, which that game does not have.
void SpreadOverRows(Content::Level& level, int seed);

}  // namespace SampleServer
