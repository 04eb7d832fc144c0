// Random numbers for what players see and hear, and seeds for everything else. Secrets come from crypto/.
#pragma once
#include <cstdint>

namespace Vantrel::Random {

// On the main thread only.
float Between(float least, float most);
int Below(int count);
// For tests, which need the same numbers each time.
void Seed(uint64_t seed);

// The next number of a pseudo-random sequence, which depends only on its first number. That must not be 0.
constexpr uint32_t After(uint32_t number) {
    number ^= number << 13;
    number ^= number >> 17;
    number ^= number << 5;
    return number;
}

}  // namespace Vantrel::Random
