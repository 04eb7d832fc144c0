// Maps and sets whose keys are the ids that scripts use. Any number can be an id, and ids are matched exactly.
#pragma once
#include <bit>
#include <cstdint>
#include <unordered_map>
#include <unordered_set>

namespace Vantrel::Runtimes {

// The standard hash takes longer than the rest of a look-up, and scripts do thousands of look-ups in a frame.
struct IdHash {
    size_t operator()(float id) const { return std::bit_cast<uint32_t>(id + 0.0f) * 0x9E3779B1u >> 8; }
};
template <class T> using IdMap = std::unordered_map<float, T, IdHash>;
using IdSet = std::unordered_set<float, IdHash>;

}  // namespace Vantrel::Runtimes
