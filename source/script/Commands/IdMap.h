// What scripts call by a number. They may use any number, and it is matched exactly.
#pragma once
#include <bit>
#include <cstdint>
#include <unordered_map>
#include <unordered_set>

namespace Vantrel::Runtimes {

// The standard one takes longer than all the rest of a look-up, of which scripts do thousands in a frame.
struct IdHash {
    size_t operator()(float id) const { return std::bit_cast<uint32_t>(id + 0.0f) * 0x9E3779B1u >> 8; }
};
template <class T> using IdMap = std::unordered_map<float, T, IdHash>;
using IdSet = std::unordered_set<float, IdHash>;

}  // namespace Vantrel::Runtimes
