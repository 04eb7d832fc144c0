// Makes up music: a level in the form of those that people write (tools/content/Level.h), the same for the same seed.
#pragma once
#include <string>

#include "Level.h"

namespace SampleServer {

Content::Level Compose(const std::string& genre, int seed);
// Adds what the player does, from 1 (a note now and then) to 20.
void AddNotes(Content::Level& level, double rating, int seed);
// Spreads them over four rows, for the pond, which has no flicks.
void Spread(Content::Level& level, int seed);

}  // namespace SampleServer
