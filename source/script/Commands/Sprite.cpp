#include "Commands/Sprite.h"

#include <bit>

namespace Vantrel::Runtimes {

using Coordinates = std::array<float, 8>;  // in the order of a CornerMatrix

Sprite::Sprite(TextureRectangle uv, const std::array<CornerMatrix, 8>& factors) : uv(uv) {
    // The factors come in the order of the corners, but a CornerMatrix has corner 4 before corner 3.
    static constexpr int order[] = {0, 1, 2, 3, 6, 7, 4, 5};
    for (int to = 0; to < 8; ++to) {
        auto inputFactors = std::bit_cast<Coordinates>(factors[order[to]]);
        for (int from = 0; from < 8; ++from) factors_[from][to] = inputFactors[from];
    }
}

// Keep the order of the additions, as it affects the rounding. The eight sums are computed side by side.
CornerMatrix Sprite::Transform(const CornerMatrix& corners) const {
    auto from = std::bit_cast<Coordinates>(corners);
    Coordinates to;
    for (int i = 0; i < 8; ++i) {
        auto part = [&](int j) { return factors_[j][i] * from[j]; };
        to[i] = ((part(1) + part(0)) + (part(2) + part(3))) + ((part(5) + part(4)) + (part(6) + part(7)));
    }
    return std::bit_cast<CornerMatrix>(to);
}

const Icon* Icon::Find(std::string_view name) {
    static constexpr Icon hand(0, {-0.275f, 0.885f}), arrow(1, {0, 0.775f});
    return name == "#HAND" ? &hand : name == "#ARROW" ? &arrow : nullptr;
}

}  // namespace Vantrel::Runtimes
