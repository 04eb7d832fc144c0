// Chance for what players see and hear, and the seeds of everything else. Secrets come from crypto/.
#pragma once
#include <cstdint>

namespace Vantrel::Random {

// On the main thread only.
float Between(float least, float most);
int Below(int count);
// Tests make chance repeat itself.
void Seed(uint64_t seed);

// A row of numbers that is the same for all who begin it with the same one, which must not be 0.
constexpr uint32_t After(uint32_t number) {
    number ^= number << 13;
    number ^= number >> 17;
    number ^= number << 5;
    return number;
}

}  // namespace Vantrel::Random
