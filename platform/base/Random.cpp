#include "base/Random.h"

#include <random>

namespace Vantrel::Random {

static std::mt19937_64 generator{std::random_device()()};

float Between(float least, float most) { return least + static_cast<float>(generator() >> 40) / 0xffffff * (most - least); }
int Below(int count) { return static_cast<int>(generator() % static_cast<uint64_t>(std::max(count, 1))); }
void Seed(uint64_t seed) { generator.seed(seed); }

}  // namespace Vantrel::Random
