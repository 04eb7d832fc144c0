/*
 * Gives corners whose coordinates are each a weighted sum of all eight old ones, with one matrix
 * of factors for each new coordinate.
 */
#include "Runtimes/Sprite.h"

namespace Vantrel::Runtimes {

CornerMatrix Sprite::Transform(const CornerMatrix& corners) const {
    auto apply = [&](const CornerMatrix& factors) {
        Vector4 left = factors.left * corners.left, right = factors.right * corners.right;
        return ((left.y + left.x) + (left.z + left.w)) + ((right.y + right.x) + (right.z + right.w));
    };
    // The second half takes corner 4 before corner 3.
    return {{apply(x1), apply(y1), apply(x2), apply(y2)}, {apply(x4), apply(y4), apply(x3), apply(y3)}};
}

}  // namespace Vantrel::Runtimes
