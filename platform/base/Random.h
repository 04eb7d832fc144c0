// Chance for what players see and hear, and the seeds of everything else. Main thread only. Secrets come from crypto/.
#pragma once
#include <cstdint>

namespace Vantrel::Random {

float Between(float least, float most);
int Below(int count);

// Tests make chance repeat itself.
void Seed(uint64_t seed);

}  // namespace Vantrel::Random
